#pragma once

#include "platform/bytes.h"
#include "stack/images/hybrid.h"
#include "stack/pixels/sample_layout.h"

namespace ndl {

// Moves the frame by whole pixels, and fills what it leaves with its smallest sample. Along an axis without a
// spacing, or one that the frame would leave altogether, it stays where it is.
void ApplyHybridShift(const TanHybridImageShift& shift, const TanDICOMImageViewImagePlane& plane,
                      const SampleLayout& layout, bool is_signed, platform::MutableBytes frame);

}  // namespace ndl
