#pragma once

#include <string>
#include <vector>

#include "display/instance/image_instance.h"
#include "export/pixels/picture.h"
#include "export/records/screen_info.h"
#include "include/engine/export_records.h"

namespace NUV_image {

// The values that images can have, moved up so that none is negative, and the bits that hold them.
struct PrintDepth {
  static PrintDepth FitBitsStored(const TgbImageInstanceModule& module, ValueRange range);
  std::int32_t White() const { return (1 << bits_stored) - 1; }

  ValueRange values;
  std::int32_t bits_stored;
};

// One file of a print job.
struct PrintRecord {
  // Words that need only eight bits become bytes. Of two frames each gets a block, and there is no prefix.
  bool Write(const std::string& path) const;

  const ndl::TanDICOMInstanceStack& image_set;
  std::int32_t image;
  PrintDepth depth;
  std::vector<Picture> frames = {};  // at least one, and all alike
  TgbRealValuePoint spacing = {};    // mm between columns and between rows
  std::string patient_orientation = {};
  PrintImageInfo info = {};
  TanScreenInfoHandler texts = {};
};

}  // namespace NUV_image
