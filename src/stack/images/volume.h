// What the planes of a set's images tell about the volume that they make.
#pragma once

#include <cstdint>

#include "include/components/vector.h"
#include "stack/images/image_set.h"

namespace ndl {

// From the position of the first image to that of the second, in millimetres; 0 without both.
components::Vector GetFramePositionStep(const TanDICOMInstanceStackImageSet& images);
double GetFrameSpacing(const TanDICOMInstanceStackImageSet& images);

// Whether `third` is turned like `second`, and follows it as that follows `first`.
bool IsRegularStep(const TanDICOMImageViewImagePlane& first, const TanDICOMImageViewImagePlane& second,
                   const TanDICOMImageViewImagePlane& third);

// Whether the image is one of three neighbours whose planes are known and make no regular step.
bool BreaksRegularVolume(const TanDICOMInstanceStackImageSet& images, std::int32_t index);

}  // namespace ndl
