// The steps that change the values of a picture, and leave its pixels where they are.
#pragma once

#include "export/pixels/picture.h"
#include "pixel/samples.h"

namespace NUV_image {

// Spreads a window over all that so many bits can hold. Bytes always take all eight.
struct TgbWindowLevelLimitation {
  // False, and no change, when the window has no width. One that runs backwards makes everything black.
  bool Apply(Picture& picture, const GreyWindow& window) const;
  std::int32_t Black(const FrameLayout& layout) const {
    return keep_signed && layout.is_signed ? -(1 << (bits_stored - 1)) : 0;
  }

  std::int32_t bits_stored = 8;
  bool keep_signed = false;  // otherwise a signed picture becomes an unsigned one
};

using iWINDOW_LEVEL_LIMITATION = TgbWindowLevelLimitation;

struct TgbImageOnScreenInversion {
  // Black and white change places.
  static void Apply(Picture& picture);
};

}  // namespace NUV_image
