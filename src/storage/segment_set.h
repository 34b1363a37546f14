#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "platform/system/file_lock.h"
#include "platform/system/shared_file.h"
#include "storage/segment_range.h"

namespace NUV_std_impl {

// Segments of one size, zeros at first, shared in any process by all sets on the same backing file, or
// without one and of the same name.
// Bytes go in and out as copies. Any thread may call: an operation locks the segments that it touches, and a
// process that dies releases its locks.
class TanRegularMemorySegments {
 public:
  // With neither a name nor a backing file the set is private. An empty set is failed.
  TanRegularMemorySegments(std::uint64_t segment_size, std::uint32_t count, std::string_view name = {},
                           std::string_view backing_file = {});

  bool IsFailed() const { return !shared_; }
  const std::string& GetLastErrorText() const { return error_text_; }  // why it is

  // 0 for a failed set.
  std::uint32_t GetCount() const { return count_; }
  std::uint64_t GetSegmentSize() const { return segment_size_; }
  std::uint64_t GetSize() const { return segment_size_ * count_; }

  // A range with one element for each segment. Null when they can't be read.
  NUV_std::SegmentRangePtr ReadRange(std::uint32_t first, std::uint32_t count) const;
  NUV_std::SegmentRangePtr Read(std::uint32_t index) const { return ReadRange(index, 1); }
  NUV_std::SegmentRangePtr ReadFirst() const { return Read(0); }
  NUV_std::SegmentRangePtr ReadLast() const { return Read(count_ - 1); }
  // For segments that nobody writes meanwhile.
  NUV_std::SegmentRangePtr ReadWithoutLock(std::uint32_t first, std::uint32_t count) const;

  // Copies the range's bytes, in one piece, to the start of segment `first`. Refuses elements that are larger
  // than a segment, and more of them than there are segments left.
  bool Write(std::uint32_t first, const NUV_std::iREGULAR_MEMORY_SEGMENT_RANGE& range);
  // Swaps the bytes of the range and of the segments in one step. The elements must have the segments' size.
  bool Exchange(std::uint32_t first, NUV_std::iREGULAR_MEMORY_SEGMENT_RANGE& range);

  // For locks of the caller's own, far beyond the segments. The set must not be failed.
  const platform::File& file() const { return shared_->file(); }

 private:
  bool Has(std::uint32_t first, std::uint32_t count) const;
  platform::FileLock Lock(std::uint32_t first, std::uint32_t count, platform::FileLock::Kind kind) const;

  std::unique_ptr<platform::SharedFile> shared_;
  std::string error_text_;
  std::uint64_t segment_size_ = 0;
  std::uint32_t count_ = 0;
  std::uint32_t usable_count_ = 0;  // less than `count_` when an earlier set made the file smaller
};

}  // namespace NUV_std_impl
