// What the loading of a set takes from, and changes in, the presentation modules of an image's own file.
#pragma once

#include <cstdint>
#include <optional>

#include "stack/images/snapshots.h"
#include "stack/states/presentation_modules.h"

namespace ndl {

// The index of the image at which subtraction begins, which may lie outside the set. Nothing without a mask.
std::optional<std::int32_t> SelectStartImage(const ModuleSets& modules);

// Rescaled values must fit the samples: a steeper slope is lowered to what the spare bits allow, but not
// below 16, and the windows follow. Other images may share the sets, so changed copies are put before them.
void LimitRescaleSlope(ModuleSets& modules, const TanDICOMImageViewImagePixelMacro& pixels);

}  // namespace ndl
