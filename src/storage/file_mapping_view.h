#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/system/file_window.h"
#include "platform/system/shared_file.h"

namespace NUV_std {

// The size of the file behind a mapping of `size` bytes: the next multiple of 64 KiB.
std::uint64_t MappingFileSize(std::uint64_t size);

// Bulk bytes outside the heap, zeros at first, reached through windows. Views on the same backing file, or
// without one and of the same name, reach the same bytes, in whatever process; so do copies of a view.
// Failures are results, and `GetLastErrorText` tells why. One thread at a time.
class TanFileMappingView {
 public:
  // A backing file is made anew at once, and deleted with the last view on it.
  explicit TanFileMappingView(std::string_view file_name = {});
  // The windows stay with the view that mapped them.
  TanFileMappingView(const TanFileMappingView& other) : state_(other.state_) {}
  TanFileMappingView& operator=(const TanFileMappingView& other);

  // Makes the mapping, or opens the one of that name, whose real size is then what its maker gave it.
  // `IsValid` tells how it went. A view that has failed once stays so.
  TanFileMappingView& Create(std::uint64_t size, std::string_view name = {});

  bool IsValid() const { return state_.size != 0; }
  std::uint64_t GetSize() const { return state_.size; }
  const std::string& GetLastErrorText() const { return state_.error_text; }

  // A window to read and write, good until it is unmapped or the view is destroyed. 0 bytes: up to the end.
  // Null unless it lies inside `GetSize`.
  std::uint8_t* MapView(std::uint64_t offset, std::uint64_t bytes);

  // Takes what `MapView` answered, or null, and leaves null.
  template <typename T>
  void UnmapView(T*& window) {
    std::erase_if(windows_,
                  [&](const Window& w) { return w.mapped.data() == static_cast<const void*>(window); });
    window = nullptr;
  }

 private:
  struct Window {
    std::shared_ptr<platform::SharedFile> source;  // keeps the name alive
    platform::FileWindow mapped;
  };

  struct State {
    std::shared_ptr<platform::SharedFile> source;
    bool has_backing_file = false;
    bool failed = false;
    std::uint64_t size = 0;
    std::string error_text;
  };

  bool OpenSource(std::uint64_t file_size, std::string_view name);
  void Fail(int error);

  State state_;
  std::vector<Window> windows_;
};

}  // namespace NUV_std
