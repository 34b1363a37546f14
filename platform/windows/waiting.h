// Waiting for another thread, which may itself be waiting in a send to one of the waiter's windows.
//
// These waits sleep, and serve sent messages; posted ones stay queued. So a window procedure may run inside
// them: hold no lock that one could need.
#pragma once

#include <chrono>
#include <functional>
#include <memory>
#include <mutex>
#include <vector>

namespace platform {

class ThreadQueue;

inline constexpr std::chrono::milliseconds kForever = std::chrono::milliseconds::max();

// Used like `std::condition_variable`.
class Condition {
 public:
  // Has room for one sleeper: who is to wake it may already know its address, so it mustn't fail to sleep.
  Condition() { sleepers_.reserve(1); }

  // `is_met` is asked with `lock` held; meanwhile it is released. False when the time ran out first.
  bool Wait(std::unique_lock<std::mutex>& lock, const std::function<bool()>& is_met,
            std::chrono::milliseconds limit = kForever);
  void NotifyAll();

 private:
  std::mutex mutex_;
  std::vector<ThreadQueue*> sleepers_;
};

// Something that happens once. Its only waiter may destroy it as soon as the wait has answered true.
class Event {
 public:
  struct Setter {
    void operator()(Event* event) const { event->Set(); }
  };
  // Sets its event when it is reset or destroyed. A question that carries one frees its asker whether it is
  // answered, refused, or left in the queue of a thread that ends.
  using Promise = std::unique_ptr<Event, Setter>;

  Promise MakePromise() { return Promise(this); }
  void Set();

  // False when the time ran out first.
  bool Wait(std::chrono::milliseconds limit = kForever);

 private:
  std::mutex mutex_;
  Condition condition_;
  bool is_set_ = false;
};

}  // namespace platform
