#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "stack/images/image_source.h"

namespace ndl {

// What a host hands over to be loaded. A name is a path, or one that the data broker knows.
struct ImageSetFiles {
  std::vector<std::string> fileNames;      // of each image: a file comes once for each frame that it gives
  std::vector<std::int32_t> frameNumbers;  // of each image within its file, from 0
  std::vector<std::string> presentationStateFiles = {};
};

// The files of a set's images. Each is read when its first image is prepared, and kept until its last one is.
class SourceFiles {
 public:
  SourceFiles() = default;
  explicit SourceFiles(const ImageSetFiles& files);

  // Nothing when the host gave none.
  std::optional<std::int32_t> FrameNumberOf(std::int32_t index) const;
  // The image that has that frame of the file of `index`. Nothing when the host didn't ask for it.
  std::optional<std::int32_t> FindFrame(std::int32_t index, std::int32_t frame) const;
  // Null when the file is of no use; the next call tries it again. Good until the image is released.
  const ImageSource* Open(std::int32_t index);
  // Once for each image.
  void Release(std::int32_t index);

 private:
  struct File {
    std::unique_ptr<ImageSource> source;
    std::int32_t images_left = 0;
  };

  std::vector<std::string> names_;
  std::vector<std::int32_t> frame_numbers_;
  std::map<std::string, File> files_;
};

}  // namespace ndl
