#include "storage/file_mapping_view.h"

#include <cerrno>
#include <utility>

#include "platform/com/error_text.h"

namespace NUV_std {

std::uint64_t MappingFileSize(std::uint64_t size) {
  constexpr std::uint64_t kGranule = 64 << 10;
  // What is too large for a file stays so, and doesn't wrap around to a small size.
  return size > INT64_MAX ? size : (size + kGranule - 1) / kGranule * kGranule;
}

TanFileMappingView::TanFileMappingView(std::string_view file_name) {
  if (file_name.empty()) return;
  state_.has_backing_file = true;
  state_.source = platform::SharedFile::At(file_name, 0);
  if (!state_.source) Fail(errno);
}

TanFileMappingView& TanFileMappingView::operator=(const TanFileMappingView& other) {
  state_ = other.state_;
  return *this;
}

TanFileMappingView& TanFileMappingView::Create(std::uint64_t size, std::string_view name) {
  if (state_.failed) return *this;
  if (size == 0) {
    Fail(EINVAL);
  } else if (!OpenSource(MappingFileSize(size), name)) {
    Fail(errno);
  } else {
    state_.size = size;
    state_.error_text.clear();
  }
  return *this;
}

std::uint8_t* TanFileMappingView::MapView(std::uint64_t offset, std::uint64_t bytes) {
  if (offset >= state_.size || !platform::Fits(offset, bytes, state_.size)) {
    state_.error_text = "Out of range";
    return nullptr;
  }
  auto window = platform::FileWindow::Map(
      state_.source->file(), offset, bytes != 0 ? bytes : state_.size - offset, platform::Access::kReadWrite);
  std::uint8_t* first = window.data();
  state_.error_text = first ? "" : platform::SystemErrorText(errno);
  if (first) windows_.push_back({state_.source, std::move(window)});
  return first;
}

bool TanFileMappingView::OpenSource(std::uint64_t file_size, std::string_view name) {
  if (state_.has_backing_file) {
    const platform::File& file = state_.source->file();
    return std::cmp_greater_equal(file.Size(), file_size) || file.Resize(file_size);
  }
  state_.source = nullptr;  // first, so that a name that only this view held starts afresh
  state_.source = platform::SharedFile::Named(name, file_size);
  return state_.source != nullptr;
}

void TanFileMappingView::Fail(int error) {
  state_ = {};
  state_.failed = true;
  state_.error_text = platform::SystemErrorText(error);
}

}  // namespace NUV_std
