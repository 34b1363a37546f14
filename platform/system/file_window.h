#pragma once

#include <cstdint>
#include <memory>

#include "platform/bytes.h"
#include "platform/system/file.h"

namespace platform {

// A stretch of a file, mapped into memory while this object lives; the file may be closed meanwhile.
// Nobody must shorten the file under a window: touching what is gone ends the process.
class FileWindow {
 public:
  // Starts at any offset. Not mapped, with the reason in `errno`, when `size` is 0, when the stretch doesn't
  // lie inside the file, or when there is no room on the disk for a window that can be written.
  static FileWindow Map(const File& file, std::uint64_t offset, std::uint64_t size,
                        Access access = Access::kRead);

  bool IsMapped() const { return first_ != nullptr; }
  std::uint8_t* data() const { return first_.get(); }
  Bytes bytes() const { return {data(), IsMapped() ? first_.get_deleter().size : 0}; }

  // Waits until what was written is on the disk.
  bool Flush() const;

 private:
  struct Unmap {
    void operator()(std::uint8_t* first) const;
    std::uint64_t size;
  };

  std::unique_ptr<std::uint8_t, Unmap> first_{nullptr, Unmap{0}};
};

}  // namespace platform
