#include "storage/image_pool.h"

#include <algorithm>
#include <cerrno>
#include <functional>
#include <new>
#include <utility>

#include "platform/system/swallowed.h"

namespace NUV_std {

ImagePoolPtr TanAsynchronousAccessMemoryPool::Create(LoadOperation load, std::uint64_t segment_size,
                                                     std::uint32_t count, std::string_view name,
                                                     std::string_view backing_file) {
  try {
    return ImagePoolPtr(
        new TanAsynchronousAccessMemoryPool(std::move(load), segment_size, count, name, backing_file));
  } catch (const std::bad_alloc&) {
    return {};
  }
}

TanAsynchronousAccessMemoryPool::TanAsynchronousAccessMemoryPool(LoadOperation load,
                                                                 std::uint64_t segment_size,
                                                                 std::uint32_t count, std::string_view name,
                                                                 std::string_view backing_file)
    : load_(std::move(load)),
      segments_(segment_size, count, name, backing_file),
      statuses_(segments_.GetCount(), name, backing_file),
      known_ready_(GetCount()) {}

SegmentStatus TanAsynchronousAccessMemoryPool::Acquire(std::uint32_t index, SegmentRangePtr* range) {
  if (range) *range = {};
  if (index >= GetCount()) return SegmentStatusFailed;
  if (!range) return Look(index);
  const auto status = Status(index);
  if (!status) return SegmentStatusFailed;
  if (status == SegmentStatusReady) return Read(index, *range);

  const platform::FileLock claim = statuses_.TryToClaim(index);
  if (!claim.IsHeld()) return errno == EAGAIN ? SegmentStatusLoading : SegmentStatusFailed;
  // Somebody may have finished since we looked. If the status says "loading" now, its loader has died.
  const auto claimed_status = Status(index);
  if (!claimed_status) return SegmentStatusFailed;
  return claimed_status == SegmentStatusReady ? Read(index, *range) : LoadAndStore(index, *range);
}

std::optional<SegmentStatus> TanAsynchronousAccessMemoryPool::Status(std::uint32_t index) {
  if (known_ready_[index]) return SegmentStatusReady;
  const auto status = statuses_.GetStatus(index);
  if (status == SegmentStatusReady) known_ready_[index] = true;
  return status;
}

SegmentStatus TanAsynchronousAccessMemoryPool::Look(std::uint32_t index) {
  auto status = Status(index);
  if (status == SegmentStatusLoading && !statuses_.IsClaimed(index)) {
    // The loader has just finished, or has died.
    status = Status(index);
    if (status == SegmentStatusLoading) return SegmentStatusEmpty;
  }
  return status.value_or(SegmentStatusFailed);
}

// "Ready" can outlive its bytes when the file of the segments is cut, or is removed by a cleaner of the
// folder and made anew by a later user. So zeros are never believed: a blank frame is loaded every time.
SegmentStatus TanAsynchronousAccessMemoryPool::Read(std::uint32_t index, SegmentRangePtr& range) const {
  range = segments_.ReadWithoutLock(index, 1);
  if (!range || std::ranges::all_of(range->bytes(), std::logical_not{})) range = Load(index);
  return range ? SegmentStatusReady : SegmentStatusFailed;
}

// The caller holds the claim.
SegmentStatus TanAsynchronousAccessMemoryPool::LoadAndStore(std::uint32_t index, SegmentRangePtr& range) {
  // On a full disk not even a status can be written. The caller gets its bytes all the same.
  const bool announced = statuses_.ExchangeStatus(index, SegmentStatusLoading).has_value();
  range = Load(index);
  if (!announced) return SegmentStatusFailed;
  if (range) {
    const SegmentStatus status = segments_.Write(index, *range) ? SegmentStatusReady : SegmentStatusFailed;
    if (statuses_.ExchangeStatus(index, status)) {
      known_ready_[index] = status == SegmentStatusReady;
      return status;
    }
  }
  statuses_.ExchangeStatus(index, SegmentStatusEmpty);
  return SegmentStatusFailed;
}

SegmentRangePtr TanAsynchronousAccessMemoryPool::Load(std::uint32_t index) const {
  try {
    SegmentRangePtr range;
    return load_(index, range) ? range : SegmentRangePtr();
  } catch (...) {
    platform::ReportSwallowed();
    return {};
  }
}

}  // namespace NUV_std
