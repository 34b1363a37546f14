#pragma once

#include "export/pixels/picture.h"

namespace NUV_image {

// The zoom of a whole picture. A larger one is bilinear, and the corner pixels stay the corners; in a smaller
// one each pixel is the mean of all that it covers.
struct TgbImageRowZoom {
  static platform::Size GetZoomedSize(platform::Size size, TgbRealValuePoint zoom);
  // Pixels of `to` from one pixel of `from` to the next; 0 where `from` has only one.
  static TgbRealValuePoint GetScaleRatios(platform::Size from, platform::Size to);

  static Picture Zoom(Picture source, TgbRealValuePoint zoom);
};

using iIMAGE_ROW_ZOOM = TgbImageRowZoom;

}  // namespace NUV_image
