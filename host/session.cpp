#include "host/session.h"

#include "host/failure.h"
#include "host/steps/table.h"
#include "platform/windows/waiting.h"

namespace host {
namespace {

// What an engine does may give its own listener more to do, without a word to the host.
constexpr int kQuietRounds = 2;

bool IsClickOrNotch(const platform::Message& message) {
  return message.number > platform::WM_MOUSEMOVE && message.number <= platform::WM_MOUSEWHEEL;
}

}  // namespace

Session::Session(const Options& options) {
  // Both before a window opens, which would be dead meanwhile.
  std::vector<Series> lists{ListSeries(options.paths)};
  if (!options.paths_beside.empty()) lists.push_back(ListSeries(options.paths_beside));
  lists.front().states = ListStates(options.states);
  try {
    for (Series& series : lists) AddViewer(std::move(series), options.style);
    addressed_ = &viewers_.front();
    if (viewers_.size() > 1) Couple(options.style);
    if (!options.style.on_screen) Settle();
  } catch (const Failure&) {
    if (!has_quit_) throw;  // else the user hasn't waited for the first image
  }
}

Session::~Session() { coupling_.reset(); }

void Session::Couple(const WindowStyle& style) {
  coupling_.emplace(viewers_.front(), viewers_.back(), style,
                    std::bind_front(&Session::ReceiveInFusionWindow, this));
  for (Viewer& each : viewers_) {
    each.SetEcho([this, &each](const platform::Message& posted) {
      if (coupling_) coupling_->Echo(each, posted);
    });
  }
}

Coupling& Session::coupling() { return coupling_ ? *coupling_ : throw Failure("that takes --beside"); }

void Session::Address(std::int64_t index) {
  if (index < 0 || index >= std::ssize(viewers_)) throw Failure("there is no such viewer");
  Address(viewers_[index]);
}

void Session::Address(Viewer& viewer) {
  addressed_ = &viewer;
  if (!coupling_ || &viewer != &coupling_->follower()) return;
  Settle();  // it may still be on its way to where the other one is
  coupling_->LetLead(viewer);
}

void Session::AddViewer(Series series, const WindowStyle& style) {
  Viewer& added = viewers_.emplace_back(std::move(series), style, std::bind_front(&Session::Receive, this));
  added.AwaitImages(style.on_screen ? 1 : added.series().size());
  added.Attach();
}

void Session::Interact() {
  is_busy_ = false;
  for (RunWaiting(); !has_quit_; RunWaiting()) platform::PumpMessages(platform::kForever);
}

platform::LParam Session::Receive(Viewer& viewer, const platform::Message& message) {
  if (message.Is(platform::WM_CLOSE)) Quit();
  if (message.Is(platform::WM_KEYDOWN)) Press(viewer, message.wparam);
  if (coupling_ && IsClickOrNotch(message)) coupling_->LetLead(viewer);
  if (coupling_) coupling_->Observe(viewer, message);
  return 0;
}

// It shows the first viewer's cells, and so its input is that viewer's.
platform::LParam Session::ReceiveInFusionWindow(const platform::Message& message) {
  // Not here, where the window would end within its own procedure.
  if (message.Is(platform::WM_CLOSE)) waiting_.push_back([this] { RunStep(*this, Arguments("fusion off")); });
  if (message.Is(platform::WM_SIZE)) coupling_->ShareSize();
  if (message.Is(platform::WM_SIZE) || message.Is(platform::WM_CLOSE)) return 0;
  return platform::PostToWindow(viewers_.front().window().handle(), message.number, message.wparam,
                                message.lparam);
}

bool Session::Quit() {
  has_quit_ = true;
  bool have_stopped = true;
  for (Viewer& each : viewers_) have_stopped &= each.engine().Close() != 0;
  return have_stopped;
}

void Session::Press(Viewer& viewer, std::uint32_t key) {
  const std::string step = StepOfKey(key);
  if (step == "quit") Quit();
  if (step.empty() || has_quit_) return;
  waiting_.push_back([=, this, &viewer] {
    Address(viewer);
    RunStep(*this, Arguments(step));
  });
  RunWaiting();
}

// One by one, since a step may itself wait for images. The mouse stays alive meanwhile.
void Session::RunWaiting() {
  if (std::exchange(is_busy_, true)) return;
  for (; !waiting_.empty() && !has_quit_; waiting_.pop_front()) {
    try {
      waiting_.front()();
    } catch (const Failure& failure) {
      if (!has_quit_) Warn(failure.what());
    }
  }
  is_busy_ = false;
}

void Session::Run(const std::string& line) try {
  for (const Arguments& words : Arguments(line).SplitAt("and")) RunStep(*this, words);
  if (!has_quit_) Settle();
} catch (const Failure& failure) {
  throw Failure('"' + line + "\": " + failure.what());
}

void Session::Settle() {
  const auto message_count = [&] {
    std::int64_t count = coupling_ ? coupling_->message_count() : 0;
    for (Viewer& each : viewers_) count += each.window().message_count();
    return count;
  };
  for (int quiet = 0; quiet < kQuietRounds;) {
    const std::int64_t before = message_count();
    for (Viewer& each : viewers_) each.Flush();
    quiet = message_count() == before ? quiet + 1 : 0;
  }
}

}  // namespace host
