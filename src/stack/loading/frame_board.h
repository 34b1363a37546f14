#pragma once

#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <mutex>
#include <optional>
#include <vector>

#include "stack/frame_handle.h"
#include "stack/images/image_set.h"
#include "stack/loading/load_queue.h"

namespace ndl {

struct DecodedFrame {
  FrameSlot pixels;
  NUV_image::ValueRange range;
};

// Where the readers of a stack meet its loader: they post what they need, it posts the frames. Only the board
// changes the state of an image. Any thread may call, also one that holds an image's lock unless it waits.
class FrameBoard {
 public:
  // For the owner. The images must all be queued, and stay until `Clear` has returned.
  void Open(TanDICOMInstanceStackImageSet& images);
  // Sends all who wait away. From now on there are no images to ask for.
  void Close();
  // After `Close` and the loader's end: waits for the last handle to go, and drops the frames.
  void Clear();

  // For readers. While the board is open, an index outside the images throws `std::out_of_range`.
  std::int32_t Count() const;
  FrameHandle Acquire(std::int32_t first, std::int32_t count);
  void WaitWhileQueued(std::int32_t index);
  bool Request(std::int32_t index);
  void SetPaused(bool paused);
  void WaitUntilIdle();

  // For the one loader.
  struct Job {
    std::int32_t index;
    std::uint64_t requests;  // of the image when the job was taken
  };
  // Waits for work. Nothing once the board is closed.
  std::optional<Job> Take();
  // Without a frame the image has failed. True when it is loaded now for the first time. A frame is dropped
  // when its image was requested again meanwhile: it may have been made with the old tables.
  bool Finish(const Job& job, std::optional<DecodedFrame> frame);
  // The images that are taken next, unless a reader asks for others. None during a pause.
  std::vector<std::int32_t> Upcoming(std::int32_t count) const;
  // False, at once, when the board is closed.
  bool Rest(std::chrono::milliseconds time);

 private:
  using Lock = std::unique_lock<std::mutex>;
  struct Entry {
    TanDICOMInstanceStackImage* image;
    FrameSlot pixels = {};
    std::uint64_t requests = 0;
  };

  Entry& At(std::int32_t index) { return entries_[ndl_impl::ItemPlace(index, entries_.size())]; }
  LoadQueue::Test Is(ImageState state) const;
  std::shared_ptr<void> Hold();
  bool Await(Lock& lock, std::int32_t index);
  void Announce();

  mutable std::mutex mutex_;  // guards all below
  std::condition_variable changed_;
  std::vector<Entry> entries_;
  LoadQueue queue_;
  std::int32_t holds_ = 0;  // handles, and readers who wait
  bool open_ = false;
  bool paused_ = false;
  bool idle_ = false;  // the loader has found nothing to do, and nothing was asked since
};

}  // namespace ndl
