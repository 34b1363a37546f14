/*
 * Keeps the files of an image set open just as long as their images need them. The constructor
 * counts the images of each file, Open reads a file on demand, and Release drops it with its last
 * image.
 */
#include "stack/images/source_files.h"

#include <algorithm>

#include "file/file_proxy.h"

namespace ndl {

// Most files are opened much later.
SourceFiles::SourceFiles(const ImageSetFiles& files) : frame_numbers_(files.frameNumbers) {
  const NUV_dicom::ProxyPointer proxy = NUV_dicom::GetDICOMFileObjectProxy();
  for (const std::string& name : files.fileNames)
    ++files_[names_.emplace_back(proxy->LastingName(name))].images_left;
}

std::optional<std::int32_t> SourceFiles::FrameNumberOf(std::int32_t index) const {
  return index < std::ssize(frame_numbers_) ? std::optional(frame_numbers_[index]) : std::nullopt;
}

std::optional<std::int32_t> SourceFiles::FindFrame(std::int32_t index, std::int32_t frame) const {
  // The bounds are tested before either list is indexed. If image 7 has frame 2 and frame 5 is
  // sought, image 10 is tried first, and then all of them in turn.
  const auto has_it = [&](std::int64_t other) {
    return other >= 0 && other < std::min(std::ssize(names_), std::ssize(frame_numbers_)) &&
           frame_numbers_[other] == frame && names_[other] == names_[index];
  };
  // Nearly always the frames of a file come in their order.
  if (const std::int64_t usual = std::int64_t{index} + frame - frame_numbers_[index]; has_it(usual))
    return usual;
  for (std::int32_t other = 0; other < std::ssize(names_); ++other) {
    if (has_it(other)) return other;
  }
  return std::nullopt;
}

const ImageSource* SourceFiles::Open(std::int32_t index) {
  // Throws std::out_of_range once the last image of the file has been released.
  std::unique_ptr<ImageSource>& source = files_.at(names_[index]).source;
  if (!source) source = ImageSource::Read(names_[index]);
  return source.get();
}

void SourceFiles::Release(std::int32_t index) {
  if (--files_.at(names_[index]).images_left == 0) files_.erase(names_[index]);
}

}  // namespace ndl
