#pragma once

#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <deque>
#include <mutex>
#include <string>
#include <thread>

namespace random_host {

// In bytes, without what a sanitizer keeps for itself.
std::int64_t HeapInUse();

// Prints the last steps and aborts the program when one of them doesn't end, or memory grows beyond reason.
class Watchdog {
 public:
  void Begin(std::string step);

 private:
  using Clock = std::chrono::steady_clock;

  void Watch(std::stop_token stop);
  [[noreturn]] void Bark(const char* why) const;

  std::mutex mutex_;  // for the next two
  std::deque<std::string> steps_;
  Clock::time_point begun_ = Clock::now();
  std::jthread thread_{[this](std::stop_token stop) { Watch(stop); }};
};

}  // namespace random_host
