#include "export/video/avi_writer.h"

#include <filesystem>

#include "export/records/job_folder.h"
#include "platform/output/numbered_file.h"
#include "platform/system/file_system.h"

namespace NUV_image {

bool TgbAviFileWriter::Open(const platform::VideoFormat& format) {
  std::error_code error;
  const std::filesystem::path folder = std::filesystem::temp_directory_path(error);
  if (error) return false;
  auto [file, path] = platform::NumberedFile::Create(folder / "", ".avi");
  path_ = path;
  video_ = platform::AviFile::Begin(std::move(file), format);
  return video_.has_value();
}

// A move to another disk is a copy, which may end halfway.
bool TgbAviFileWriter::CloseAs(const std::string& destination) {
  const std::string unfinished = destination + kUnfinishedSuffix;
  if (video_->Finish() && MoveTo(unfinished) && MoveTo(destination)) return true;
  platform::DeleteFile(unfinished);
  return false;
}

void TgbAviFileWriter::Discard() { platform::DeleteFile(std::exchange(path_, {})); }

bool TgbAviFileWriter::MoveTo(const std::string& path) {
  if (!platform::MoveFile(path_, path, platform::IfExists::kReplace)) return false;
  path_ = path;
  return true;
}

}  // namespace NUV_image
