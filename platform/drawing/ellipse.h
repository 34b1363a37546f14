#pragma once

#include <cmath>

#include "platform/drawing/spans.h"

namespace platform {

// The pixels whose centres lie in the ellipse that fills a box. However slim it is, it touches all four
// sides. Outlines, fillings and regions all come from here, and so fit each other.
class EllipseRows {
 public:
  explicit EllipseRows(const Rect& box)
      : box_(box.IsEmpty() ? Rect() : box),
        half_width_((1.0 * box.right - box.left) / 2),
        half_height_((1.0 * box.bottom - box.top) / 2) {}

  Span At(std::int32_t y) const {
    if (y < box_.top || y >= box_.bottom) return {y, 0, 0};
    const double from_middle = std::abs(y + 0.5 - box_.top - half_height_);
    const double sine = from_middle < 1 ? 0 : from_middle / half_height_;
    const double reach = std::max(half_width_ * std::sqrt(1 - sine * sine), 0.5);
    // Of the pixels from the side on, the first whose centre is within reach.
    const double first = half_width_ - reach - 0.5;
    const auto whole = static_cast<std::int32_t>(first), margin = whole + (first > whole);
    return {y, box_.left + margin, box_.right - margin};
  }

 private:
  const Rect box_;
  const double half_width_, half_height_;
};

}  // namespace platform
