#pragma once

#include "display/cells/cell.h"
#include "export/pixels/burning.h"

namespace NUV_image {

// A ground for drawings that no usual colour equals.
inline constexpr platform::Color kTransparentGrey = 0x010101;

// A cell outside the matrix, in which the steps that draw on the screen can draw for a print.
class PrintCell final : public TgbImageMatrixCell {
 public:
  explicit PrintCell(const platform::Rect& rect, double display_scale = 1)
      : TgbImageMatrixCell(&scale_), scale_(display_scale) {
    SetRect(rect);
  }

  bool BurnInto(Picture& buffer, platform::Color key = kTransparentGrey) {
    return TgbCopyVectorGraphicsToBuffer{key}.Copy(*this, buffer);
  }

 private:
  const double scale_;
};

// A font's height, which is negative, on a print that is `scale` times as large as the screen.
inline std::int32_t PrintFontHeight(std::int32_t height, double scale, std::int32_t tallest = 20) {
  constexpr std::int32_t kShortest = 8;
  return std::clamp(platform::Truncate(height * scale - 0.5), -tallest, -kShortest);
}

}  // namespace NUV_image
