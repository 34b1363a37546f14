#pragma once

#include "stack/images/image_record.h"
#include "stack/images/value_scale.h"
#include "stack/pixels/sample_layout.h"
#include "storage/segment_range.h"

namespace ndl {

// An image as its file has it, for measuring: neither padding nor a presentation state has changed its
// samples.
struct MeasuredPixels {
  SampleLayout layout;
  bool is_signed = false;
  ValueScale scale = {};             // of grey samples
  NUV_std::SegmentRangePtr samples;  // null when they aren't to be had
};

// Takes over a copy of what the pool holds for the image, or null.
MeasuredPixels MakeMeasurable(const TanDICOMInstanceStackImage& image, NUV_std::SegmentRangePtr stored);

// Whether its frame has the same values, as `valueScale` tells them: neither a VOI table nor the modality LUT
// of another presentation state has changed them.
bool DrawsOwnValues(const TanDICOMInstanceStackImage& image);
// How far apart the file's values are.
double StoredStepOf(const TanDICOMInstanceStackImage& image);

}  // namespace ndl
