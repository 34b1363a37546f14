/*
 * Runs one engine object behind a window: commands go to the engine's listener thread, and its
 * notices come back as window messages. `Post` remembers and echoes what it sends, `Tell` does
 * neither, and `Hand` calls the engine directly with a record. Loading goes on after the
 * constructor, so the waiting methods pump messages until the progress notices suffice or cease.
 * `Flush` is the meeting point: state read from notices is up to date only after it.
 */
#include "host/viewer.h"

#include "host/failure.h"

namespace host {
namespace {

using namespace platform;
using namespace std::chrono_literals;

// An inch has 25.4 mm and is taken as 96 pixels, so a pixel is about 0.265 mm wide and high.
constexpr double kPixelMillimetres = 25.4 / 96;

constexpr Size kNavigationSize{400, 400};

// Nothing tells of an image that fails. After so long without progress no more are awaited, unless others
// have taken nearly as long.
constexpr auto kLoadingSilence = 200ms;
// An export holds the engine until it is done.
constexpr auto kLongestJob = 10min;

// The pointers borrow from `texts`, which must outlive them unchanged. In the constructor they
// point into `series_`, and the vectors themselves last until the call returns.
std::vector<const char*> Pointers(const std::vector<std::string>& texts) {
  std::vector<const char*> pointers;
  for (const std::string& text : texts) pointers.push_back(text.c_str());
  return pointers;
}

}  // namespace

Viewer::Viewer(Series series, const WindowStyle& style, Observer observer)
    : series_(std::move(series)),
      style_(style),
      observer_(std::move(observer)),
      window_(style, series_.name, [this](const Message& message) { return Receive(message); }),
      engine_(NUV_image::kEngineLibrary, NUV_image::CLSID_ImageProcessing) {
  if (!engine_.IsCreated()) throw Failure(NUV_image::kEngineLibrary + (": " + engine_.error_text()));
  if (!engine_->LoadImageSet(nullptr, Pointers(series_.files).data(), series_.size(),
                             Pointers(series_.states).data(), series_.states.size(), series_.frames.data(),
                             series_.size(), window_.handle(), font_.handle, kPixelMillimetres,
                             kPixelMillimetres)) {
    throw Failure(series_.files.front() + ": " + WhyRefused(series_.files.front()));
  }
}

// Closes the engine while the window and the font still exist. A failure is only a warning, since
// a destructor must not throw.
Viewer::~Viewer() {
  if (!engine_->Close()) Warn("the engine doesn't stop");
}

void Viewer::AwaitProgress(std::int32_t count) {
  // Each round waits for at least one more image. The loop ends when there are enough, or when a
  // round brought none; -1 lets the first round run even with nothing loaded.
  for (std::int32_t before = -1; before < LoadedCount() && LoadedCount() < count;) {
    before = LoadedCount();
    // If the slowest image took 100 ms, the wait is 300 ms; at 50 ms it would be 150, so the 200
    // of `kLoadingSilence` hold.
    const auto patience = std::chrono::ceil<std::chrono::milliseconds>(3 * slowest_load_);
    PumpUntil([&] { return LoadedCount() > before || !engine_->IsOpen(); },
              std::max(kLoadingSilence, patience));
  }
}

void Viewer::AwaitImages(std::int32_t count) {
  AwaitProgress(count);
  if (LoadedCount() >= count) return;

  // The engine gives up the window while the images are tried one by one, and gets it back from
  // `Open` below.
  Post(Command::kDropWindow);
  std::int32_t good = 0;
  // Stops as soon as `count` good images are found, so later ones are neither tried nor warned of.
  for (std::int32_t image = 0; image < series_.size() && good < count; ++image) {
    if (IsLoaded(image) || LoadsWhenShown(image)) {
      ++good;
    } else {
      Warn(series_.files[image] + ": Frame " + std::to_string(series_.frames[image] + 1) +
           " can't be decoded, or differs in size, depth or colours from the first image.");
    }
  }
  if (good == 0) throw Failure("there is no image to show");
  if (!engine_->Open(window_.handle(), font_.handle, kPixelMillimetres, kPixelMillimetres)) {
    throw Failure("the viewer doesn't open again");
  }
}

bool Viewer::LoadsWhenShown(std::int32_t image) {
  Post(Command::kShowImage, 0, image);
  // Without this the question below could be asked before the engine has tried the image.
  Flush();
  return IsLoaded(image);
}

std::int32_t Viewer::LoadedCount() const { return LowWord(window_.LastNotice(Notice::kProgress).lparam); }

void Viewer::Post(MessageNumber number, WParam wparam, LParam lparam) {
  // Comes first, so that a command which couldn't be sent is neither remembered nor echoed.
  if (!Tell(number, wparam, lparam)) throw Failure("the viewer is closed");
  posted_[number.value] = lparam;
  if (echo_) echo_({window_.handle(), number.value, wparam, lparam});
}

bool Viewer::Tell(MessageNumber number, WParam wparam, LParam lparam) {
  // A command that says nothing of MPR mode gives no value, and the mode stays as it was.
  is_in_mpr_ = ChoosesMpr(Command{number.value}, lparam).value_or(is_in_mpr_);
  return PostToThread(engine_->GetListenerThreadId(), number, wparam, lparam);
}

std::optional<LParam> Viewer::LastPosted(Command command) const {
  const auto found = posted_.find(MessageNumber(command).value);
  return found == posted_.end() ? std::nullopt : std::optional(found->second);
}

// Posts nothing for a mode that is already off or was never posted.
void Viewer::SwitchOff(Command mode) {
  if (IsOn(mode)) Post(mode, 0, false);
}

void Viewer::GiveMouseToView() {
  SwitchOff(Command::kMagnifierMode);
  SwitchOff(Command::kMeasurementMode);
}

bool Viewer::Hand(MessageNumber kind, Bytes record, WParam wparam) {
  // The record is only borrowed for the call. As this doesn't queue, it can overtake commands
  // posted earlier.
  const CopyData data{kind.value, record};
  return engine_->HandleCopyData(WM_COPYDATA, wparam, &data);
}

// `Command::kBarrier` costs less, but would end MPR mode.
void Viewer::Flush() {
  bool answered = false;
  const Window receiver(OffScreen{}, [&](const Message&) { return answered = true; });
  // The export queues behind all earlier commands, so its answer shows that they are done. `Tell`
  // keeps it out of the memory and the echo.
  Tell(Command::kExportView, 0, receiver.handle());
  if (!PumpUntil([&] { return answered || !engine_->IsOpen(); }, kLongestJob))
    throw Failure("the engine doesn't answer");
  if (!engine_->IsOpen()) throw Failure("the viewer is closed");
  // Delivers the notices still waiting for the window, on which callers such as `Invert` rely.
  PumpMessages();
}

LParam Viewer::Receive(const Message& message) {
  // `Post` throws once the engine is closed, so nothing is passed on then. The observer still gets
  // the message.
  if (engine_->IsOpen()) {
    if (message.number >= WM_MOUSEMOVE && message.number <= WM_MOUSEWHEEL) {
      Post(message.number, message.wparam, message.lparam);
    } else if (message.Is(WM_SIZE)) {
      Post(Command::kResize, message.lparam, 0);
    } else if (message.Is(Notice::kProgress)) {
      ShowProgress();
    }
  }
  return observer_(*this, message);
}

// The window is made and announced to the engine once. Closing it only hides it, and the next call
// shows the same one.
HostWindow& Viewer::navigation() {
  if (!navigation_) {
    navigation_.emplace(WindowStyle{kNavigationSize, style_.on_screen}, series_.name + ": navigation",
                        std::bind_front(&Viewer::ReceiveInNavigation, this));
    Post(Command::kOpenNavigation, 0, navigation_->handle());
  }
  navigation_->SetVisible(true);
  return *navigation_;
}

LParam Viewer::ReceiveInNavigation(const Message& message) {
  if (message.Is(WM_CLOSE)) {
    navigation_->SetVisible(false);  // the engine would take no other
    return 0;
  }
  if (engine_->IsOpen()) {
    // A move with the left button held picks again, so the position follows a drag.
    if (message.Is(WM_LBUTTONDOWN) || (message.Is(WM_MOUSEMOVE) && message.wparam & kLeftButton)) {
      Post(Command::kNavigationPick, 0, message.lparam);
    } else if (message.Is(WM_MOUSEWHEEL)) {
      // The wheel's turn is in the high word: negative, towards the user, goes to the next.
      Post(UnpackPoint(message.wparam).y < 0 ? Command::kNavigationNext : Command::kNavigationPrevious);
    } else if (message.Is(WM_SIZE)) {
      Post(Command::kNavigationResize);
      return 0;  // the observer would take it for the viewer's own
    }
  }
  return observer_(*this, message);
}

void Viewer::ShowProgress() {
  const auto now = std::chrono::steady_clock::now();
  // The exchange stores this moment and yields the previous one, so the difference is the gap
  // between two notices. The first gap counts from the viewer's construction. `AwaitProgress`
  // takes its patience from the longest.
  slowest_load_ = std::max(slowest_load_, now - std::exchange(last_load_, now));
  const std::string progress =
      " (" + std::to_string(LoadedCount()) + " of " + std::to_string(series_.size()) + " loaded)";
  window_.SetTitle(series_.name + (LoadedCount() < series_.size() ? progress : ""));
}

}  // namespace host
