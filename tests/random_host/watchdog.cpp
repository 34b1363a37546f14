#include "tests/random_host/watchdog.h"

#include <sys/resource.h>

#include <cstdlib>
#include <iostream>

namespace random_host {
namespace {

using namespace std::chrono_literals;

constexpr std::size_t kStepsKept = 60;
// Both are generous, for a busy machine and for what the sanitizers keep.
constexpr auto kPatience = 90s;
constexpr std::int64_t kMostKilobytes = 1'500'000;

std::int64_t PeakKilobytes() {
  rusage usage{};
  getrusage(RUSAGE_SELF, &usage);
  return usage.ru_maxrss;
}

}  // namespace

void Watchdog::Begin(std::string step) {
  const std::lock_guard lock(mutex_);
  if (steps_.size() == kStepsKept) steps_.pop_front();
  steps_.push_back(std::move(step));
  begun_ = Clock::now();
}

void Watchdog::Watch(std::stop_token stop) {
  std::condition_variable_any sleeper;
  for (std::unique_lock lock(mutex_); !stop.stop_requested();) {
    sleeper.wait_for(lock, stop, 100ms, [] { return false; });
    if (Clock::now() - begun_ > kPatience) Bark("The last of these steps doesn't end:");
    if (PeakKilobytes() > kMostKilobytes) Bark("Too much memory is in use after these steps:");
  }
}

void Watchdog::Bark(const char* why) const {
  std::cerr << why << '\n';
  for (const std::string& step : steps_) std::cerr << "  " << step << '\n';
  std::abort();
}

}  // namespace random_host
