#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string_view>
#include <variant>

#include "platform/bytes.h"
#include "platform/system/file_window.h"

namespace NUV_dicom {

// DICOM counts in 32 bits, so nothing longer is read: it could only be read in part.
inline constexpr std::uint64_t kMaxObjectSize = 0xFFFFFFFF;

// Zero-filled bytes in virtual memory, which cost nothing until they are touched. Throws when memory is
// short.
class VirtualBlock {
 public:
  explicit VirtualBlock(std::uint64_t size);

  platform::MutableBytes bytes() const { return {data_.get(), size_}; }

 private:
  struct Free {
    void operator()(std::uint8_t* data) const;
  };

  std::unique_ptr<std::uint8_t, Free> data_;
  std::uint64_t size_;
};

// A file's bytes in memory, read or mapped.
class FileImage {
 public:
  explicit FileImage(std::variant<VirtualBlock, platform::FileWindow> place) : place_(std::move(place)) {}

  platform::Bytes bytes() const {
    return std::visit([](const auto& place) { return platform::Bytes(place.bytes()); }, place_);
  }

 private:
  std::variant<VirtualBlock, platform::FileWindow> place_;
};

// The whole file, or with a `limit` no more than that, read into virtual memory or else mapped. On failure
// nothing, and the reason in `errno`: 0 for an empty file.
std::optional<FileImage> LoadFileImage(std::string_view name, bool use_virtual_memory,
                                       std::uint64_t limit = 0);

}  // namespace NUV_dicom
