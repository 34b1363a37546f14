#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "platform/system/file_lock.h"
#include "storage/segment_set.h"

namespace NUV_std {

// Other processes read these numbers.
enum SegmentStatus : std::int32_t {
  SegmentStatusFailed = -1,  // the bytes couldn't be stored; the next user tries again
  SegmentStatusEmpty = 0,
  SegmentStatusReady = 1,
  SegmentStatusLoading = 2,
};

}  // namespace NUV_std

namespace NUV_std_impl {

// The statuses of a pool's segments, empty at first and shared as the segments are. Any thread may call.
// Nothing is answered for an index past the end, or by a failed set.
class TanAsynchStatusSet {
 public:
  // Takes the names of the pool, and derives its own from them.
  TanAsynchStatusSet(std::uint32_t count, std::string_view pool_name = {},
                     std::string_view backing_file = {});

  bool IsFailed() const { return statuses_.IsFailed(); }

  bool AreAll(NUV_std::SegmentStatus status) const;
  std::optional<NUV_std::SegmentStatus> GetStatus(std::uint32_t index) const;
  // Answers the previous status.
  std::optional<NUV_std::SegmentStatus> ExchangeStatus(std::uint32_t index, NUV_std::SegmentStatus status);

  // The right to load a segment, which one thread in all processes has at a time. It is a lock and not a
  // status, so that it ends with a holder who dies. The set must not be failed.
  platform::FileLock TryToClaim(std::uint32_t index);
  bool IsClaimed(std::uint32_t index) const;

 private:
  TanRegularMemorySegments statuses_;
};

}  // namespace NUV_std_impl
