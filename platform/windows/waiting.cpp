#include "platform/windows/waiting.h"

#include <algorithm>

#include "platform/windows/thread_queue.h"

namespace platform {

bool Condition::Wait(std::unique_lock<std::mutex>& lock, const std::function<bool()>& is_met,
                     std::chrono::milliseconds limit) {
  const Deadline deadline = DeadlineIn(limit);
  while (!is_met()) {
    if (Deadline::clock::now() >= deadline) return false;
    ThreadQueue& queue = ThreadQueue::Current();
    std::unique_lock sleepers_lock(mutex_);
    sleepers_.push_back(&queue);
    sleepers_lock.unlock();
    lock.unlock();
    queue.Sleep(deadline);
    lock.lock();
    sleepers_lock.lock();
    sleepers_.erase(std::ranges::find(sleepers_, &queue));
  }
  return true;
}

void Condition::NotifyAll() {
  const std::lock_guard lock(mutex_);
  for (ThreadQueue* sleeper : sleepers_) sleeper->Wake();
}

void Event::Set() {
  const std::lock_guard lock(mutex_);  // held to the end: the waiter can't return, and destroy us, before
  is_set_ = true;
  condition_.NotifyAll();
}

bool Event::Wait(std::chrono::milliseconds limit) {
  std::unique_lock lock(mutex_);
  const auto is_set = [this] { return is_set_; };
  return condition_.Wait(lock, is_set, limit);
}

}  // namespace platform
