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

// The same along the rows of the first image, down its columns, and along their cross product. Nothing unless
// the images lie behind each other.
std::optional<components::Vector> GetStepInVolume(const TanDICOMInstanceStackImageSet& images);

// Whether the image can't be a slice of the volume that begins with the first: it has another scale or other
// pixels, is turned otherwise, or lies off the place that even steps would give it. Without a place in the
// patient it can't be one either.
bool BreaksRegularVolume(const TanDICOMInstanceStackImageSet& images, std::int32_t index);

}  // namespace ndl
