#include "host/session.h"

#include "host/failure.h"
#include "host/steps/table.h"
#include "platform/system/file_system.h"
#include "platform/windows/waiting.h"

namespace host {
namespace {

// What an engine does may give its own listener more to do, without a word to the host.
constexpr int kQuietRounds = 2;

}  // namespace

Session::Session(const Options& options) {
  Series series = ListSeries(options.paths);
  series.states = options.states;
  for (const std::string& state : series.states) {
    if (platform::FileSize(state) < 0) throw Failure(state + ": There is no such file.");
  }
  AddViewer(std::move(series), options.style);
  addressed_ = &viewers_.front();
  if (!options.style.on_screen) Settle();
}

void Session::AddViewer(Series series, const WindowStyle& style) {
  Viewer& added = viewers_.emplace_back(std::move(series), style, std::bind_front(&Session::Receive, this));
  added.AwaitImages(style.on_screen ? 1 : added.series().size());
  added.Attach();
}

void Session::Interact() {
  while (!has_quit_) platform::PumpMessages(platform::kForever);
}

platform::LParam Session::Receive(Viewer& viewer, const platform::Message& message) {
  if (message.Is(platform::WM_CLOSE)) Quit();
  if (message.Is(platform::WM_KEYDOWN)) {
    addressed_ = &viewer;
    Press(message.wparam);
  }
  return 0;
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
    std::int64_t count = 0;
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
