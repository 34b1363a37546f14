#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>

#include "platform/bytes.h"

namespace platform {

enum class Access { kRead, kWrite, kReadWrite };

// The path as the system wants it: "\" separates like "/". Every service here does this to the paths it gets.
std::string NativePath(std::string_view path);

// An open regular file. It has no position, so several threads may use it at once.
// Whatever fails leaves the reason in `errno`.
class File {
 public:
  // Never waits. A folder fails with EISDIR, a pipe or a device with ENOTSUP.
  static File Open(std::string_view path, Access access = Access::kRead);
  // The same, but the file is made, or emptied when it exists.
  static File Create(std::string_view path, Access access = Access::kReadWrite);

  File() = default;
  // Takes over a descriptor; -1 gives a file that isn't open.
  explicit File(int descriptor) : descriptor_(descriptor) {}
  File(File&& other) noexcept : descriptor_(std::exchange(other.descriptor_, -1)) {}
  File& operator=(File other) noexcept {
    std::swap(descriptor_, other.descriptor_);
    return *this;
  }
  ~File();

  bool IsOpen() const { return descriptor_ >= 0; }
  int descriptor() const { return descriptor_; }

  // Leads to this very file for as long as it is open, whatever its name has become.
  std::string LastingPath() const { return "/proc/self/fd/" + std::to_string(descriptor_); }

  // -1 on failure.
  std::int64_t Size() const;

  // The number of bytes read, less than asked for only at the end of the file. -1 on failure.
  std::int64_t ReadAt(std::uint64_t offset, MutableBytes bytes) const;
  // True when all were written.
  bool WriteAt(std::uint64_t offset, Bytes bytes) const;

  // Waits until what was written is on the disk.
  bool Flush() const;
  // Cuts the file off, or adds zeros.
  bool Resize(std::uint64_t size) const;

 private:
  int descriptor_ = -1;
};

}  // namespace platform
