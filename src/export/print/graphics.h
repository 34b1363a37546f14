// What the screen shows over an image, burnt into the pixels of its print. Each step answers true also when
// there is nothing to burn.
#pragma once

#include "display/instance/image_instance.h"
#include "export/pixels/picture.h"

namespace NUV_image {

// The image has been rendered into `buffer`, which stands for a whole cell.
struct PrintedImage {
  TgbImageInstance& image;
  const ViewSettings& view;
  double display_scale;  // takes zoom and pan to pixels of the buffer
  Picture& buffer;
};

struct TgbCopyOverlaysToBuffer {
  // However small the print is, no set pixel gets lost.
  static bool Copy(const PrintedImage& printed);
};

// Those with a shape; not those that are bitmaps.
bool RenderShuttersToBuffer(const PrintedImage& printed);

struct TgbCopyRefernceLinesToBuffer {
  static bool Copy(const PrintedImage& printed);
};

bool RenderGraphicAnnotationsToBuffer(const PrintedImage& printed, const platform::Font& font);

}  // namespace NUV_image
