/*
 * Picks the next image to decode from four sources in turn. Their entries may be stale or
 * repeated, as the caller's tests decide in `Pop` whether an image still needs work.
 */
#include "stack/loading/load_queue.h"

#include <algorithm>

namespace ndl {

void LoadQueue::Await(std::int32_t index) {
  awaited_.push_back(index);
  retries_left_[index] = kRetries;
}

void LoadQueue::EndAwait(std::int32_t index) { awaited_.erase(std::ranges::find(awaited_, index)); }

void LoadQueue::Request(std::int32_t index) {
  requested_.push_back(index);
  retries_left_[index] = kRetries;
}

std::optional<std::int32_t> LoadQueue::Pop(bool paused, const Test& is_queued, const Test& has_failed) {
  // Found but not removed: it stays until `EndAwait`, so `is_queued` must deny it once it is
  // handed out, or it would come again.
  const auto awaited = std::find_if(awaited_.rbegin(), awaited_.rend(), is_queued);
  if (awaited != awaited_.rend()) return *awaited;
  while (!requested_.empty()) {
    const std::int32_t index = requested_.back();
    requested_.pop_back();
    if (is_queued(index)) return index;
  }
  if (paused) return std::nullopt;
  // `next_` never goes back: an image passed over here returns only by a wait, a request or a
  // retry.
  while (next_ < std::ssize(retries_left_)) {
    if (const std::int32_t index = next_++; is_queued(index)) return index;
  }
  while (!failed_.empty()) {
    const std::int32_t index = failed_.front();
    failed_.pop_front();
    // From 7 left, seven retries pass; the eighth finds 0 and is dropped.
    if (has_failed(index) && retries_left_[index]-- > 0) return index;
  }
  return std::nullopt;
}

std::vector<std::int32_t> LoadQueue::Peek(bool paused, std::int32_t count, const Test& is_queued) const {
  std::vector<std::int32_t> next;
  const std::int32_t end = paused ? next_ : std::ssize(retries_left_);
  for (std::int32_t index = next_; index < end && std::ssize(next) < count; ++index) {
    if (is_queued(index)) next.push_back(index);
  }
  return next;
}

}  // namespace ndl
