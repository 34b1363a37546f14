#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <mutex>
#include <vector>

#include "platform/bytes.h"
#include "platform/system/page_supply.h"
#include "storage/segment_range.h"

namespace ndl {

// The room for one frame. It goes back to its `FrameMemory` with its last holder.
using FrameSlot = std::shared_ptr<const platform::MutableBytes>;

// Room for the decoded frames of a set, side by side in large pages: with a mapping for each frame, page
// faults would take most of the time of a load. It must outlive its slots. Any thread may call.
class FrameMemory {
 public:
  FrameMemory(std::uint64_t frame_size, std::int32_t frame_count);

  // A slot of `frame_size` bytes, which may hold anything. Throws `std::bad_alloc`.
  FrameSlot Take();

 private:
  void Grow();

  const std::uint64_t frame_size_;
  const std::int64_t frame_count_;
  const std::uint32_t slots_per_block_;
  std::mutex mutex_;  // guards the rest
  std::vector<NUV_std::SegmentRangePtr> blocks_;
  std::deque<platform::MutableBytes> slots_;
  std::vector<const platform::MutableBytes*> free_;  // has room for all slots
  platform::PageSupply supply_;                      // ends before the blocks
};

}  // namespace ndl
