// Colours into an unsigned picture. A grey one takes their luminance.
#pragma once

#include "display/cells/cell.h"
#include "display/instance/palette_storage.h"
#include "export/pixels/picture.h"

namespace NUV_image {

struct TgbCopyPixelsToBufferFilteredByColor {
  // `drawing` has the size of `target`.
  void Copy(const platform::Canvas& drawing, Picture& target) const;

  std::optional<platform::Color> key;  // pixels of this colour leave the target as it is
};

struct TgbImageConvertToRGBDIB {
  // Words are spread from black to white.
  static platform::Bitmap Convert(Picture& source);
};

// Draws the layers of a cell over a ground of the colour `fill`, and copies what differs from the key.
struct TgbCopyVectorGraphicsToBuffer {
  // False, and no change, when they can't be drawn.
  bool Copy(TgbImageMatrixCell& cell, Picture& target) const;

  platform::Color fill;
  platform::Color key = fill;
};

struct TgbMapBufferToPaletteColorLut {
  static void Map(Picture& picture, const PaletteTable& palette);
};

}  // namespace NUV_image
