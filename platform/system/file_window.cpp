#include "platform/system/file_window.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <unistd.h>

#include <cerrno>

#include "platform/system/memory.h"

namespace platform {
namespace {

// The system maps whole pages, so a window has up to a page of bytes before it.
std::uint64_t Lead(const std::uint8_t* first) { return reinterpret_cast<std::uintptr_t>(first) % PageSize(); }

// Makes a full disk an error now, in place of a signal when the window is written.
bool Reserve(const File& file, std::uint64_t offset, std::uint64_t size) {
  return TEMP_FAILURE_RETRY(fallocate(file.descriptor(), 0, offset, size)) == 0 || errno == EOPNOTSUPP;
}

}  // namespace

FileWindow FileWindow::Map(const File& file, std::uint64_t offset, std::uint64_t size, Access access) {
  const std::int64_t file_size = file.Size();
  if (file_size < 0) return {};
  if (size == 0 || !Fits(offset, size, file_size)) {
    errno = EINVAL;
    return {};
  }
  const bool writable = access != Access::kRead;
  if (writable && !Reserve(file, offset, size)) return {};

  const std::uint64_t lead = offset % PageSize();
  void* page = mmap(nullptr, lead + size, writable ? PROT_READ | PROT_WRITE : PROT_READ, MAP_SHARED,
                    file.descriptor(), offset - lead);
  FileWindow window;
  if (page != MAP_FAILED) window.first_ = {static_cast<std::uint8_t*>(page) + lead, Unmap{size}};
  return window;
}

bool FileWindow::Flush() const {
  return msync(data() - Lead(data()), Lead(data()) + bytes().size(), MS_SYNC) == 0;
}

void FileWindow::Unmap::operator()(std::uint8_t* first) const {
  munmap(first - Lead(first), Lead(first) + size);
}

}  // namespace platform
