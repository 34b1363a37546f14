#pragma once

#include "platform/bytes.h"
#include "stack/images/hybrid.h"
#include "stack/pixels/sample_layout.h"

namespace ndl {

// The nearest number of whole pixels. 0 along an axis without a spacing, or one of whose `extent` nothing
// would be left.
std::int64_t PixelsOfShift(double millimetres, double spacing, std::int32_t extent);

// Moves the frame by so many pixels, and fills what it leaves with its smallest sample.
void ApplyHybridShift(const TanHybridImageShift& shift, const TanDICOMImageViewImagePlane& plane,
                      const SampleLayout& layout, bool is_signed, platform::MutableBytes frame);

}  // namespace ndl
