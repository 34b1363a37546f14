#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <optional>
#include <string_view>
#include <vector>

#include "storage/counted_reference.h"
#include "storage/segment_range.h"
#include "storage/segment_set.h"
#include "storage/status_set.h"

namespace NUV_std {

class TanAsynchronousAccessMemoryPool;
using ImagePoolPtr = NUV_std_impl::TanReferenceSharePtr<TanAsynchronousAccessMemoryPool>;

// The pixel bytes of an image set, one segment for each image, loaded on first use. All pools of one name, in
// whatever process, share the segments, and each is loaded once among them. Any thread may call.
class TanAsynchronousAccessMemoryPool final : public NUV_std_impl::TanIntefaceRreference {
 public:
  // Leaves the bytes of a segment in `range` and answers true. It runs on the thread that called `Acquire`,
  // and keeps nobody waiting. To throw is to answer false.
  using LoadOperation = std::function<bool(std::uint32_t index, SegmentRangePtr& range)>;

  // A backing file takes the place of the name; without either the pool is private.
  // Null when memory is short; otherwise ask `IsFailed`.
  static ImagePoolPtr Create(LoadOperation load, std::uint64_t segment_size, std::uint32_t count,
                             std::string_view name = {}, std::string_view backing_file = {});

  bool IsFailed() const { return segments_.IsFailed() || statuses_.IsFailed(); }
  std::uint32_t GetCount() const { return IsFailed() ? 0 : segments_.GetCount(); }

  // Never waits for a load of somebody else.
  //   Ready:    `range` is a copy of the segment, or what the load operation has just made.
  //   Loading:  somebody else is at it; ask again later.
  //   Failed:   the next call tries again. `range` is null, unless the bytes were loaded and couldn't be
  //   stored.
  // Without `range` it only tells the status, which may also be Empty.
  SegmentStatus Acquire(std::uint32_t index, SegmentRangePtr* range = nullptr);

 private:
  TanAsynchronousAccessMemoryPool(LoadOperation load, std::uint64_t segment_size, std::uint32_t count,
                                  std::string_view name, std::string_view backing_file);

  std::optional<SegmentStatus> Status(std::uint32_t index);
  SegmentStatus Look(std::uint32_t index);
  SegmentStatus Read(std::uint32_t index, SegmentRangePtr& range) const;
  SegmentStatus LoadAndStore(std::uint32_t index, SegmentRangePtr& range);
  SegmentRangePtr Load(std::uint32_t index) const;

  const LoadOperation load_;
  // In this order: whoever holds the statuses holds the segments, so "ready" never outlives its bytes.
  NUV_std_impl::TanRegularMemorySegments segments_;
  NUV_std_impl::TanAsynchStatusSet statuses_;
  // A ready segment stays so and never changes: reading it again needs no lock at all.
  std::vector<std::atomic<bool>> known_ready_;
};

}  // namespace NUV_std
