#pragma once

#include "display/instance/frame_layout.h"
#include "platform/bytes.h"

namespace NUV_image {

// Brings a whole frame to another size, of which a side is smaller. Each sample is the mean of all that it
// covers. The destination has room for a frame of that size.
void ShrinkFrame(const FrameLayout& layout, platform::Bytes source, platform::Size size,
                 platform::MutableBytes destination);

}  // namespace NUV_image
