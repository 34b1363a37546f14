// The values that decide how an image looks in its cell.
#pragma once

#include <algorithm>
#include <cstdint>

#include "platform/real_geometry.h"

namespace NUV_image {

using TgbRealValuePoint = platform::RealPoint;

// The pixel values that are spread from black to white.
struct GreyWindow {
  static constexpr double kNarrowest = 2;

  double width = 256;
  double centre = 128;

  static GreyWindow Between(double low, double high) { return {high - low, (high + low) / 2}; }
  // With a width that can be drawn.
  GreyWindow Drawable() const { return {std::max(width, kNarrowest), centre}; }
  double low() const { return centre - width / 2; }
  double high() const { return centre + width / 2; }

  friend bool operator==(const GreyWindow&, const GreyWindow&) = default;
};

// Of samples that are levels of grey or colour.
inline constexpr GreyWindow kAllLevels{.width = 255, .centre = 127.5};

// An image is turned first, and then mirrored on the screen.
struct ViewOrientation {
  double rotation = 0;  // clockwise degrees; only 90, 180 and 270 have an effect
  bool flip_horizontal = false;
  bool flip_vertical = false;

  bool IsSideways() const { return rotation == 90 || rotation == 270; }
  // A step along the image's axes as it runs on the screen, and back.
  TgbRealValuePoint ToScreen(TgbRealValuePoint step) const;
  TgbRealValuePoint ToImage(TgbRealValuePoint step) const;

  friend bool operator==(const ViewOrientation&, const ViewOrientation&) = default;
};

// For an image that has a mask operation.
struct SubtractionSettings {
  std::int32_t threshold = 0;  // differences up to this count as none
  double blend = 0;            // 0 shows the difference, 1 the frame itself
  bool forced = false;         // subtract even if the operation doesn't recommend it

  friend bool operator==(const SubtractionSettings&, const SubtractionSettings&) = default;
};

struct ViewSettings {
  double zoom = 1;    // screen pixels for each image row, before the cell's display scale
  double aspect = 1;  // divides the horizontal zoom
  // From the cell's centre to the image's, in screen pixels before the display scale. It is turned and
  // mirrored with the image while the module says `GetLayersFollowImage`.
  TgbRealValuePoint pan{};
  // In image pixels, along a row and down a column: the way to where a tandem partner has the same anatomy.
  // It comes on top of the pan, and only the tandem changes it.
  TgbRealValuePoint shift{};
  ViewOrientation orientation{};
  platform::Rect displayed_area{};  // in image pixels
  bool fits_cell = true;  // zoom and pan follow the cell's size, until the user changes the geometry

  GreyWindow window{};
  bool auto_window = false;  // the next drawing takes its window from the VOI item, or else from the pixels
  bool inverted = false;
  SubtractionSettings subtraction{};

  friend bool operator==(const ViewSettings&, const ViewSettings&) = default;
};

}  // namespace NUV_image
