#pragma once

#include <optional>
#include <string>

#include "platform/output/avi_file.h"

namespace NUV_image {

// One video, which grows in the folder for temporary files and gets its name only when it is whole.
class TgbAviFileWriter {
 public:
  bool Open(const platform::VideoFormat& format);
  // These two need an `Open` that has succeeded. The second replaces what has that name.
  bool WriteFrame(const platform::Canvas& frame) { return video_->Append(frame); }
  bool CloseAs(const std::string& destination);
  // Deletes the file, wherever it is by now.
  void Discard();

 private:
  bool MoveTo(const std::string& path);

  std::optional<platform::AviFile> video_;
  std::string path_;
};

}  // namespace NUV_image
