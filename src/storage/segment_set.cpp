// The bytes are read and written through the file and not through a window: that costs no page faults, and a
// full disk is an error and not a signal.
#include "storage/segment_set.h"

#include <algorithm>
#include <cerrno>
#include <utility>

#include "platform/com/error_text.h"
#include "storage/file_mapping_view.h"

namespace NUV_std_impl {

using NUV_std::iREGULAR_MEMORY_SEGMENT_RANGE;
using NUV_std::SegmentRangePtr;
using platform::FileLock;
using platform::SharedFile;

TanRegularMemorySegments::TanRegularMemorySegments(std::uint64_t segment_size, std::uint32_t count,
                                                   std::string_view name, std::string_view backing_file) {
  // The limit also keeps every later product of an index and the segment size in range. On a
  // failed return the counts stay 0, so `Has` refuses every access before the missing file is
  // touched.
  if (segment_size == 0 || count == 0 || segment_size > PTRDIFF_MAX / count) {
    error_text_ = platform::SystemErrorText(EINVAL);
    return;
  }
  const std::uint64_t size = NUV_std::MappingFileSize(segment_size * count);
  shared_ = backing_file.empty() ? SharedFile::Named(name, size) : SharedFile::At(backing_file, size);
  if (!shared_) {
    error_text_ = platform::SystemErrorText(errno);
    return;
  }
  segment_size_ = segment_size;
  count_ = count;
  // An existing file may be shorter than asked for. With segments of 4 bytes, a file of 10 holds 2
  // usable ones, and a longer file never gives more than `count`.
  usable_count_ = std::clamp<std::int64_t>(file().Size() / std::int64_t(segment_size), 0, count);
}

// The lock stays in a local until the copy is complete, so no writer that locks the same segments
// can change them halfway.
SegmentRangePtr TanRegularMemorySegments::ReadRange(std::uint32_t first, std::uint32_t count) const {
  if (!Has(first, count)) return {};
  const FileLock lock = Lock(first, count, FileLock::Kind::kShared);
  return lock.IsHeld() ? ReadWithoutLock(first, count) : SegmentRangePtr();
}

SegmentRangePtr TanRegularMemorySegments::ReadWithoutLock(std::uint32_t first, std::uint32_t count) const {
  SegmentRangePtr range = TanMemorySegmentRange::Create();
  if (!Has(first, count) || !range || !range->Reset(segment_size_, count)) return {};
  // A short read counts as a failure, as when the file was cut after this set was opened.
  if (file().ReadAt(first * segment_size_, range->bytes()) != std::ssize(range->bytes())) return {};
  return range;
}

// Elements smaller than a segment are not spread out: three of 2 bytes fill 6 bytes in a row,
// although three whole segments are locked. Bytes behind them keep their old values. An empty
// range is refused.
bool TanRegularMemorySegments::Write(std::uint32_t first, const iREGULAR_MEMORY_SEGMENT_RANGE& range) {
  if (!Has(first, range.GetCount()) || range.GetElementSize() > segment_size_) return false;
  // A file that was cut would grow again, with zeros in place of what it has lost.
  if (std::cmp_less(file().Size(), (first + range.GetCount()) * segment_size_)) return false;
  const FileLock lock = Lock(first, range.GetCount(), FileLock::Kind::kExclusive);
  return lock.IsHeld() && file().WriteAt(first * segment_size_, range.bytes());
}

// The exclusive lock spans both the read and the write, so no other exchange can come between
// them. The old bytes are read without a further lock since this one already covers them.
bool TanRegularMemorySegments::Exchange(std::uint32_t first, iREGULAR_MEMORY_SEGMENT_RANGE& range) {
  if (!Has(first, range.GetCount()) || range.GetElementSize() != segment_size_) return false;
  const FileLock lock = Lock(first, range.GetCount(), FileLock::Kind::kExclusive);
  if (!lock.IsHeld()) return false;
  const SegmentRangePtr old = ReadWithoutLock(first, range.GetCount());
  if (!old || !file().WriteAt(first * segment_size_, range.bytes())) return false;
  // The caller's range changes only after the write has succeeded, so until then it still holds
  // the new bytes.
  std::ranges::copy(old->bytes(), range.At(0));
  return true;
}

// Compares with the usable count, not the nominal one, so segments that the file is too short for
// are refused.
bool TanRegularMemorySegments::Has(std::uint32_t first, std::uint32_t count) const {
  return count != 0 && platform::Fits(first, count, usable_count_);
}

// Turns segments into bytes of the file: with a size of 4, segment 1 is offset 4 and length 4. It
// may wait for another holder, and callers must check that the lock is held.
FileLock TanRegularMemorySegments::Lock(std::uint32_t first, std::uint32_t count, FileLock::Kind kind) const {
  return FileLock::Wait(file(), first * segment_size_, count * segment_size_, kind);
}

}  // namespace NUV_std_impl
