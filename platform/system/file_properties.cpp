/*
 * Reads and changes the attributes, times and version of a file by its path. Attributes live in
 * two places: read-only in the permission bits, the rest in an extended attribute, and the getter
 * joins what the setter splits. Times go through statx and utimensat, in microseconds.
 */
#include "platform/system/file_properties.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <sys/xattr.h>

#include <cerrno>

#include "platform/system/file.h"

namespace platform {
namespace {

constexpr char kExtendedAttribute[] = "user.attributes";

std::uint32_t ExtendedAttributes(const std::string& path) {
  // Stays 0 when the attribute is absent or the file system has none, so a failure here reads as
  // no attributes.
  std::uint32_t bits = 0;
  getxattr(path.c_str(), kExtendedAttribute, &bits, sizeof bits);
  return bits;
}

}  // namespace

std::optional<std::uint32_t> GetFileAttributes(std::string_view path) {
  const std::string native = NativePath(path);
  struct stat status;
  if (stat(native.c_str(), &status) != 0) return std::nullopt;
  // Only the owner's write bit counts: a file of mode 0444 with kHidden stored gives 0x2 | 0x1 =
  // 0x3.
  return ExtendedAttributes(native) | (status.st_mode & S_IWUSR ? 0u : kReadOnly);
}

bool SetFileAttributes(std::string_view path, std::uint32_t attributes) {
  const std::string native = NativePath(path);
  struct stat status;
  // Only a file that can be written takes an extended attribute.
  if (stat(native.c_str(), &status) != 0 || chmod(native.c_str(), status.st_mode | S_IWUSR) != 0)
    return false;
  const std::uint32_t bits = attributes & ~kReadOnly;
  // Writing is skipped when nothing changes. So setting 0 or just kReadOnly also works on a file
  // system without extended attributes.
  const bool stored = bits == ExtendedAttributes(native) ||
                      setxattr(native.c_str(), kExtendedAttribute, &bits, sizeof bits, 0) == 0;
  // Read-only takes the write permission from everybody, but only the owner gets it back: 0664
  // becomes 0444, and later 0644.
  const mode_t wanted =
      attributes & kReadOnly ? status.st_mode & ~(S_IWUSR | S_IWGRP | S_IWOTH) : status.st_mode | S_IWUSR;
  // If the attributes couldn't be stored the earlier mode is put back, and the call fails.
  return chmod(native.c_str(), stored ? wanted : status.st_mode) == 0 && stored;
}

std::optional<FileTime> GetFileTime(std::string_view path, FileTimeKind kind) {
  struct statx status;
  if (statx(AT_FDCWD, NativePath(path).c_str(), 0, STATX_ATIME | STATX_MTIME | STATX_BTIME, &status) != 0) {
    return std::nullopt;
  }
  // The call can succeed without a creation time; the mask tells whether the field was filled.
  if (kind == FileTimeKind::kCreation && !(status.stx_mask & STATX_BTIME)) {
    errno = ENOTSUP;
    return std::nullopt;
  }
  const statx_timestamp time = kind == FileTimeKind::kLastAccess         ? status.stx_atime
                               : kind == FileTimeKind::kLastModification ? status.stx_mtime
                                                                         : status.stx_btime;
  return FileTime(std::chrono::seconds(time.tv_sec) + std::chrono::microseconds(time.tv_nsec / 1000));
}

bool SetFileTime(std::string_view path, FileTimeKind kind, FileTime time) {
  if (kind != FileTimeKind::kLastAccess && kind != FileTimeKind::kLastModification) {
    errno = ENOTSUP;
    return false;
  }
  // Rounded down, not toward zero, because the nanoseconds must not be negative: 0.25 s before
  // 1970 becomes second -1 and 750,000,000 ns.
  const auto second = std::chrono::floor<std::chrono::seconds>(time);
  // Access comes first, modification second; the one not asked for keeps its value.
  timespec times[] = {{0, UTIME_OMIT}, {0, UTIME_OMIT}};
  times[kind == FileTimeKind::kLastAccess ? 0 : 1] = {second.time_since_epoch().count(),
                                                      std::chrono::nanoseconds(time - second).count()};
  return utimensat(AT_FDCWD, NativePath(path).c_str(), times, 0) == 0;
}

std::optional<FileVersion> GetFileVersion(std::string_view path) {
  struct stat status;
  if (stat(NativePath(path).c_str(), &status) != 0) return std::nullopt;
  // The system sets this time itself, so a change shows even after SetFileTime has put the
  // modification time back.
  const timespec changed = status.st_ctim;
  return FileVersion{status.st_ino, status.st_size,
                     std::chrono::seconds(changed.tv_sec) + std::chrono::nanoseconds(changed.tv_nsec)};
}

}  // namespace platform
