#include "platform/system/file.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>

namespace platform {
namespace {

File OpenRegular(std::string_view path, Access access, int flags) {
  flags |= access == Access::kRead ? O_RDONLY : access == Access::kWrite ? O_WRONLY : O_RDWR;
  // Opening a pipe would wait for its other end; to a regular file O_NONBLOCK means nothing.
  File file(open(NativePath(path).c_str(), flags | O_NONBLOCK | O_NOCTTY | O_CLOEXEC, 0666));
  struct stat status;
  if (!file.IsOpen() || fstat(file.descriptor(), &status) != 0) return {};
  if (S_ISREG(status.st_mode)) return file;
  errno = S_ISDIR(status.st_mode) ? EISDIR : ENOTSUP;
  return {};
}

// Repeats `pread` or `pwrite` until all bytes are through or it moves no more.
template <typename Call, typename Span>
std::int64_t Transfer(Call call, int descriptor, std::uint64_t offset, Span bytes) {
  std::size_t done = 0;
  while (done < bytes.size()) {
    const ssize_t moved =
        TEMP_FAILURE_RETRY(call(descriptor, &bytes[done], bytes.size() - done, offset + done));
    if (moved < 0) return -1;
    if (moved == 0) break;
    done += moved;
  }
  return done;
}

}  // namespace

std::string NativePath(std::string_view path) {
  std::string native(path);
  std::ranges::replace(native, '\\', '/');
  return native;
}

File File::Open(std::string_view path, Access access) { return OpenRegular(path, access, 0); }

File File::Create(std::string_view path, Access access) {
  return OpenRegular(path, access, O_CREAT | O_TRUNC);
}

File::~File() {
  const int reason = errno;  // of a failure that is on its way to the caller
  if (IsOpen()) close(descriptor_);
  errno = reason;
}

std::int64_t File::Size() const {
  struct stat status;
  return fstat(descriptor_, &status) == 0 ? status.st_size : -1;
}

std::int64_t File::ReadAt(std::uint64_t offset, MutableBytes bytes) const {
  return Transfer(pread, descriptor_, offset, bytes);
}

bool File::WriteAt(std::uint64_t offset, Bytes bytes) const {
  return Transfer(pwrite, descriptor_, offset, bytes) == std::ssize(bytes);
}

bool File::Flush() const { return fdatasync(descriptor_) == 0; }

bool File::Resize(std::uint64_t size) const { return TEMP_FAILURE_RETRY(ftruncate(descriptor_, size)) == 0; }

}  // namespace platform
