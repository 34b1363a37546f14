#pragma once

#include "stack/images/image_record.h"
#include "stack/pixels/sample_layout.h"
#include "storage/segment_range.h"

namespace ndl {

// The pixels of a complete image as the pool holds them, whichever presentation state is chosen: the stored
// values, bottom row first, without stray bits, and a palette's indices as colours. The range has the size of
// a segment. Null on any failure.
NUV_std::SegmentRangePtr ReadPixels(const TanDICOMInstanceStackImage& image);

}  // namespace ndl
