/*
 * Brings a file into memory as one block, either read into virtual memory or mapped, and hands it
 * over as an image that owns the block or the window. Size and limit are settled before either way
 * is taken, so both helpers get a size from 1 to kMaxObjectSize.
 */
#include "file/file_image.h"

#include <cerrno>

#include "storage/allocators.h"

namespace NUV_dicom {
namespace {

std::optional<FileImage> ReadFileImage(const platform::File& file, std::int64_t size) {
  VirtualBlock block(size);
  errno = EIO;  // for a file that has shrunk
  return file.ReadAt(0, block.bytes()) == size ? std::optional<FileImage>(std::move(block)) : std::nullopt;
}

std::optional<FileImage> MapFileImage(const platform::File& file, std::int64_t size) {
  platform::FileWindow window = platform::FileWindow::Map(file, 0, size);
  return window.IsMapped() ? std::optional<FileImage>(std::move(window)) : std::nullopt;
}

}  // namespace

VirtualBlock::VirtualBlock(std::uint64_t size)
    : data_(static_cast<std::uint8_t*>(NUV_std::TanMSVirtualMemoryAlloc().Allocate(size))), size_(size) {}

void VirtualBlock::Free::operator()(std::uint8_t* data) const {
  NUV_std::TanMSVirtualMemoryAlloc().Deallocate(data);
}

std::optional<FileImage> LoadFileImage(std::string_view name, bool use_virtual_memory, std::uint64_t limit) {
  const platform::File file = platform::File::Open(name);
  const std::int64_t file_size = file.IsOpen() ? file.Size() : -1;
  if (file_size < 0) return std::nullopt;
  const std::uint64_t size = limit == 0 ? file_size : std::min<std::uint64_t>(file_size, limit);
  // The limit has been applied by now: 1000 bytes of a 5 GiB file pass, the whole of it gives
  // EFBIG. Zero can only mean an empty file, as a limit of 0 means none.
  if (size == 0 || size > kMaxObjectSize) {
    errno = size == 0 ? 0 : EFBIG;
    return std::nullopt;
  }
  return use_virtual_memory ? ReadFileImage(file, size) : MapFileImage(file, size);
}

}  // namespace NUV_dicom
