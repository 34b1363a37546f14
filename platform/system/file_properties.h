// Attributes and times of files. Whatever fails leaves the reason in `errno`.
#pragma once

#include <chrono>
#include <cstdint>
#include <optional>
#include <string_view>

namespace platform {

// Read-only is the lack of write permission. The system has no place for the others: they are kept in an
// extended attribute, where the file system has those.
enum FileAttribute : std::uint32_t {
  kReadOnly = 0x1,
  kHidden = 0x2,
  kSystem = 0x4,
  kArchive = 0x20,
  kOffline = 0x1000,
};

std::optional<std::uint32_t> GetFileAttributes(std::string_view path);
bool SetFileAttributes(std::string_view path, std::uint32_t attributes);

enum class FileTimeKind : std::uint8_t { kCreation = 0, kLastAccess = 1, kLastModification = 2 };
using FileTime = std::chrono::sys_time<std::chrono::microseconds>;

// Not every file system knows the time of creation, and none lets it be set: ENOTSUP.
std::optional<FileTime> GetFileTime(std::string_view path, FileTimeKind kind);
bool SetFileTime(std::string_view path, FileTimeKind kind, FileTime time);

// It changes when the file is written to or touched, or another takes its name.
struct FileVersion {
  bool operator==(const FileVersion&) const = default;

  std::uint64_t node;
  std::int64_t size;
  std::chrono::nanoseconds changed;
};
std::optional<FileVersion> GetFileVersion(std::string_view path);

}  // namespace platform
