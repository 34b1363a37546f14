// Small series, one for each way in which the engine treats images.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace random_host {

enum SeriesName {
  kAxial,       // a CT volume with two windows
  kShifted,     // parallel to it, but coarser, off its middle, and running the other way
  kSagittal,    // across it; bytes, of which the least is white, and no window
  kWithStates,  // a volume with presentation states: for all images, for some, and one in true size
  kBroken,      // a volume of which one file is cut, one missing and one of another size
  kMasked,      // the frames of one file, with a mask to subtract and an overlay
  kColour,      // so many JPEG images that it is still loading
  kLong,        // the same in grey, run-length coded, and no volume
  kThread,      // a volume of one column, with a spacing that is out of all proportion
  kPalette,     // ultrasound with a region, in the colours of its own palette
  kSingle,      // a real CT image
};
inline constexpr std::int32_t kSeriesCount = kSingle + 1;

struct Series {
  std::vector<std::string> files;
  std::vector<std::int32_t> frames;
  std::vector<std::string> states = {};
};

// The files are written at the first call, and last as long as the program.
const Series& FilesOf(SeriesName name);

}  // namespace random_host
