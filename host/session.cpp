#include "host/session.h"

#include "host/failure.h"
#include "host/steps/table.h"
#include "platform/windows/waiting.h"

namespace host {
namespace {

// What an engine does may give its own listener more to do, without a word to the host.
constexpr int kQuietRounds = 2;

bool IsUsersAct(const platform::Message& message) {
  using namespace platform;
  return message.Is(WM_KEYDOWN) || (message.number > WM_MOUSEMOVE && message.number <= WM_MOUSEWHEEL);
}

}  // namespace

Session::Session(const Options& options) {
  Series series = ListSeries(options.paths);
  series.states = ListStates(options.states);
  AddViewer(std::move(series), options.style);
  addressed_ = &viewers_.front();
  if (!options.paths_beside.empty()) {
    AddViewer(ListSeries(options.paths_beside), options.style);
    Couple(options.style);
  }
  if (!options.style.on_screen) Settle();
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
  if (coupling_) coupling_->LetLead(viewer);
}

void Session::AddViewer(Series series, const WindowStyle& style) {
  Viewer& added = viewers_.emplace_back(std::move(series), style, std::bind_front(&Session::Receive, this));
  added.AwaitImages(style.on_screen ? 1 : added.series().size());
  added.Attach();
}

void Session::Interact() {
  while (!has_quit_) {
    platform::PumpMessages(platform::kForever);
    // Not in that window's own procedure, which would end with it.
    HostWindow* const fusion = coupling_ ? coupling_->fusion_window() : nullptr;
    if (!has_quit_ && fusion && fusion->TakeArrival(platform::WM_CLOSE))
      coupling_->SetBond(Coupling::Bond::kTandem);
  }
}

platform::LParam Session::Receive(Viewer& viewer, const platform::Message& message) {
  if (message.Is(platform::WM_CLOSE)) Quit();
  if (IsUsersAct(message)) Address(viewer);
  if (message.Is(platform::WM_KEYDOWN)) Press(message.wparam);
  if (coupling_) coupling_->Observe(viewer, message);
  return 0;
}

// It shows the first viewer's cells, and so its input is that viewer's.
platform::LParam Session::ReceiveInFusionWindow(const platform::Message& message) {
  if (message.Is(platform::WM_SIZE) || message.Is(platform::WM_CLOSE)) return 0;
  return platform::PostToWindow(viewers_.front().window().handle(), message.number, message.wparam,
                                message.lparam);
}

void Session::Press(std::uint32_t key) try { RunStepOfKey(*this, key); } catch (const Failure& failure) {
  Warn(failure.what());
}

void Session::Run(const std::string& line) try {
  for (const Arguments& words : Arguments(line).SplitAt("and")) RunStep(*this, words);
  Settle();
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
