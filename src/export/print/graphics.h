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
  // Under them goes a shutter that is a bitmap. However small the print is, no set pixel gets lost.
  static bool Copy(const PrintedImage& printed);
};

// Those with a shape.
bool RenderShuttersToBuffer(const PrintedImage& printed);

struct TgbCopyRefernceLinesToBuffer {
  static bool Copy(const PrintedImage& printed);
};

bool RenderGraphicAnnotationsToBuffer(const PrintedImage& printed, const platform::Font& font);

}  // namespace NUV_image
