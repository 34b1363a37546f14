// What the planes of a set's images tell about the volume that they make.
#pragma once

#include <cstdint>
#include <optional>

#include "include/components/vector.h"
#include "stack/images/image_set.h"

namespace ndl {

// From the position of the first image to that of the second, in millimetres; 0 without both. Where rounded
// positions make the steps of a volume uneven, it is their mean.
components::Vector GetFramePositionStep(const TanDICOMInstanceStackImageSet& images);
double GetFrameSpacing(const TanDICOMInstanceStackImageSet& images);

// The same along the rows of the first image, down its columns, and along their cross product. Nothing when
// the images lie beside each other rather than behind.
std::optional<components::Vector> GetStepInVolume(const TanDICOMInstanceStackImageSet& images);

// Whether `third` is turned like `second`, and follows it as that follows `first`.
bool IsRegularStep(const TanDICOMImageViewImagePlane& first, const TanDICOMImageViewImagePlane& second,
                   const TanDICOMImageViewImagePlane& third);

// Whether the image has another scale than the first, lies off the place that even steps would give it, or is
// one of three neighbours whose planes are known and make no regular step.
bool BreaksRegularVolume(const TanDICOMInstanceStackImageSet& images, std::int32_t index);

}  // namespace ndl
