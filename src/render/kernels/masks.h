// Overlays on their way into a cell. They travel as a mask: a picture of bytes in the layout of the image,
// so that they are zoomed and turned exactly as it is. A pixel of a mask is set when it is 128 or more.
#pragma once

#include "display/instance/frame_layout.h"
#include "platform/bytes.h"
#include "platform/geometry.h"

namespace NUV_image {

// Sets the pixels of `mask` under the bytes of `bits` that aren't 0. `bits` fill `place`, top row first,
// which may reach beyond the mask on any side.
void PaintMask8(platform::Bytes bits, const platform::Rect& place, platform::MutableBytes mask,
                const FrameLayout& layout);

// Every set pixel grows, to the left and downwards, into a block of that size.
void ThickenMask(platform::MutableBytes mask, const FrameLayout& layout, platform::Size block);

enum class MaskPart {
  kSet,
  kClear,
  kOutline,  // has both set and clear pixels in its 3 x 3 neighbourhood; never on the border
};

// Paints that part of the mask into 24-bit rows of the same size.
void PaintMaskOnRgb24(platform::Bytes mask, const FrameLayout& layout, MaskPart part, platform::Color color,
                      platform::MutableBytes rows);

}  // namespace NUV_image
