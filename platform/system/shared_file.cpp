// Every holder keeps a shared `flock` on the file, which the system drops when the holder dies. So whoever
// can take it exclusively is alone, and clears the file on arriving or removes it on leaving.
#include "platform/system/shared_file.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <thread>

#include "platform/system/file_lock.h"
#include "platform/text.h"

namespace platform {
namespace {

constexpr mode_t kOwnerOnly = 0600;  // the files hold patient data
constexpr std::chrono::seconds kPatience{2};
constexpr std::chrono::microseconds kAskAgainAfter{100};

std::string Folder() {
  for (const char* setting : {SharedFile::kFolderSetting, "TMPDIR"}) {
    const char* folder = std::getenv(setting);
    std::error_code error;
    if (folder && std::filesystem::is_directory(folder, error)) return folder;
  }
  return "/tmp";
}

// FNV-1a, which unlike `std::hash` is the same in every program.
std::uint64_t Digest(std::string_view text) {
  std::uint64_t digest = 0xCBF29CE484222325;
  for (const std::uint8_t byte : text) digest = (digest ^ byte) * 0x100000001B3;
  return digest;
}

std::string FileNameFor(std::string_view name) {
  constexpr std::size_t kLongest = 200;  // leaves room for the rest in a file name of 255 bytes
  std::string encoded;
  for (const char c : name) {
    const bool plain = (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '.';
    encoded += plain ? std::string(1, c) : '%' + Hex(static_cast<std::uint8_t>(c), 2);
  }
  if (encoded.size() > kLongest) encoded = encoded.substr(0, kLongest) + '-' + Hex(Digest(name), 16);
  return "dicom-engine-" + std::to_string(geteuid()) + '-' + encoded;
}

// In a folder that everybody can write to, somebody else may have put a file or a link under our name.
File OpenOwn(const std::string& path) {
  File file(open(path.c_str(), O_RDWR | O_CREAT | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC, kOwnerOnly));
  struct stat status;
  if (!file.IsOpen() || fstat(file.descriptor(), &status) != 0) return {};
  if (S_ISREG(status.st_mode) && status.st_uid == geteuid() && status.st_nlink <= 1) return file;
  errno = EACCES;
  return {};
}

bool IsAt(const File& file, const std::string& path) {
  struct stat held, named;
  return fstat(file.descriptor(), &held) == 0 && lstat(path.c_str(), &named) == 0 &&
         held.st_dev == named.st_dev && held.st_ino == named.st_ino;
}

// Holders arrive and leave one at a time, which takes each of them a moment; one that is stopped meanwhile
// mustn't stop the others for good. The byte is far from any that they lock for their own ends.
FileLock WaitAtDoor(const File& file) {
  const auto deadline = std::chrono::steady_clock::now() + kPatience;
  while (true) {
    FileLock door = FileLock::Try(file, INT64_MAX, 1);
    if (door.IsHeld() || errno != EAGAIN || std::chrono::steady_clock::now() > deadline) return door;
    std::this_thread::sleep_for(kAskAgainAfter);
  }
}

bool IsAlone(const File& file) { return flock(file.descriptor(), LOCK_EX | LOCK_NB) == 0; }

bool StartAfresh(const File& file, std::uint64_t size) {
  return fchmod(file.descriptor(), kOwnerOnly) == 0 && file.Resize(0) && file.Resize(size);
}

}  // namespace

std::unique_ptr<SharedFile> SharedFile::Named(std::string_view name, std::uint64_t size) {
  if (!name.empty()) return At(Folder() + '/' + FileNameFor(name), size);
  File file(memfd_create("dicom-engine", MFD_CLOEXEC));
  if (!file.IsOpen() || !file.Resize(size)) return nullptr;
  return std::unique_ptr<SharedFile>(new SharedFile(std::move(file), ""));
}

std::unique_ptr<SharedFile> SharedFile::At(std::string_view path, std::uint64_t size) {
  std::string native = NativePath(path);
  while (true) {
    File file = OpenOwn(native);
    if (!file.IsOpen()) return nullptr;
    const FileLock door = WaitAtDoor(file);
    if (!door.IsHeld()) return nullptr;
    if (!IsAt(file, native)) continue;  // its last holder removed it while we waited
    if (IsAlone(file) && !StartAfresh(file, size)) {
      unlink(native.c_str());
      return nullptr;
    }
    if (TEMP_FAILURE_RETRY(flock(file.descriptor(), LOCK_SH)) != 0) return nullptr;
    return std::unique_ptr<SharedFile>(new SharedFile(std::move(file), std::move(native)));
  }
}

SharedFile::~SharedFile() {
  if (path_.empty()) return;
  const FileLock door = WaitAtDoor(file_);
  if (door.IsHeld() && IsAlone(file_) && IsAt(file_, path_)) unlink(path_.c_str());
  flock(file_.descriptor(), LOCK_UN);  // now, and not when the last window on the file goes
}

}  // namespace platform
