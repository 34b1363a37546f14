/*
 * Plays the steps of a script on one engine in a test window and listens to what it says. Commands
 * are posted and wait their turn, whereas records go straight to the engine. Overhear keeps the
 * records for Replay and, while this viewer leads, has the partner told of changes to the view;
 * PassOn gives the engine what a partner sends. CatchUp waits until the posted work is done. Calm
 * ends modes and partnerships, and ResetPictures takes pictures of images that have been reset.
 */
#include "tests/random_host/viewer.h"

#include <gtest/gtest.h>

namespace random_host {
namespace {

using namespace platform;
using namespace std::chrono_literals;
using enum Command;
using NUV_image::MouseTool;
using NUV_image::Notice;

// A job that takes longer is cancelled, as its user would.
constexpr auto kJobPatience = 300ms;
// A viewer that opens on a display of fewer bits keeps other colours for good.
constexpr ColourDepth kTrueColour{24};
// ResetPictures shows them in three by two cells to reset them, so an odd number would leave the
// last one out.
constexpr std::int32_t kImagesCompared = 6;

constexpr Notice kViewChanges[] = {Notice::kCurrentImage,   Notice::kZoom,         Notice::kPan,
                                   Notice::kFlipHorizontal, Notice::kFlipVertical, Notice::kRotation,
                                   Notice::kInverted};
constexpr Notice kForPartner[] = {Notice::kShowImage,    Notice::kMprRestoreTool, Notice::kPartnerZoom,
                                  Notice::kPartnerAxisX, Notice::kPartnerAxisY,   Notice::kPartnerAxisZ};

// The pointers borrow from the strings, which must outlive the call that uses them.
std::vector<const char*> Pointers(const std::vector<std::string>& texts) {
  std::vector<const char*> pointers;
  for (const std::string& text : texts) pointers.push_back(text.c_str());
  return pointers;
}

Hand RecordIn(const Message& message) {
  const CopyData& data = CopyData::Of(message);
  // Copied, because the bytes of a WM_COPYDATA are valid only while it is being handled.
  return {static_cast<std::uint32_t>(data.kind), std::string(AsChars(data.bytes)),
          static_cast<std::int64_t>(message.wparam)};
}

}  // namespace

Viewer::Viewer(SentRecords& sent) : sent_(sent) { Do(Load{kAxial}); }

Viewer::~Viewer() { EXPECT_TRUE(host_.engine->Close()); }

void Viewer::Do(const Post& step) {
  // That would end the listener, and is no command.
  if (step.number.value != WM_QUIT) host_.Post(step.number, Resolve(step.wparam), Resolve(step.lparam));
}

void Viewer::Do(const Hand& step) {
  // Of exactly that size, so that the sanitizer sees a read beyond it.
  const std::vector<std::uint8_t> bytes(step.bytes.begin(), step.bytes.end());
  const CopyData data{step.kind.value, bytes};
  // Called at once, as WM_COPYDATA is sent and not posted, so a record can overtake commands that
  // still wait.
  host_.engine->HandleCopyData(WM_COPYDATA, Resolve(step.wparam), &data);
}

void Viewer::Do(Replay step) {
  Dice dice(step.seed);
  if (sent_.empty()) return;
  // A copy, so that the spoiling leaves the kept record as it came.
  Hand record = std::next(sent_.begin(), dice.Bits() % sent_.size())->second;
  record.bytes = Spoilt(dice, record.bytes);
  Do(record);
}

void Viewer::Do(Resize step) {
  // The window is spared an area as large as the screen or larger, but the engine is told of it
  // all the same.
  if (step.size.Area() < ScreenSize(0).Area()) host_.window.Resize(step.size);
  Do(Post{kResize, step.size});
}

void Viewer::Do(Load step) {
  Do(kTrueColour);
  const Series& series = FilesOf(step.series);
  const auto files = Pointers(series.files), states = Pointers(series.states);
  // The name depends on the series alone, so that both viewers ask for the same pool.
  const std::string pool = "series " + std::to_string(step.series);
  EXPECT_TRUE(host_.engine->LoadImageSet(step.shared ? pool.c_str() : nullptr, files.data(), files.size(),
                                         states.data(), states.size(), series.frames.data(),
                                         series.frames.size(), host_.window.handle(), host_.font,
                                         TestHost::kPixelSize, TestHost::kPixelSize));
  origin_ = {step.series};
  host_.Attach();
}

void Viewer::Do(Reopen) {
  Do(kTrueColour);
  // Each of the three is tried only if the one before it succeeded.
  EXPECT_TRUE(host_.engine->Close() && host_.Open() && host_.Attach());
}

void Viewer::Do(Ask step) {
  NUV_image::IImageProcessing& engine = *host_.engine.get();
  // The answers are dropped. Image and state may lie outside the series, as AnyUpheaval draws both
  // from -1 upwards.
  engine.GetImageSpacing();
  engine.GetImageObjectValue(step.image);
  engine.GetImageRealValue(step.image);
  engine.GetActivePresentationState(step.image);
  engine.GetPresentationStateLabel(step.image, step.state);
  if (engine.SelectPresentationState(step.image, step.state)) Do(Post{kRedraw});
}

// A partner that can't follow gives the leader more to do, but not for ever.
void Viewer::Do(CatchUp step) {
  // Goes round again if the last round has told the partner of more views: 2 before and 5 after
  // means another round, 5 and 5 the end. The -1 brings about the first round.
  for (std::int32_t before = -1; std::exchange(before, views_told_) != views_told_;) FinishWork();
  std::this_thread::sleep_for(std::chrono::milliseconds(step.pause));
}

// Unlike the barrier, the question for the view leaves the mode as it is.
void Viewer::FinishWork() {
  using Clock = std::chrono::steady_clock;
  caught_up_ = false;
  // The question queues behind the earlier posts, so its answer means that they are done. Only the
  // answer ends the loop, and once the patience is over each pass cancels again.
  host_.Post(kExportView, 0, finish_line_.handle());
  for (const auto begun = Clock::now(); !caught_up_; PumpMessages(kJobPatience)) {
    if (Clock::now() - begun > kJobPatience) Do(Post{kCancelJob});
  }
}

void Viewer::Calm() {
  // Comes first, so that the partner isn't told of the changes that follow.
  SetLeading(false);
  const Post steps[] = {
      {kResumeLoading},
      {kResumeNotices},
      {WM_LBUTTONUP},
      {kMagnifierMode, 0, false},
      {kMeasurementMode, 0, false},
      {kMprFusionPartner, false, 0},
      {kSetFusionWindow, 0, 0},
      {kSetPartner, 0, 0},
      {kSendPlanes, 0, 0},
      {kHideGraphics, 0, false},
      {kShowInformation, 0, true},
      {kAttach, 0, Place::kView},
  };
  for (const Post& step : steps) Do(step);
  Do(Hand{Record::kTandem, std::string(sizeof(NUV_image::TandemRecord), 0)});
  // The steps above were only posted; this sees them done before the return.
  Do(CatchUp{});
}

std::vector<Bitmap> Viewer::ResetPictures() {
  Do(kTrueColour);
  Do(Resize{kViewSize});
  // The drag takes back what another has blended into a subtraction.
  PictureAfter({{kClearMarks},
                {kClearOwnViews},
                {kSetMouseTool, 0, MouseTool::kMaskWeight},
                {WM_LBUTTONDOWN},
                {WM_LBUTTONUP, 0, Point{0, kViewSize.height}}});
  // A reset reaches only the images in the cells, and under a presentation state each keeps its inversion.
  PictureAfter(
      {{kSetLayout, 0, Size{kImagesCompared / 2, 2}}, {kReset}, {kSetLayout, 0, Size{1, 1}}, {kReset}});

  std::vector<Bitmap> pictures;
  const std::int32_t count = std::min(host_.engine->GetImageCount(), kImagesCompared);
  for (std::int32_t image = 0; image < count; ++image)
    pictures.push_back(PictureAfter({{kShowImage, 0, image}, {kClearMeasurements}}));
  // Comes after the plain pictures, since a selected state changes how its image looks. Counting
  // down leaves each image with state 0.
  for (std::int32_t image = 0; image < count; ++image) {
    for (std::int32_t state = host_.engine->GetPresentationStateCount(image) - 1; state >= 0; --state)
      pictures.push_back(PictureAfter({{kShowImage, 0, image}, {kSelectState, 0, state}, {kReset}}));
  }
  pictures.push_back(PictureAfter({{kFirstPage}, {kSetLayout, 0, Size{2, 2}}, {kReset}}));
  return pictures;
}

Bitmap Viewer::PictureAfter(std::initializer_list<Post> steps) {
  for (const Post& step : steps) Do(step);
  host_.Barrier();
  return *ReadWindow(host_.window.handle());
}

LParam Viewer::Resolve(const Parameter& parameter) const {
  // In the order of Place, whose values serve as index.
  const WindowHandle handles[] = {host_.window.handle(), secondary_.handle(), inbox_.handle(),
                                  partners_inbox_, gone_};
  return parameter.place ? handles[static_cast<int>(*parameter.place)] : parameter.number;
}

LParam Viewer::Overhear(const Message& message) {
  // Only the low word is the key, so the pictures of all cells share one entry and the newest
  // replaces the last. The kept record has its full kind.
  if (message.Is(WM_COPYDATA)) sent_[LowWord(CopyData::Of(message).kind)] = RecordIn(message);
  // The question for the view would end MPR mode.
  if (leads_ && std::ranges::count(kViewChanges, Notice{message.number}) && !host_.engine->IsMPRMode()) {
    // From this count CatchUp sees that there is more to wait for.
    ++views_told_;
    Do(Post{kSendView, 0, Place::kPartnersInbox});
  }
  return 0;
}

LParam Viewer::PassOn(const Message& message) {
  // Keeps the record, so that Replay can also choose what came from a partner.
  Overhear(message);
  if (message.Is(WM_COPYDATA)) Do(RecordIn(message));
  if (std::ranges::count(kForPartner, Notice{message.number}))
    host_.Post(message.number, message.wparam, message.lparam);
  return true;
}

}  // namespace random_host
