#pragma once

#include <optional>

#include "display/cells/cell.h"
#include "display/instance/view_settings.h"

namespace NUV_image {

struct LensSettings {
  std::int32_t size = 256;  // of its square, in pixels of the window; a multiple of 4
  double zoom = 1;          // over that of the picture
  double usual_zoom = 1;    // to which a reset returns
  GreyWindow window;
  std::int32_t image = -1;    // in whose samples the window counts
  bool follows_image = true;  // the picture's window counts, and not its own
  bool is_elliptic = false;
};

// The lens: a cell of its own, which is drawn over those of the matrix. The engine and the worker use it, one
// after the other.
class TgbImageMagnifier final : public TgbImageMatrixCell {
 public:
  TgbImageMagnifier() : TgbImageMatrixCell(&kScale) {}

  // Its picture, in a white frame. False before one has been rendered.
  bool DrawToDevice(const platform::Canvas& canvas);

  LensSettings settings;
  platform::Point position;                 // of its centre, in the window
  platform::Point over;                     // the column and the row of the cell that it shows
  std::optional<platform::RealPoint> spot;  // of the picture in that cell, under its centre

 private:
  static constexpr double kScale = 1;
};

}  // namespace NUV_image
