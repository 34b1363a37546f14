#include "stack/loading/frame_memory.h"

#include <algorithm>
#include <new>

namespace ndl {
namespace {

using platform::MutableBytes;

constexpr std::uint64_t kBlockSize = 64 << 20;
constexpr std::uint64_t kSlotAlignment = 64;  // a cache line

}  // namespace

// An image that is decoded anew has two frames for a while.
FrameMemory::FrameMemory(std::uint64_t frame_size, std::int32_t frame_count)
    : frame_size_(frame_size),
      frame_count_(frame_count),
      slots_per_block_(std::clamp<std::uint64_t>(kBlockSize / frame_size, 1, frame_count + 1)) {}

FrameSlot FrameMemory::Take() {
  std::unique_lock lock(mutex_);
  if (free_.empty()) Grow();
  const MutableBytes* slot = free_.back();
  free_.pop_back();
  lock.unlock();
  return {slot, [this](const MutableBytes* unused) {
            const std::lock_guard guard(mutex_);
            free_.push_back(unused);
          }};
}

void FrameMemory::Grow() {
  const auto block = NUV_std_impl::TanMemorySegmentRangeAdditional::Create(nullptr, 0);
  const std::uint64_t stride = (frame_size_ + kSlotAlignment - 1) / kSlotAlignment * kSlotAlignment;
  if (!block || !block->Reset(stride, slots_per_block_)) throw std::bad_alloc();
  blocks_.push_back(block);
  // Slots beyond the set's frames may never be used, and cost no memory until they are.
  const auto sure_slots = std::clamp<std::int64_t>(frame_count_ - std::ssize(slots_), 0, slots_per_block_);
  // Not for the first block: the viewer is opening meanwhile, and its first picture would take twice as long.
  if (blocks_.size() > 1) supply_.Start(block->bytes().first(sure_slots * stride));
  free_.reserve(slots_.size() + slots_per_block_);
  // Backwards, so that they are handed out in the order of their addresses.
  for (std::uint32_t k = slots_per_block_; k-- > 0;)
    free_.push_back(&slots_.emplace_back(block->At(k), frame_size_));
}

}  // namespace ndl
