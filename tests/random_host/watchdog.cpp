/*
 * A second thread checks about ten times a second when the last step began and how much heap is in
 * use; beyond either limit it prints the steps and aborts.
 */
#include "tests/random_host/watchdog.h"

#include <malloc.h>

#include <cstdlib>
#include <iostream>

// Weak, so that without a sanitizer the program still links and the address is null.
extern "C" [[gnu::weak]] std::size_t __sanitizer_get_current_allocated_bytes();

namespace random_host {
namespace {

using namespace std::chrono_literals;

constexpr std::size_t kStepsKept = 60;
constexpr auto kPatience = 90s;  // generous, for a busy machine
constexpr std::int64_t kMostBytes = 500'000'000;

}  // namespace

std::int64_t HeapInUse() {
  if (__sanitizer_get_current_allocated_bytes) return __sanitizer_get_current_allocated_bytes();
  const auto heap = mallinfo2();
  // The first term leaves out blocks that malloc maps singly; the second adds them.
  return heap.uordblks + heap.hblkhd;
}

void Watchdog::Begin(std::string step) {
  const std::lock_guard lock(mutex_);
  if (steps_.size() == kStepsKept) steps_.pop_front();
  steps_.push_back(std::move(step));
  begun_ = Clock::now();
}

void Watchdog::Watch(std::stop_token stop) {
  std::condition_variable_any sleeper;
  for (std::unique_lock lock(mutex_); !stop.stop_requested();) {
    // Releases the lock while it sleeps, so that Begin can get in; a stop request wakes it early.
    sleeper.wait_for(lock, stop, 100ms, [] { return false; });
    if (Clock::now() - begun_ > kPatience) Bark("The last of these steps doesn't end:");
    if (HeapInUse() > kMostBytes) Bark("Too much memory is in use after these steps:");
  }
}

void Watchdog::Bark(const char* why) const {
  std::cerr << why << '\n';
  for (const std::string& step : steps_) std::cerr << "  " << step << '\n';
  std::abort();
}

}  // namespace random_host
