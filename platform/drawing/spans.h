// Which pixels of a row lie inside a figure.
#pragma once

#include <cstdint>
#include <span>

#include "platform/geometry.h"

namespace platform {

// The pixels of row `y` from `left` up to, but without, `right`.
struct Span {
  std::int32_t y = 0;
  std::int32_t left = 0;
  std::int32_t right = 0;

  bool IsEmpty() const { return right <= left; }
  Rect rect() const { return {left, y, right, y + 1}; }
};

enum class FillRule { kEvenOdd, kWinding };

// The pixels whose centres lie in a polygon, from left to right. Good until the thread's next call.
std::span<const Span> PolygonSpans(std::span<const Point> corners, FillRule rule, std::int32_t y);

}  // namespace platform
