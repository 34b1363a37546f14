#pragma once

#include "platform/drawing/canvas.h"

namespace platform {

// As baseline JPEG, with a quality from 0 to 100. Empty for a picture that is empty or too large for it.
std::vector<std::uint8_t> CompressJpeg(const Canvas& picture, std::int32_t quality);

}  // namespace platform
