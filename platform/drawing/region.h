#pragma once

#include <span>
#include <vector>

#include "platform/drawing/spans.h"

namespace platform {

// A set of pixels, as spans. It starts as a rectangle and can only shrink, so a figure of any size costs no
// more than the rows of that rectangle.
class Region {
 public:
  Region() = default;
  explicit Region(const Rect& rect) { Reset(rect); }

  // Starts anew, in the memory that it has.
  void Reset(const Rect& rect);
  // ... as what `hole` leaves of it.
  void Reset(const Rect& rect, const Region& hole);

  void IntersectRect(const Rect& rect);
  void IntersectEllipse(const Rect& box);
  // By the winding rule.
  void IntersectPolygon(std::span<const Point> corners);

  // The spans from row `top` up to, but without, row `bottom`, in reading order.
  std::span<const Span> Rows(std::int32_t top, std::int32_t bottom) const;

 private:
  template <typename SpansOfRow>
  void Intersect(SpansOfRow spans_of_row);

  std::vector<Span> spans_;
  std::vector<Span> spare_;
};

}  // namespace platform
