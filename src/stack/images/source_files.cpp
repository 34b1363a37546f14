#include "stack/images/source_files.h"

namespace ndl {

SourceFiles::SourceFiles(const ImageSetFiles& files)
    : names_(files.fileNames), frame_numbers_(files.frameNumbers) {
  for (const std::string& name : names_) ++files_[name].images_left;
}

std::optional<std::int32_t> SourceFiles::FrameNumberOf(std::int32_t index) const {
  return index < std::ssize(frame_numbers_) ? std::optional(frame_numbers_[index]) : std::nullopt;
}

const ImageSource* SourceFiles::Open(std::int32_t index) {
  std::unique_ptr<ImageSource>& source = files_.at(names_[index]).source;
  if (!source) source = ImageSource::Read(names_[index]);
  return source.get();
}

void SourceFiles::Release(std::int32_t index) {
  if (--files_.at(names_[index]).images_left == 0) files_.erase(names_[index]);
}

}  // namespace ndl
