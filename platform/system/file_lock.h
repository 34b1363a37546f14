#pragma once

#include <cstdint>

#include "platform/system/file.h"

namespace platform {

// A lock on a stretch of a file, held while this object lives. It keeps out other locks, whether they belong
// to threads of this process or of another, and the system releases it when its holder dies. It doesn't keep
// anybody from reading or writing, and the stretch may lie beyond the end of the file.
class FileLock {
 public:
  enum class Kind { kShared, kExclusive };

  // `size` is not 0. When the lock isn't held afterwards `errno` tells why: EAGAIN if somebody else has it.
  static FileLock Wait(const File& file, std::uint64_t offset, std::uint64_t size,
                       Kind kind = Kind::kExclusive);
  static FileLock Try(const File& file, std::uint64_t offset, std::uint64_t size,
                      Kind kind = Kind::kExclusive);

  // Whether anybody holds a lock on a byte of the stretch.
  static bool IsTaken(const File& file, std::uint64_t offset, std::uint64_t size);

  FileLock(FileLock&&) = default;
  ~FileLock();

  bool IsHeld() const { return holder_.IsOpen(); }

 private:
  FileLock(int command, const File& file, std::uint64_t offset, std::uint64_t size, Kind kind);

  File holder_;
};

}  // namespace platform
