#include "storage/status_set.h"

#include <string>

namespace NUV_std_impl {
namespace {

using NUV_std::SegmentRangePtr;
using NUV_std::SegmentStatus;

// Claims lock one byte each, beyond the statuses of the largest set.
constexpr std::uint64_t kFirstClaim = std::uint64_t{sizeof(SegmentStatus)} << 32;

// Spelled as the other users of a pool look for it.
std::string StatusName(std::string_view name) { return name.empty() ? "" : std::string(name) + ".staus"; }

SegmentStatus StatusAt(const SegmentRangePtr& range, std::uint32_t index) {
  return platform::Load<SegmentStatus>(range->At(index));
}

}  // namespace

TanAsynchStatusSet::TanAsynchStatusSet(std::uint32_t count, std::string_view pool_name,
                                       std::string_view backing_file)
    : statuses_(sizeof(SegmentStatus), count, StatusName(pool_name), StatusName(backing_file)) {}

bool TanAsynchStatusSet::AreAll(SegmentStatus status) const {
  const SegmentRangePtr all = statuses_.ReadWithoutLock(0, statuses_.GetCount());
  if (!all) return false;
  for (std::uint32_t index = 0; index < all->GetCount(); ++index) {
    if (StatusAt(all, index) != status) return false;
  }
  return true;
}

// Takes no lock: a process that is stopped inside one mustn't stop those who only look.
std::optional<SegmentStatus> TanAsynchStatusSet::GetStatus(std::uint32_t index) const {
  const SegmentRangePtr range = statuses_.ReadWithoutLock(index, 1);
  return range ? std::optional(StatusAt(range, 0)) : std::nullopt;
}

std::optional<SegmentStatus> TanAsynchStatusSet::ExchangeStatus(std::uint32_t index, SegmentStatus status) {
  const SegmentRangePtr range = TanMemorySegmentRange::Create(&status, sizeof status);
  if (!range || !statuses_.Exchange(index, *range)) return std::nullopt;
  return StatusAt(range, 0);
}

platform::FileLock TanAsynchStatusSet::TryToClaim(std::uint32_t index) {
  return platform::FileLock::Try(statuses_.file(), kFirstClaim + index, 1);
}

bool TanAsynchStatusSet::IsClaimed(std::uint32_t index) const {
  return platform::FileLock::IsTaken(statuses_.file(), kFirstClaim + index, 1);
}

}  // namespace NUV_std_impl
