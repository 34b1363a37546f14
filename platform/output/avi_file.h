#pragma once

#include <limits>

#include "platform/drawing/canvas.h"
#include "platform/system/file.h"

namespace platform {

struct VideoFormat {
  static constexpr std::int32_t kBestQuality = 100;

  Size size;
  std::int32_t rate = 0;                // frames a second
  std::int32_t quality = kBestQuality;  // from 0 on; any other number counts as the best
  // Many players take the sizes in a file for signed.
  std::uint32_t largest_file = std::numeric_limits<std::int32_t>::max();
};

// Writes a video: one stream of Motion JPEG in an AVI file with an index.
class AviFile {
 public:
  // Takes an empty file. Nothing when that can't be written, and for a format without a size or a rate.
  static std::optional<AviFile> Begin(File file, const VideoFormat& format);

  // False for a frame of another size, and for one that the disk or the largest file has no room for.
  bool Append(const Canvas& frame);
  // Only after this can the file be played.
  bool Finish() const;
  const File& file() const { return file_; }

 private:
  struct IndexEntry {
    std::uint32_t chunk;
    std::uint32_t flags;
    std::uint32_t offset;
    std::uint32_t size;
  };

  AviFile(File file, const VideoFormat& format);
  bool WriteHeaders() const;

  File file_;
  VideoFormat format_;
  std::uint32_t frames_end_;
  std::uint32_t largest_frame_ = 0;
  std::vector<IndexEntry> index_;
};

}  // namespace platform
