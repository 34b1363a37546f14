// Lines and outlines. No edge is ever blended: an export takes every pixel that differs from a key colour,
// and would burn dark fringes into the image. The work is bounded by the canvas, whatever the coordinates
// are.
#pragma once

#include <optional>
#include <span>

#include "platform/drawing/canvas.h"

namespace platform {

struct Pen {
  enum class Style {
    kSolid,
    kDashed,  // 18 pixels on, 6 off
    kDotted,  // 3 on, 3 off
  };

  Color color = kBlack;
  std::int32_t width = 1;  // a wider pen is a round brush, and always solid
  Style style = Style::kSolid;

  friend bool operator==(const Pen&, const Pen&) = default;
};

// The colour of a pen's gaps, of the inside of a closed figure and behind a text. Without one they stay as
// they are.
using Background = std::optional<Color>;

// A thin pen stops short of the last point; a wide one covers both ends.
void DrawLine(const Canvas& canvas, Point from, Point to, const Pen& pen, Background background = {});
// Closed, and filled by the even-odd rule, when its last point is its first.
void DrawPolyline(const Canvas& canvas, std::span<const Point> points, const Pen& pen,
                  Background background = {});

// The outline runs through the outermost pixels of `box`.
void DrawRectangle(const Canvas& canvas, const Rect& box, const Pen& pen, Background background = {});
void DrawEllipse(const Canvas& canvas, const Rect& box, const Pen& pen, Background background = {});
// The part of that ellipse from the ray through `start` counter-clockwise to the ray through `end`; all of it
// when they are one ray.
void DrawArc(const Canvas& canvas, const Rect& box, Point start, Point end, const Pen& pen,
             Background background = {});

}  // namespace platform
