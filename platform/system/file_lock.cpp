#include "platform/system/file_lock.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>

namespace platform {
namespace {

struct flock Request(short type, std::uint64_t offset, std::uint64_t size) {
  struct flock request = {};
  request.l_type = type;
  request.l_whence = SEEK_SET;
  request.l_start = offset;
  request.l_len = size;
  return request;
}

}  // namespace

FileLock FileLock::Wait(const File& file, std::uint64_t offset, std::uint64_t size, Kind kind) {
  return FileLock(F_OFD_SETLKW, file, offset, size, kind);
}

FileLock FileLock::Try(const File& file, std::uint64_t offset, std::uint64_t size, Kind kind) {
  return FileLock(F_OFD_SETLK, file, offset, size, kind);
}

bool FileLock::IsTaken(const File& file, std::uint64_t offset, std::uint64_t size) {
  struct flock request = Request(F_WRLCK, offset, size);
  return fcntl(file.descriptor(), F_OFD_GETLK, &request) == 0 && request.l_type != F_UNLCK;
}

// To the system the holder of a lock is one opening of the file. So each lock opens the file for itself, and
// threads keep each other out just as processes do.
FileLock::FileLock(int command, const File& file, std::uint64_t offset, std::uint64_t size, Kind kind) {
  const bool shared = kind == Kind::kShared;
  char same_file[32];  // no string: destructors lock too, and must not throw
  std::snprintf(same_file, sizeof same_file, "/proc/self/fd/%d", file.descriptor());
  File holder(open(same_file, (shared ? O_RDONLY : O_WRONLY) | O_CLOEXEC));
  struct flock request = Request(shared ? F_RDLCK : F_WRLCK, offset, size);
  if (holder.IsOpen() && TEMP_FAILURE_RETRY(fcntl(holder.descriptor(), command, &request)) == 0) {
    holder_ = std::move(holder);
  }
}

// Closing isn't enough: a child that the host forked meanwhile has the same opening.
FileLock::~FileLock() {
  struct flock everything = Request(F_UNLCK, 0, 0);
  if (IsHeld()) fcntl(holder_.descriptor(), F_OFD_SETLK, &everything);
}

}  // namespace platform
