// What can happen around a viewer at work. It goes on or fails visibly, and never shows pixels that aren't
// the image's.
#include <gmock/gmock.h>
#include <sys/resource.h>

#include "tests/child_process.h"
#include "tests/command.h"
#include "tests/image_files.h"
#include "tests/shared_folder.h"
#include "tests/test_host.h"
#include "tests/x_server.h"

namespace NUV_image {
namespace {

using namespace platform;
using namespace std::chrono_literals;
using namespace NUV_dicom::tags;
using testing::ElementsAre;
namespace fs = std::filesystem;

constexpr int kSide = 64;
constexpr int kFrameSize = 2 * kSide * kSide;
constexpr int kCross = -1;

// It is shown as that grey all over.
Attributes PlainImage(int grey) {
  std::string values = std::to_string(grey);
  for (int i = 1; i < kSide * kSide; ++i) values += '\\' + std::to_string(grey);
  return GreyImage(kSide, kSide, values) + Attributes{{kSOPInstanceUID, "1.2." + std::to_string(grey)},
                                                      {kWindowCenter, "128"},
                                                      {0x0028'1051, "256"}};
}

// The grey of each image, or `kCross` for a red cross on black.
std::vector<int> Shown(TestHost& host) {
  std::vector<int> greys;
  host.Attach();
  host.Post(Command::kShowInformation, 0, false);
  for (int index = 0; index < host.engine->GetImageCount(); ++index) {
    host.Post(Command::kShowImage, 0, index);
    host.Barrier();
    Bitmap picture = *ReadWindow(host.window.handle());
    const Color middle = picture.canvas().At({65, 65}), aside = picture.canvas().At({85, 65});
    greys.push_back(middle == kRed && aside == kBlack ? kCross : static_cast<std::uint8_t>(aside));
  }
  return greys;
}

// Only the descriptions of the first two files are read by then, and no frame until it is asked for.
void LoadAndHold(TestHost& host, const std::vector<std::string>& files, const char* pool_name = nullptr) {
  ASSERT_TRUE(host.Load(files) && host.Post(Command::kHoldLoading));
  host.Barrier();
  ASSERT_TRUE(host.Load(files, pool_name));
}

// Returns when the engine has begun to paint, and has much more to do.
void KeepPainting(TestHost& host, WindowHandle window) {
  host.Post(Command::kAttach, 0, window);
  host.Post(Command::kSetLayout, 0, PackWords(2, 2));
  for (int i = 0; i < 20; ++i) {
    host.Post(Command::kTurnRight);
    host.Post(Command::kListStates);
    host.Post(Command::kExportView, 0, window);
  }
  while (host.engine->GetSharedValue1() == 1) PumpMessages(1ms);
}

// While it lives no file grows beyond a size, as on a full disk. Who tries runs `handler`.
class FileSizeLimit {
 public:
  explicit FileSizeLimit(rlim_t size, void (*handler)(int) = SIG_IGN) {
    std::signal(SIGXFSZ, handler);
    getrlimit(RLIMIT_FSIZE, &before_);
    const rlimit limit = {size, before_.rlim_max};
    setrlimit(RLIMIT_FSIZE, &limit);
  }
  ~FileSizeLimit() { setrlimit(RLIMIT_FSIZE, &before_); }

 private:
  rlimit before_;
};

class Mishap : public testing::Test {
 protected:
  std::string Write(const std::string& name, const Attributes& image) const {
    return WriteDicomFile(folder_, name, image);
  }
  std::vector<std::string> Series(int first_grey = 10) const {
    std::vector<std::string> files;
    for (const int grey : {first_grey, first_grey + 10, first_grey + 20})
      files.push_back(Write(std::to_string(grey), PlainImage(grey)));
    return files;
  }

  const ScratchFolder folder_;
  const SharedFolder pools_;
};

TEST_F(Mishap, FilesChangeDuringTheLoad) {
  using Path = const std::string&;
  const auto replace_by = [&](const Attributes& image) {
    return [=, this](Path file) { fs::rename(Write("new", image), file); };
  };
  const struct {
    const char* name;
    std::function<void(Path)> befall;
    int described, not_yet_described;
  } cases[] = {
      {"removed", [](Path file) { fs::remove(file); }, kCross, kCross},
      {"emptied", [](Path file) { fs::resize_file(file, 0); }, kCross, kCross},
      {"cut in its description", [](Path file) { fs::resize_file(file, 200); }, kCross, kCross},
      {"cut in its frame", [](Path file) { fs::resize_file(file, kFrameSize); }, kCross, kCross},
      {"replaced by another image", replace_by(PlainImage(99)), kCross, 99},
      {"given a longer description", replace_by(PlainImage(20) + Attributes{{kModality, "OT"}}), kCross, 20},
      {"received once more", replace_by(PlainImage(20)), 20, 20},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    auto files = Series();
    files.push_back(Write("last", PlainImage(40)));  // described at once, like the first two
    TestHost host;
    LoadAndHold(host, files);
    c.befall(files[1]);
    c.befall(files[2]);
    EXPECT_THAT(Shown(host), ElementsAre(10, c.described, c.not_yet_described, 40));
  }
}

long PeakMegabytes() {
  rusage usage;
  getrusage(RUSAGE_SELF, &usage);
  return usage.ru_maxrss >> 10;
}

// Mostly for the address sanitizer, under which memory costs also while it is untouched.
TEST_F(Mishap, ASmallFileClaimsAHugeFrame) {
  TestHost host;
  ASSERT_TRUE(host.Load({Write("honest", PlainImage(10))}));
  EXPECT_THAT(Shown(host), ElementsAre(10));
  const long before = PeakMegabytes();
  ASSERT_TRUE(host.Load({Write("liar", PlainImage(10) + Attributes{{kRows, "23000"}, {kColumns, "23000"}})}));
  EXPECT_THAT(Shown(host), ElementsAre(kCross));
  EXPECT_LT(PeakMegabytes() - before, 100);
}

// Room for no status, and for a frame and a half.
constexpr rlim_t kPoolLimits[] = {0, kFrameSize * 3 / 2};

TEST_F(Mishap, ThePoolsFolderIsFull) {
  const auto files = Series();
  for (const rlim_t room : kPoolLimits) {
    SCOPED_TRACE(room);
    TestHost host, later;
    LoadAndHold(host, files, "pool");
    std::optional<FileSizeLimit> full(room);
    const std::vector<int> shown = Shown(host);
    const bool has_a_new_pool = later.Load(files, "new pool");
    full.reset();
    EXPECT_THAT(shown, ElementsAre(10, 20, 30));
    EXPECT_FALSE(has_a_new_pool);
    ASSERT_TRUE(later.Load(files, "pool"));
    EXPECT_THAT(Shown(later), ElementsAre(10, 20, 30));
  }
  EXPECT_TRUE(pools_.IsEmpty());
}

// It stands in the midst of that write to the pool which passes `limit`, with the locks that this takes.
ChildProcess StuckSharer(const std::vector<std::string>& files, rlim_t limit) {
  return ChildProcess([&] {
    TestHost host;
    LoadAndHold(host, files, "pool");
    const FileSizeLimit trap(limit, [](int) { ChildProcess::Stand(); });
    Shown(host);
  });
}

TEST_F(Mishap, AProcessIsStoppedOrKilledWhileItWritesToThePool) {
  const auto files = Series();
  for (const auto& [limit, killed] : {std::pair(kPoolLimits[0], false), std::pair(kPoolLimits[0], true),
                                      std::pair(kPoolLimits[1], false), std::pair(kPoolLimits[1], true)}) {
    SCOPED_TRACE(limit);
    ChildProcess sharer = StuckSharer(files, limit);
    ASSERT_TRUE(sharer.IsStanding());
    TestHost host;
    ASSERT_TRUE(host.Load(files, "pool") && host.Attach());
    if (killed) sharer.Kill();
    EXPECT_THAT(Shown(host), ElementsAre(10, 20, 30));
    sharer.Kill();  // so that the host is the last to leave
  }
  EXPECT_TRUE(pools_.IsEmpty());
}

TEST_F(Mishap, AKilledProcessLeavesNoPixelsToTheNext) {
  ASSERT_TRUE(StuckSharer(Series(100), kPoolLimits[1]).IsStanding());
  ASSERT_FALSE(pools_.IsEmpty());
  TestHost host;
  ASSERT_TRUE(host.Load(Series(), "pool"));
  EXPECT_THAT(Shown(host), ElementsAre(10, 20, 30));
}

TEST_F(Mishap, TheWindowGoesWhileItIsPainted) {
  std::optional<XServer> display(std::in_place, "-screen 0 320x240x24");
  std::optional<Window> window;
  const struct {
    const char* name;
    bool on_screen;
    std::function<void()> destroy;
  } cases[] = {
      {"off screen", false, [&] { window.reset(); }},
      {"on a screen", true, [&] { window.reset(); }},
      {"by another program", true,
       [&] { OutputOf("xdotool windowclose " + std::to_string(window->X11Id())); }},
      {"with its display", true, [&] { display.reset(); }},
  };
  const auto files = Series();
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    TestHost host;
    const Size size = ClientRect(host.window.handle())->size();
    c.on_screen ? window.emplace(TopLevel{size, ""}, nullptr) : window.emplace(OffScreen{size}, nullptr);
    ASSERT_TRUE(window->handle() && host.Load(files));
    KeepPainting(host, window->handle());
    c.destroy();
    host.Barrier();
    host.Post(Command::kSetLayout, 0, PackWords(1, 1));
    EXPECT_THAT(Shown(host), ElementsAre(10, 20, 30));
    EXPECT_TRUE(host.engine->Close());
    window.reset();
  }
}

constexpr int kExitCode = 7;
TestHost* abandoned = nullptr;

// Its frames go through a codec.
void BeginLongLoad(TestHost& host) {
  if (!host.Load(std::vector<std::string>(300, SAMPLE_FOLDER "/test_files/SC_rgb_jpeg_dcmtk.dcm")))
    std::abort();
}

// A handler that is older than the libraries runs after their static objects have ended.
void AbandonAndLetWork() {
  std::atexit([] {
    abandoned->Post(Command::kResumeLoading);
    abandoned->AwaitAllImages();
    abandoned->Post(Command::kLastPage);
    abandoned->Barrier();
  });
  abandoned = new TestHost;
  BeginLongLoad(*abandoned);
  abandoned->Post(Command::kHoldLoading);
  KeepPainting(*abandoned, abandoned->window.handle());
}

void ExitWhileTheEngineWaitsForAnAnswer() {
  abandoned = new TestHost({130, 130}, [](const Message& message) {
    if (message.Is(WM_COPYDATA)) std::exit(kExitCode);
    return 0;
  });
  BeginLongLoad(*abandoned);
  KeepPainting(*abandoned, abandoned->window.handle());
  abandoned->Barrier();
  std::abort();
}

// As when `main` returns: its window and its font go first, and a global releases the engine last of all.
void LeaveTheEngineToAGlobal() {
  static std::optional<decltype(TestHost::engine)> global;
  abandoned = new TestHost;
  BeginLongLoad(*abandoned);
  const Window window(OffScreen{{130, 130}}, nullptr);
  KeepPainting(*abandoned, window.handle());
  global.emplace(std::move(abandoned->engine));
  DeleteFont(abandoned->font);
}

TEST(ExitWithoutClose, EndsTheProcessWithItsOwnCode) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");  // a new process, which hasn't loaded anything yet
  // It leaves its memory and its threads to the system.
  setenv("LSAN_OPTIONS", "detect_leaks=0", true);
  setenv("TSAN_OPTIONS", "report_thread_leaks=0", true);
  const std::pair<const char*, void (*)()> cases[] = {
      {"loading", [] { BeginLongLoad(*(abandoned = new TestHost)); }},
      {"at work to the very end", AbandonAndLetWork},
      {"in the window's procedure", ExitWhileTheEngineWaitsForAnAnswer},
      {"released by a global", LeaveTheEngineToAGlobal},
  };
  for (const auto& [name, host] : cases)
    EXPECT_EXIT((host(), std::exit(kExitCode)), testing::ExitedWithCode(kExitCode), "^$") << name;
}

}  // namespace
}  // namespace NUV_image
