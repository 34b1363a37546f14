#include "stack/images/source_files.h"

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

const ImageSource* SourceFiles::Open(std::int32_t index) {
  std::unique_ptr<ImageSource>& source = files_.at(names_[index]).source;
  if (!source) source = ImageSource::Read(names_[index]);
  return source.get();
}

void SourceFiles::Release(std::int32_t index) {
  if (--files_.at(names_[index]).images_left == 0) files_.erase(names_[index]);
}

}  // namespace ndl
