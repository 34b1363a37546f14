#pragma once

#include <cstdint>
#include <optional>

#include "stack/states/presentation_modules.h"

namespace ndl {

// The index of the image at which subtraction begins, which may lie outside the set. Nothing without a mask.
std::optional<std::int32_t> SelectStartImage(const ModuleSets& modules);

}  // namespace ndl
