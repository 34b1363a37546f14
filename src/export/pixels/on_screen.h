#pragma once

#include <optional>

#include "export/pixels/window_level.h"

namespace NUV_image {

// Renders a frame as a cell would show it, but keeps the depth of its samples. The cell, the zoom and the pan
// count in display units, from the cell's top left corner.
struct TgbImageOnScreen {
  struct View {
    // As those settings look in a cell with that display scale.
    static View Of(const ViewSettings& view, double scale) {
      return {{view.zoom * scale / view.aspect, view.zoom * scale},
              view.pan * scale,
              view.orientation,
              view.shift};
    }

    TgbRealValuePoint zoom{1, 1};  // of a column and of a row
    TgbRealValuePoint pan{};
    ViewOrientation orientation{};
    TgbRealValuePoint shift{};  // in image pixels
  };

  struct Rendered {
    Picture picture;         // the whole cell
    platform::Rect visible;  // where the image is; its sides are even
  };

  // Of what `Render` makes at that scale.
  FrameLayout GetScaledLayout(double scale) const;
  // Where the whole image lies. Nothing in an empty cell, and for an image that is too small.
  std::optional<platform::RealRect> ComputeImageOrigin(const View& view) const;

  // `frame` fills `layout`; `scale` is the pixels for each display unit. Nothing when the image isn't to be
  // seen, or the window has no width.
  std::optional<Rendered> Render(platform::Bytes frame, const View& view, const GreyWindow& window,
                                 bool invert, double scale) const;

  FrameLayout layout;
  TgbWindowLevelLimitation output;
  platform::Size cell;
  bool turns_pan_with_view = true;
  std::vector<std::uint16_t> presentation_levels = {};  // if any: what each level becomes, counted from black
  platform::RowOrder row_order = platform::RowOrder::kBottomUp;
  double minimum_size = 1;  // an image, and its part inside the cell, must be larger
};

}  // namespace NUV_image
