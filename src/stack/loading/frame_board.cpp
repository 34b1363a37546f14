/*
 * Brings readers and the loader together under one mutex and one condition variable. A reader
 * queues what it lacks and waits; the loader takes a job, decodes it without the lock, and posts
 * the result, which wakes the reader. Holds, kept by handles and waiting readers, keep the entries
 * in place until the owner has closed the board and clears it.
 */
#include "stack/loading/frame_board.h"

namespace ndl {

using enum ImageState;
using Element = ndl_impl::TanDICOMInstanceStackReturnElement;

void FrameBoard::Open(TanDICOMInstanceStackImageSet& images) {
  const Lock lock(mutex_);
  for (std::int32_t index = 0; index < images.Count(); ++index) entries_.push_back({&images.At(index)});
  queue_ = LoadQueue(images.Count());
  open_ = true;
  Announce();
}

void FrameBoard::Close() {
  const Lock lock(mutex_);
  open_ = false;
  changed_.notify_all();
}

void FrameBoard::Clear() {
  Lock lock(mutex_);
  changed_.wait(lock, [&] { return holds_ == 0; });
  entries_.clear();
}

std::int32_t FrameBoard::Count() const {
  const Lock lock(mutex_);
  return open_ ? std::ssize(entries_) : 0;
}

FrameHandle FrameBoard::Acquire(std::int32_t first, std::int32_t count) try {
  // Declared before `lock`, so that on an early return or a throw the mutex is free when the hold
  // ends, which locks it again.
  std::shared_ptr<void> hold = Hold();
  if (!hold || count <= 0) return nullptr;
  std::vector<Element::Frame> frames;
  Lock lock(mutex_);
  for (std::int32_t index = first; std::ssize(frames) < count; ++index) {
    Entry& entry = At(index);
    if (entry.image->state_ == kNotLoaded) entry.image->state_ = kQueued;
    if (!Await(lock, index)) return nullptr;
    frames.push_back({entry.image, entry.pixels, entry.requests});
  }
  lock.unlock();
  return std::make_shared<Element>(std::move(frames), std::move(hold));
} catch (const std::bad_alloc&) {
  return nullptr;
}

void FrameBoard::WaitWhileQueued(std::int32_t index) {
  if (const std::shared_ptr<void> hold = Hold()) {
    Lock lock(mutex_);
    Await(lock, index);
  }
}

bool FrameBoard::Request(std::int32_t index) {
  const Lock lock(mutex_);
  if (!open_) return false;
  Entry& entry = At(index);
  queue_.Request(index);
  // A job taken at count 0 no longer matches count 1, so `Finish` drops its frame.
  ++entry.requests;
  entry.image->state_ = kQueued;
  Announce();
  return true;
}

void FrameBoard::SetPaused(bool paused) {
  const Lock lock(mutex_);
  paused_ = paused;
  Announce();
}

void FrameBoard::WaitUntilIdle() {
  Lock lock(mutex_);
  changed_.wait(lock, [&] { return idle_ || !open_; });
}

std::optional<FrameBoard::Job> FrameBoard::Take() {
  // The wait is the step of the loop: the queue is searched first, and again after each
  // announcement. `open_` is tested after every wait, so closing ends the loop.
  for (Lock lock(mutex_); open_; changed_.wait(lock, [&] { return !idle_ || !open_; })) {
    if (const auto index = queue_.Pop(paused_, Is(kQueued), Is(kNotLoaded))) {
      return Job{*index, At(*index).requests};
    }
    idle_ = true;
    changed_.notify_all();
  }
  return std::nullopt;
}

bool FrameBoard::Finish(const Job& job, std::optional<DecodedFrame> frame) {
  const Lock lock(mutex_);
  Entry& entry = At(job.index);
  // The image stays queued, so a later `Take` finds it and its readers go on waiting.
  if (entry.requests != job.requests) return false;
  // Readers who wait have a hold. They can't run before the lock is released, so they see the
  // state that is set below.
  if (holds_ > 0) changed_.notify_all();
  if (!frame) {
    entry.image->state_ = kNotLoaded;
    queue_.Retry(job.index);
    return false;
  }
  const bool is_first = !entry.pixels;
  entry.pixels = std::move(frame->pixels);
  entry.image->range_ = frame->range;
  entry.image->state_ = kLoaded;
  return is_first;
}

std::vector<std::int32_t> FrameBoard::Upcoming(std::int32_t count) const {
  const Lock lock(mutex_);
  return open_ ? queue_.Peek(paused_, count, Is(kQueued)) : std::vector<std::int32_t>();
}

bool FrameBoard::Rest(std::chrono::milliseconds time) {
  Lock lock(mutex_);
  return !changed_.wait_for(lock, time, [&] { return !open_; });
}

LoadQueue::Test FrameBoard::Is(ImageState state) const {
  return [this, state](std::int32_t index) { return entries_[index].image->state_ == state; };
}

// Null when the board is closed. To be taken and dropped without the lock.
std::shared_ptr<void> FrameBoard::Hold() {
  if (const Lock lock(mutex_); open_) {
    ++holds_;
  } else {
    return nullptr;
  }
  // The pointer owns nothing; its deleter counts the hold down, and the last one wakes `Clear`. If
  // the control block can't be allocated, the deleter runs at once and the count stays right.
  return {this, [this](void*) {
            const Lock lock(mutex_);
            if (--holds_ == 0 && !open_) changed_.notify_all();
          }};
}

// True when the image is loaded. The caller has a hold.
bool FrameBoard::Await(Lock& lock, std::int32_t index) {
  const TanDICOMInstanceStackImage& image = *At(index).image;
  if (image.state_ == kQueued) {
    queue_.Await(index);
    Announce();
    // The reference outlasts the wait because the caller's hold keeps the entries. After a close
    // the image may still be queued, which answers false.
    changed_.wait(lock, [&] { return image.state_ != kQueued || !open_; });
    queue_.EndAwait(index);
  }
  return image.state_ == kLoaded;
}

// Has the loader look at the queue again.
void FrameBoard::Announce() {
  idle_ = false;
  changed_.notify_all();
}

}  // namespace ndl
