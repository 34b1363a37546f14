/*
 * Builds a video in a nameless file and copies the finished bytes to their destination in one go.
 */
#include "export/video/avi_writer.h"

#include <utility>

#include "export/records/job_folder.h"
#include "platform/system/file_system.h"
#include "platform/system/file_window.h"

namespace NUV_image {

bool TgbAviFileWriter::Open(const platform::VideoFormat& format) {
  video_ = platform::AviFile::Begin(platform::CreateNamelessFile(), format);
  return video_.has_value();
}

bool TgbAviFileWriter::CloseAs(const std::string& destination) {
  // The file must be finished before it is mapped, or the copy would lack what finishing writes.
  if (!video_->Finish()) return false;
  const platform::File& file = video_->file();
  const auto whole = platform::FileWindow::Map(file, 0, file.Size());
  if (!whole.IsMapped() || !StoreFile(destination, {whole.bytes()})) return false;
  delivered_ = destination;
  return true;
}

void TgbAviFileWriter::Discard() {
  // The exchange empties the name, so a second call deletes nothing.
  if (!delivered_.empty()) platform::DeleteFile(std::exchange(delivered_, {}));
}

}  // namespace NUV_image
