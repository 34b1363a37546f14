#pragma once

#include <optional>

#include "stack/images/image_record.h"

namespace ndl {

// What a frame's samples are under the active presentation state; only a VOI table makes something else of
// them. Ask it under the image's lock.
struct DrawnModality {
  static DrawnModality Of(const TanDICOMInstanceStackImage& image);

  const iDICOM_MODALITY_LUT* lut;  // null for stored values
  ValueScale scale;                // that of the whole set, unless it can't hold the state's values
};

// Turns a copy of what `ReadPixels` made into the frame that the viewer draws from: takes it through the
// modality transform and the VOI table of the image's active presentation state. The window, and
// the presentation table that follows it, are left to apply. Answers the range of its values; nothing when a
// step fails.
std::optional<NUV_image::ValueRange> DecodeFrame(const TanDICOMInstanceStackImage& image,
                                                 platform::MutableBytes frame);

}  // namespace ndl
