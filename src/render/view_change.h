// What a draw request does to an image's view before the image is drawn.
#pragma once

#include <cstdint>
#include <variant>

#include "display/instance/image_instance.h"
#include "platform/geometry.h"

namespace NUV_image {
namespace view_change {

struct Redraw {};
struct Window {
  GreyWindow window;
  std::int32_t image = -1;  // in whose samples it counts
};
struct AutoWindow {
  bool on = true;
};
struct Inversion {
  bool on = false;
};
// About the centre of the cell.
struct Zoom {
  double zoom = 1;
};
// By so many pixels of the screen, before the display scale.
struct Pan {
  platform::Point step;
};
struct Rotation {
  double degrees = 0;
};
struct VerticalFlip {
  bool on = false;
};
struct HorizontalFlip {
  bool on = false;
};
struct SubtractionThreshold {
  std::int32_t threshold = 0;
};
// Is added to the blend, which stays between 0 and 1.
struct SubtractionBlend {
  double step = 0;
};

}  // namespace view_change

using ViewChange = std::variant<view_change::Redraw, view_change::Window, view_change::AutoWindow,
                                view_change::Inversion, view_change::Zoom, view_change::Pan,
                                view_change::Rotation, view_change::VerticalFlip, view_change::HorizontalFlip,
                                view_change::SubtractionThreshold, view_change::SubtractionBlend>;

template <typename... Changes>
bool IsOneOf(const ViewChange& change) {
  return (std::holds_alternative<Changes>(change) || ...);
}

// Whether it moves the picture: a zoom, pan, turn or flip. Such a view no longer follows its cell's size.
bool ChangesGeometry(const ViewChange& change);

// `layers_follow_image` is the module's option.
ViewSettings Changed(ViewSettings view, const ViewChange& change, bool layers_follow_image);
// The view of that image.
ViewSettings Changed(const TgbImageInstance& image, const ViewChange& change);

}  // namespace NUV_image
