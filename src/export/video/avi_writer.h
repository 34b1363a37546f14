#pragma once

#include <optional>
#include <string>

#include "platform/output/avi_file.h"

namespace NUV_image {

// One video, which grows where nobody else can see it, and gets its name only when it is whole.
class TgbAviFileWriter {
 public:
  bool Open(const platform::VideoFormat& format);
  // These two need an `Open` that has succeeded. The second replaces what has that name.
  bool WriteFrame(const platform::Canvas& frame) { return video_->Append(frame); }
  bool CloseAs(const std::string& destination);
  // Takes back what was delivered.
  void Discard();

 private:
  std::optional<platform::AviFile> video_;
  std::string delivered_;
};

}  // namespace NUV_image
