#pragma once

#include <cstdint>

#include "display/instance/frame_layout.h"
#include "platform/bytes.h"

namespace NUV_image {

// Adds to each sample `strength` times what it stands out from the mean of its 3 x 3 neighbourhood, and holds
// the result between `low` and `high`. The strength counts from -1, a blur, to 143. The border is copied.
// Both buffers hold a frame of `layout`, and lie apart.
void Convolve3x3(const FrameLayout& layout, platform::Bytes source, platform::MutableBytes destination,
                 double strength, std::int32_t low, std::int32_t high);

}  // namespace NUV_image
