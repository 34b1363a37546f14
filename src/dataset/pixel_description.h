#pragma once

#include <cstdint>
#include <optional>

#include "element/element_set.h"
#include "pixel/frame_decoding.h"

namespace NUV_dicom {

// What a data set, or an item such as an icon, says about its pixels. What it doesn't say stays as it is
// here.
struct PixelDescription : FrameFormat {
  std::int32_t bits_stored = 0;
  std::int32_t high_bit = 0;
  std::int32_t number_of_frames = 1;
};

PixelDescription DescribePixels(const TanDDESet& set);

// The first 16-bit number of an attribute; nothing when it is absent (null), empty or of another VR.
std::optional<std::uint16_t> FirstUShort(const iDDE* attribute);

}  // namespace NUV_dicom
