// Two viewers that know of each other, while one of them still loads, closes or gets another series.
#include <gtest/gtest.h>

#include <atomic>
#include <cmath>
#include <latch>

#include "tests/image_files.h"
#include "tests/test_host.h"

namespace NUV_image {
namespace {

using namespace platform;
using namespace std::chrono_literals;

// Whether a close meets a record on its way is a matter of timing, so the closing tests with two
// partners repeat it.
constexpr int kRounds = 5;
constexpr int kBursts = 20;

// One file four times makes a series where positions don't matter. The same file also takes the
// place of slices that count as unreadable.
const std::vector<std::string> kCt(4, SAMPLE_FOLDER "/test_files/CT_small.dcm");

// It blends the other's pictures and sends its own, and hands every record on to its engine.
class Partner {
 public:
  explicit Partner(const std::vector<std::string>& files = kCt) { Load(files); }

  void Load(const std::vector<std::string>& files) { EXPECT_TRUE(host_.Load(files)); }
  // Only what it is asked for. The pause outlasts the load.
  void LoadHeld(const std::vector<std::string>& files) {
    // `Finish` lets the engine take the hold before the load begins; otherwise images could arrive
    // ahead of it.
    Post(Command::kHoldLoading);
    Finish();
    Load(files);
    Post(Command::kAttach, 0, window());
  }

  WindowHandle window() const { return host_.window.handle(); }

  // The palette goes straight to the engine, the rest through the host's queue. The own secondary
  // window serves both as the place for the blended picture and as the second window named to the
  // partner.
  void Couple(WindowHandle other) {
    const PaletteRecord palette{};
    const CopyData data{static_cast<std::uint32_t>(Record::kPalette), BytesOf(palette)};
    host_.engine->HandleCopyData(WM_COPYDATA, 0, &data);
    host_.Attach();
    host_.Post(Command::kMprFusionPartner, true, 0);
    host_.Post(Command::kSetFusionWindow, 0, secondary_.handle());
    host_.Post(Command::kSetPartner, other, secondary_.handle());
  }

  // Posts 20 bursts of five commands, 100 in all, and waits for none, so that a close right after
  // it can find work under way.
  void Flood(WindowHandle other) {
    for (int burst = 0; burst < kBursts; ++burst) {
      for (const Command command : {Command::kSendView, Command::kSendPlanes, Command::kSendVolumeBox})
        host_.Post(command, 0, other);
      host_.Post(Command::kLinkedPlane);
      host_.Post(Command::kRedraw);
    }
  }

  void Post(Command command, WParam wparam = 0, LParam lparam = 0) { host_.Post(command, wparam, lparam); }
  bool IsInMpr() const { return host_.engine->IsMPRMode(); }
  // The index of the shown image, counted as `kShowImage` counts it.
  int image() const { return host_.engine->GetSharedValue3(); }
  // Once everything is done. Without the texts, which tell of the image.
  std::vector<std::uint8_t> Picture() {
    // The zeros switch the texts off, and the redraw has to follow for the picture to lose them.
    for (const Command command : {Command::kShowInformation, Command::kRedraw}) Post(command);
    Finish();
    const Bitmap picture = *ReadWindow(window());
    return {picture.bytes().begin(), picture.bytes().end()};
  }

  // Returns once a cell picture has come in, so the other must be coupled to this one and have
  // something to draw. Pumping is what lets `Receive` run.
  void AwaitPicture() {
    while (!has_picture_) PumpMessages(kPause);
  }
  // `count` must leave out unreadable files. It suits the first load of a partner, as `loaded_`
  // isn't reset by another `Load`.
  void AwaitImages(int count) {
    while (loaded_ < count) PumpMessages(kPause);
    Finish();
  }
  bool Close() { return host_.engine->Close(); }
  void Finish() { host_.Barrier(); }

 private:
  static constexpr std::chrono::milliseconds kPause{10};

  // Plays the program around the engine: it notes the progress, posts a wish for another image
  // back as a command, and answers a record with what the engine answers.
  LParam Receive(const Message& message) {
    if (message.Is(Notice::kProgress)) loaded_ = LowWord(message.lparam);
    if (message.Is(Notice::kShowImage)) return host_.Post(message.number, message.wparam, message.lparam);
    if (!message.Is(WM_COPYDATA)) return 0;
    const CopyData& data = CopyData::Of(message);
    // Once set it stays set, whatever records follow.
    has_picture_ |= Record{LowWord(data.kind)} == Record::kCellPicture;
    return host_.engine->HandleCopyData(WM_COPYDATA, message.wparam, &data);
  }

  bool has_picture_ = false;
  int loaded_ = 0;
  const Window secondary_{OffScreen{{130, 130}}, {}};
  // Declared last, so that it is made after and destroyed before the fields that `Receive` uses.
  TestHost host_{{130, 130}, std::bind_front(&Partner::Receive, this)};
};

TEST(CoupledViewers, OneClosesOnTheThreadOfBoth) {
  for (int round = 0; round < kRounds; ++round) {
    Partner leaving, staying;
    leaving.Couple(staying.window());
    staying.Couple(leaving.window());
    leaving.Flood(staying.window());
    staying.Flood(leaving.window());
    // Both live on this thread, so waiting here also runs the other's messages, and the close
    // falls into the middle of the exchange.
    leaving.AwaitPicture();
    EXPECT_TRUE(leaving.Close());
    // Commands that name the closed window may still be queued here; they must neither block nor
    // fail the one that stays.
    staying.Finish();
    EXPECT_TRUE(staying.Close());
  }
}

TEST(CoupledViewers, OneClosesOnAThreadOfItsOwn) {
  for (int round = 0; round < kRounds; ++round) {
    // Indexed by `leaves`: slot 1 is the window of the one that leaves, slot 0 that of the one
    // that stays.
    std::array<WindowHandle, 2> windows;
    std::latch both_there(windows.size());
    const auto run = [&](bool leaves) {
      Partner partner;
      windows[leaves] = partner.window();
      // Both handles are written before either thread reads the other's.
      both_there.arrive_and_wait();
      partner.Couple(windows[!leaves]);
      partner.Flood(windows[!leaves]);
      // One closes as soon as a picture has reached it, the other after working through its own
      // commands.
      leaves ? partner.AwaitPicture() : partner.Finish();
      EXPECT_TRUE(partner.Close());
    };
    // Declared after the latch and the windows, so the threads are joined before what they refer
    // to goes away.
    const std::jthread leaving(run, true), staying(run, false);
  }
}

// Rows run along x and columns along y, so images that differ in z lie above each other.
constexpr char kAxial[] = "1\\0\\0\\0\\1\\0";

// Slices of 32 mm, which a bright band crosses. Each has a grey of its own.
std::vector<std::string> WriteSlices(const ScratchFolder& folder, const std::string& name,
                                     const std::vector<double>& heights, double left = 0,
                                     const std::string& orientation = kAxial) {
  std::vector<std::string> files;
  for (std::size_t slice = 0; slice < heights.size(); ++slice) {
    std::string values;
    // Columns 12 to 15 hold 250, the others 60 + 20 * slice: 60, 80 and 100 in the first three
    // images.
    for (int pixel = 0; pixel < 32 * 32; ++pixel)
      values += (pixel ? "\\" : "") + std::to_string(pixel % 32 / 4 == 3 ? 250 : 60 + 20 * slice);
    // `left` is the x and the height the z of the image's first pixel; y stays 0.
    const std::string place = std::to_string(left) + "\\0\\" + std::to_string(heights[slice]);
    // Files are named by `name` and index, so series in use at the same time in one folder need
    // different names.
    files.push_back(WriteDicomFile(folder, name + std::to_string(slice),
                                   GreyImage(32, 32, values) + Attributes{{0x0020'0032, place},
                                                                          {0x0020'0037, orientation},
                                                                          {0x0028'0030, "1\\1"},
                                                                          {0x0028'1050, "128"},
                                                                          {0x0028'1051, "256"}}));
  }
  return files;
}

// So many further images, each `step` mm from the one before; a negative step goes back down.
struct Stretch {
  int steps;
  double step;
};

// From 0 on.
std::vector<double> Heights(const std::vector<Stretch>& stretches) {
  // The 0 is an image of its own, so {{40, 3}} gives 41 heights, from 0 to 120.
  std::vector<double> heights{0};
  for (const auto& [steps, step] : stretches)
    for (int count = 0; count < steps; ++count) heights.push_back(heights.back() + step);
  return heights;
}

// Pumps until the condition holds, for 10 s at most. The last look after the loop decides, so a
// result that comes just at the end still counts.
bool Await(const std::function<bool()>& is_met) {
  const auto end = std::chrono::steady_clock::now() + 10s;
  while (!is_met() && std::chrono::steady_clock::now() < end) PumpMessages(1ms);
  return is_met();
}

// Six of them, 4 mm apart.
std::vector<std::string> WriteSeries(const ScratchFolder& folder, const std::string& name, double left,
                                     double lowest, const std::string& orientation = kAxial) {
  const std::vector<double> heights{lowest, lowest + 4, lowest + 8, lowest + 12, lowest + 16, lowest + 20};
  return WriteSlices(folder, name, heights, left, orientation);
}

TEST(CoupledViewers, KeepNothingOfASeriesThatIsReplaced) {
  const ScratchFolder folder;
  // `aside` lies 8 mm to the side, so that a view taken over from the leader shows in the
  // follower's picture. `higher` starts at 8 mm, the height of image 2 in the other two.
  const auto series = WriteSeries(folder, "series", 0, 0), aside = WriteSeries(folder, "aside", 8, 0),
             higher = WriteSeries(folder, "higher", 0, 8);
  Partner leader(series), follower(aside);
  for (Partner* each : {&leader, &follower}) each->Post(Command::kAttach, 0, each->window());
  const auto alone = follower.Picture();
  leader.Post(Command::kSetPartner, follower.window());
  leader.Post(Command::kShowImage, 0, 2);
  leader.Post(Command::kSendView, 0, follower.window());
  leader.Finish();
  follower.Finish();
  EXPECT_EQ(follower.image(), 2);
  // Back on the image of `alone`, so that a difference comes from the leader's view and not from
  // another slice.
  follower.Post(Command::kShowImage, 0, 0);
  EXPECT_NE(follower.Picture(), alone);

  leader.Load(higher);
  leader.Post(Command::kAttach, 0, leader.window());
  leader.Post(Command::kSendView, 0, follower.window());
  leader.Finish();
  EXPECT_EQ(follower.Picture(), alone);
  // No image of `higher` lies below 8 mm, the follower's image 2, so 0 tells that the new series'
  // view didn't move it.
  EXPECT_EQ(follower.image(), 0);
}

TEST(CoupledViewers, KeepNoLineOfASeriesThatIsReplaced) {
  const ScratchFolder folder;
  const auto axial = WriteSeries(folder, "axial", 0, 0);
  // Columns run down z here. The first image starts at 16 mm and reaches 31 mm down, so it crosses
  // the axial image at 0 mm.
  const auto coronal = WriteSeries(folder, "coronal", 0, 16, "1\\0\\0\\0\\0\\-1");
  Partner leader(coronal), follower(axial);
  for (Partner* each : {&leader, &follower}) each->Post(Command::kAttach, 0, each->window());
  for (const bool in_mpr_mode : {false, true}) {
    follower.Post(Command::kMprMode, 0, in_mpr_mode);
    const auto alone = follower.Picture();
    leader.Post(Command::kSendPlanes, 0, follower.window());
    leader.Finish();
    follower.Post(Command::kLinkedPlane, 0, 0);
    EXPECT_NE(follower.Picture(), alone);
    // Sets the mode again and waits for it, as `alone` is a picture of this mode and the linked
    // plane was asked for in between.
    follower.Post(Command::kMprMode, 0, in_mpr_mode);
    while (follower.IsInMpr() != in_mpr_mode) PumpMessages(1ms);
    // The very same files: the line must go because the series was replaced, even though the new
    // one lies in the same place.
    leader.Load(coronal);
    EXPECT_EQ(follower.Picture(), alone);
  }
}

TEST(CoupledViewers, KeepTheLineOfAThirdWhenTheFormerCloses) {
  const ScratchFolder folder;
  const auto coronal = WriteSeries(folder, "coronal", 0, 16, "1\\0\\0\\0\\0\\-1");
  // `former` and `next` show the same series, so their lines would coincide and the picture can't
  // tell whose it is.
  Partner former(coronal), next(coronal), follower(WriteSeries(folder, "axial", 0, 0));
  for (Partner* each : {&former, &next, &follower}) each->Post(Command::kAttach, 0, each->window());
  const auto alone = follower.Picture();
  former.Post(Command::kSendPlanes, 0, follower.window());
  // Without a window the sending ends, so `former` has let go of the follower before `next`
  // begins.
  former.Post(Command::kSendPlanes, 0, 0);
  former.Finish();
  next.Post(Command::kSendPlanes, 0, follower.window());
  next.Finish();
  follower.Post(Command::kLinkedPlane, 0, 0);
  const auto crossed = follower.Picture();
  EXPECT_NE(crossed, alone);
  EXPECT_TRUE(former.Close());
  // Closing must clear away what the closing one sent itself, not the line that `next` has put
  // there since.
  EXPECT_EQ(follower.Picture(), crossed);
}

struct LoadingSeries {
  const char* name;
  std::vector<double> heights;
  bool is_found_early = true;  // before all images have been read
  // Indices into `heights`. The test of agreement puts a foreign file there; the test of the shown
  // image's place writes the series whole.
  std::vector<int> unreadable = {};
};

// Each reaches from 0 to at least 120 mm, the stretch of the leader. The one there and back climbs
// to 120 mm at index 24 and returns between the former heights, from 117.5 down to 2.5, so 82 mm
// lies near two of its images.
const LoadingSeries kLoading[] = {
    {"even", Heights({{40, 3}})},
    {"uneven", Heights({{20, 1}, {20, 5}})},
    {"with a gap", Heights({{15, 3}, {1, 30}, {25, 1.8}})},
    {"of three phases", Heights({{20, 6}, {1, -120}, {20, 6}, {1, -120}, {20, 6}})},
    {"there and back", Heights({{24, 5}, {1, -2.5}, {23, -5}}), false},
    {"even, without its end", Heights({{42, 3}}), true, {20, 41, 42}},
    {"uneven, without its end", Heights({{20, 1}, {21, 5}}), false, {21, 41}},
};

TEST(CoupledViewers, AgreeAlsoWhileOneStillLoads) {
  const ScratchFolder folder;
  // Image i lies at 2 * i mm, which makes the heights below easy to follow: image 41 is at 82 mm.
  const std::vector<double> leading = Heights({{60, 2}});
  Partner leader;
  leader.LoadHeld(WriteSlices(folder, "leader", leading));
  for (const auto& [name, heights, is_found_early, unreadable] : kLoading) {
    std::vector<std::string> files = WriteSlices(folder, "follower", heights);
    for (const int image : unreadable) files[image] = kCt.front();
    for (const bool by_planes : {false, true}) {
      Partner follower;
      follower.LoadHeld(files);
      // By planes, the follower gets the leader's planes and pages to one by itself. Otherwise the
      // leader gets a partner and sends its view.
      leader.Post(by_planes ? Command::kSendPlanes : Command::kSetPartner, by_planes ? 0 : follower.window(),
                  by_planes ? follower.window() : 0);
      leader.Finish();
      follower.Post(Command::kSetPartner, leader.window());
      follower.Finish();
      const auto goes_to = [&](int image) {
        // The widest even step is 6 mm, so the nearest image is at most 3 mm away.
        return Await([&] { return std::abs(heights[follower.image()] - leading[image]) <= 3; });
      };
      // These are 14, 100, 40 and 82 mm, none of them in the gap between 45 and 75 mm.
      for (const int image : {7, 50, 20, 41}) {
        SCOPED_TRACE(testing::Message() << name << (by_planes ? ", by planes, " : ", ") << image);
        leader.Post(Command::kShowImage, 0, image);
        if (by_planes) {
          follower.Post(Command::kLinkedPlane, 0, kPageToPlane | image);
        } else {
          leader.Post(Command::kSendView, 0, follower.window());
        }
        leader.Finish();
        // Where the place can't be known early, nothing is awaited, but the request has been made
        // all the same.
        EXPECT_TRUE(!is_found_early || goes_to(image)) << follower.image();
      }
      follower.Post(Command::kResumeLoading);
      follower.AwaitImages(files.size() - unreadable.size());
      // 41 was the last request, and it must be met once the whole series is there, also where it
      // couldn't be met before.
      EXPECT_TRUE(goes_to(41)) << name << follower.image();
      // The follower has the leader for its partner, so its late move could have come back and
      // shifted the leader.
      EXPECT_EQ(leader.image(), 41) << name;
    }
  }
}

TEST(CoupledViewers, KeepTheirBValueAlsoWhileTheOthersLoad) {
  const ScratchFolder folder;
  // Three volumes of 15 images, each from 0 to 112 mm, so every height occurs three times, 15
  // indices apart.
  const Stretch up{14, 8}, down{1, -112};
  const std::vector<double> heights = Heights({up, down, up, down, up});
  Partner leader(WriteSlices(folder, "leader", Heights({{60, 2}}))), follower;
  leader.Post(Command::kAttach, 0, leader.window());
  leader.Post(Command::kShowImage, 0, 41);
  follower.LoadHeld(WriteSlices(folder, "follower", heights));
  // Visits the second volume (20 is its 40 mm) and returns to the first, which is the one to be
  // kept.
  for (const int image : {20, 3}) follower.Post(Command::kShowImage, 0, image);
  follower.Finish();
  // Three different views at the same height of 82 mm, so that the repetition itself must not lead
  // into another volume.
  for (int zoom = 1; zoom <= 3; ++zoom) {
    leader.Post(Command::kZoom, 0, ToFixedPoint(zoom));
    leader.Post(Command::kSendView, 0, follower.window());
    leader.Finish();
    follower.Finish();
  }
  follower.Post(Command::kResumeLoading);
  follower.AwaitImages(heights.size());
  // The nearest height to 82 mm is 80, at index 10 in the first volume; 25 and 40 would be its
  // twins in the others.
  EXPECT_EQ(follower.image(), 10);
}

TEST(CoupledViewers, AgreeAfterVolumesThatWaitedForTheRest) {
  const ScratchFolder folder;
  // Multiples of 2/3 mm, rounded to tenths: the steps are 0.7 or 0.6 mm although the series is
  // meant as even.
  const auto files = WriteSlices(folder, "rounded", {0, 0.7, 1.3, 2, 2.7, 3.3, 4, 4.7, 5.3, 6});
  Partner leader(files), follower;
  follower.LoadHeld(files);
  leader.Post(Command::kAttach, 0, leader.window());
  leader.Post(Command::kShowImage, 0, 5);
  leader.Post(Command::kSendView, 0, follower.window());
  leader.Finish();
  follower.Post(Command::kResumeLoading);
  // Goes into the volume and back, which must lead to the same image and not to a neighbour less
  // than 1 mm away.
  for (const bool in_mpr_mode : {true, false}) follower.Post(Command::kMprMode, 0, in_mpr_mode);
  follower.Finish();
  EXPECT_EQ(follower.image(), 5);
}

TEST(CoupledViewers, LeaveItToTheUserWhereToGoWhileOneLoads) {
  const ScratchFolder folder;
  Partner leader(WriteSlices(folder, "leader", Heights({{60, 2}}))), follower;
  leader.Post(Command::kAttach, 0, leader.window());
  follower.LoadHeld(WriteSlices(folder, "follower", Heights({{24, 5}, {1, -2.5}, {23, -5}})));
  leader.Post(Command::kShowImage, 0, 41);
  leader.Post(Command::kSendView, 0, follower.window());
  leader.Finish();
  follower.Post(Command::kNextImage);
  follower.Finish();
  // Whichever image the user's step has led to; what matters is that the end of the load doesn't
  // undo it.
  const int chosen = follower.image();
  follower.Post(Command::kResumeLoading);
  // 49 images: the first, 24 up, one turning and 23 down.
  follower.AwaitImages(49);
  EXPECT_EQ(follower.image(), chosen);
}

// The height of the image with that index in the stack, as those records tell it.
double HeightIn(const std::vector<IMAGE_PLANE_DATA>& runs, int index) {
  // Walks through the runs and takes the images of each off the index. A depth of 48 with a step
  // of 3 makes 16 images, so index 18 is number 2, counted from 0, of the next run. A run without
  // depth is one image.
  for (const IMAGE_PLANE_DATA& run : runs) {
    const int count = run.depth > 0 ? std::lround(run.depth / std::abs(run.step.z)) : 1;
    if (index < count) return run.corner.z + run.step.z * index;
    index -= count;
  }
  // Past the last run. No comparison with it holds, so the check of the height fails.
  return std::numeric_limits<double>::quiet_NaN();
}

TEST(CoupledViewers, AreToldWhereTheShownImageLiesAlsoWhileItsSeriesLoads) {
  const ScratchFolder folder;
  for (const auto& [name, heights, is_found_early, unreadable] : kLoading) {
    std::vector<IMAGE_PLANE_DATA> runs;
    int shown = -1;
    Partner loading;
    // Stands where the program's window would be and keeps the latest index and planes that it is
    // told.
    const Window inbox(OffScreen{}, [&](const Message& message) {
      if (message.Is(Notice::kShownRange)) shown = message.lparam;
      if (!message.Is(WM_COPYDATA)) return 0;
      const CopyData& data = CopyData::Of(message);
      if (Record{LowWord(data.kind)} != Record::kPlanes) return 0;
      // A new record replaces the former one, as it describes the stack as known by then.
      runs.clear();
      for (ByteCursor cursor(data.bytes); const auto run = cursor.Read<IMAGE_PLANE_DATA>();)
        runs.push_back(*run);
      return 1;
    });
    loading.LoadHeld(WriteSlices(folder, name, heights));
    loading.Post(Command::kAttach, 0, inbox.handle());
    loading.Post(Command::kSendPlanes, 0, inbox.handle());
    // Jumps about, and tries both sides of the turn at 24 and 25. The shortest series has 41
    // images, so 40 exists in each.
    for (const int image : {30, 3, 24, 31, 25, 23, 40}) {
      SCOPED_TRACE(testing::Message() << name << ", " << image);
      loading.Post(Command::kShowImage, 0, image);
      loading.Finish();
      EXPECT_EQ(shown, image);
      // The runs describe even steps, from which a single height may differ a little.
      EXPECT_NEAR(HeightIn(runs, image), heights[image], 0.2);
    }
  }
}

TEST(CoupledViewers, BlendInWhicheverWindowAndNothingOfASeriesThatIsReplaced) {
  const Window former(OffScreen{{130, 130}}, {}), fusion(OffScreen{{130, 130}}, {});
  const auto is_blank = [&] {
    const Bitmap picture = *ReadWindow(fusion.handle());
    return std::ranges::count(picture.bytes(), 0) == std::ssize(picture.bytes());
  };
  Partner blending, coloured;
  blending.Post(Command::kAttach, 0, blending.window());
  blending.Post(Command::kMprFusionPartner, true, 0);
  blending.Post(Command::kSetFusionWindow, 0, former.handle());
  blending.Finish();
  coloured.Couple(blending.window());
  coloured.Post(Command::kRedraw);
  coloured.Finish();
  blending.Finish();
  // The picture has already come when the window changes, and `coloured` isn't asked for another,
  // so the blend must move along with what is there.
  blending.Post(Command::kSetFusionWindow, 0, fusion.handle());
  blending.Finish();
  EXPECT_FALSE(is_blank());
  // The same files again, but as a new series: the picture sent before no longer belongs to
  // anything shown.
  coloured.Load(kCt);
  blending.Post(Command::kNextImage);
  blending.Post(Command::kRepaint);
  blending.Finish();
  EXPECT_TRUE(is_blank());
}

TEST(CoupledViewers, LeaveAWindowToTheOneThatShowsItsSeriesThereNow) {
  const Window shared(OffScreen{{130, 130}}, {});
  Partner former, next;
  // The order matters: `next` attaches and draws last, so the window is its own from then on.
  for (Partner* each : {&former, &next}) {
    each->Post(Command::kAttach, 0, shared.handle());
    each->Post(Command::kRedraw);
    each->Finish();
  }
  const Bitmap picture = *ReadWindow(shared.handle());
  EXPECT_TRUE(former.Close());
  // `former` would blank the window on closing if it still took it for its own.
  EXPECT_TRUE(std::ranges::equal(ReadWindow(shared.handle())->bytes(), picture.bytes()));
  EXPECT_TRUE(next.Close());
  // The owner's close does blank it, which shows that the check above could have failed.
  EXPECT_EQ(std::ranges::count(ReadWindow(shared.handle())->bytes(), 0), std::ssize(picture.bytes()));
}

TEST(CoupledViewers, CloseBesideOneThatHangs) {
  std::atomic<WindowHandle> inbox = 0;
  std::atomic<int> tandem_records = 0;
  bool has_left = false;
  std::latch closed(1);
  std::jthread hanging([&] {
    const Window window(OffScreen{}, [&](const Message& message) {
      if (!message.Is(WM_COPYDATA)) return 0;
      const CopyData& data = CopyData::Of(message);
      if (Record{LowWord(data.kind)} != Record::kTandem) return 0;
      // Overwritten by each such record, so the last one counts: a record of zeros tells that the
      // other has left.
      has_left = std::ranges::count(data.bytes, 0) == std::ssize(data.bytes);
      // The count is also the answer, and not 0, the answer for other messages.
      return ++tandem_records;
    });
    inbox = window.handle();
    while (tandem_records == 0) PumpMessages(1ms);
    // From here on the thread handles no messages, so what is sent to its window gets no answer
    // until the close is done.
    closed.wait();
    // Handles what has been waiting, the farewell included.
    PumpMessages();
  });
  while (!inbox) PumpMessages(1ms);
  Partner closing;
  closing.Couple(inbox);
  closing.Flood(inbox);
  while (tandem_records == 0) PumpMessages(1ms);
  const auto start = std::chrono::steady_clock::now();
  EXPECT_TRUE(closing.Close());
  // The close may wait for the hanging one for a while, but not for as long as it hangs.
  EXPECT_LT(std::chrono::steady_clock::now() - start, 10s);
  closed.count_down();
  // `has_left` is a plain bool of the other thread and may be read after the join.
  hanging.join();
  EXPECT_TRUE(has_left);
}

}  // namespace
}  // namespace NUV_image
