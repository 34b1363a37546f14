// The services of an open file. They belong to a file object, and report into its error text.
#pragma once

#include <cstdint>
#include <map>
#include <utility>

#include "platform/system/file.h"
#include "platform/system/file_lock.h"
#include "platform/system/file_window.h"
#include "storage/file_error.h"

namespace NUV_std {

// Reads and writes at a position that moves along. Counts and positions are -1 on failure.
class TanFileIOService {
 public:
  enum class Origin : std::uint8_t { kBegin = 0, kCurrent = 1, kEnd = 2 };

  TanFileIOService(const platform::File& file, FileError& error) : file_(file), error_(error) {}

  // Less than `count` only at the end of the file, which the error text then says.
  std::int64_t Read(void* buffer, std::uint64_t count);
  // The bytes are on the disk when it returns.
  std::int64_t Write(const void* buffer, std::uint64_t count);
  // Makes the file end at the position.
  bool SetEnd();

  // The position may lie beyond the end of the file, but not before its start.
  std::int64_t Seek(std::int64_t offset, Origin origin = Origin::kBegin);
  std::int64_t GetPosition() { return Seek(0, Origin::kCurrent); }
  std::int64_t GetRemaining();

  // Keeps other lockers out of a stretch, without waiting. `Unlock` takes the same numbers.
  bool Lock(std::uint64_t offset, std::uint64_t length);
  bool Unlock(std::uint64_t offset, std::uint64_t length);

 private:
  const platform::File& file_;
  FileError& error_;
  std::int64_t position_ = 0;
  std::map<std::pair<std::uint64_t, std::uint64_t>, platform::FileLock> locks_;  // by offset and length
};

// Maps stretches of the file. The end of the first view is the end of the mapping until that is closed.
class TanFileMappingService {
 public:
  TanFileMappingService(const platform::File& file, FileError& error) : file_(file), error_(error) {}

  // Good until it is unmapped or the service is gone. Length 0: up to the end. Null on failure.
  const void* MapViewRead(std::uint64_t offset, std::uint64_t length);
  // As the first view it lengthens a file that is too short.
  void* MapViewReadWrite(std::uint64_t offset, std::uint64_t length);

  // `view` may be null.
  TanFileMappingService& UnmapView(const void* view, bool close_mapping);
  TanFileMappingService& FlushAndUnmapView(const void* view, bool close_mapping);

 private:
  void* Map(std::uint64_t offset, std::uint64_t length, platform::Access access);

  const platform::File& file_;
  FileError& error_;
  std::uint64_t mapping_size_ = 0;  // 0 while there is no mapping
  std::map<const void*, platform::FileWindow> views_;
};

}  // namespace NUV_std
