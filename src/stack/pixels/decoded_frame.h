#pragma once

#include <optional>

#include "stack/images/hybrid.h"
#include "stack/images/image_record.h"
#include "storage/segment_range.h"

namespace ndl {

// What the viewer draws from: it has only the window left to apply.
struct DecodedFrame {
  NUV_std::SegmentRangePtr pixels;
  NUV_image::ValueRange range;
};

// Turns `segment`, which `ReadPixels` made and nobody else has, into the frame: shifts it, and applies the
// modality transform and the tables of the image's active presentation state. Nothing when one of them fails.
std::optional<DecodedFrame> DecodeFrame(const TanDICOMInstanceStackImage& image,
                                        NUV_std::SegmentRangePtr segment, const TanHybridImageShift& shift);

}  // namespace ndl
