/*
 * Keeps a figure as runs of pixels, sorted by row and then from left to right, and cuts it down.
 * Reset fills spans_ from a rectangle, less another region. The cuts by rectangle, ellipse and
 * polygon share one routine, which asks for the other figure's spans a row at a time and gathers
 * the overlaps in spare_. Rows needs the sorted order for its binary searches.
 */
#include "platform/drawing/region.h"

#include <array>

#include "platform/drawing/ellipse.h"

namespace platform {

void Region::Reset(const Rect& rect) { Reset(rect, {}); }

void Region::Reset(const Rect& rect, const Region& hole) {
  // The hole must be another region, since this one is emptied before the hole is read.
  spans_.clear();
  const auto keep = [&](const Span& span) {
    if (!span.IsEmpty()) spans_.push_back(span);
  };
  const std::span<const Span> gaps = hole.Rows(rect.top, rect.bottom);
  auto gap = gaps.begin();
  for (std::int32_t y = rect.top; y < rect.bottom; ++y) {
    std::int32_t left = rect.left;
    for (; gap != gaps.end() && gap->y == y; ++gap) {
      keep({y, left, std::min(gap->left, rect.right)});
      // For a row from 0 to 10 and a gap from 3 to 5, this keeps 0 to 3 and goes on from 5.
      left = std::max(left, gap->right);
    }
    keep({y, left, rect.right});
  }
}

template <typename SpansOfRow>
void Region::Intersect(SpansOfRow spans_of_row) {
  spare_.clear();
  for (auto row = spans_.begin(); row != spans_.end();) {
    const std::int32_t y = row->y;
    // PolygonSpans reuses its memory, so a row is finished before the next is asked for.
    const auto others = spans_of_row(y);
    for (; row != spans_.end() && row->y == y; ++row) {
      for (const Span& other : others) {
        const Span common{y, std::max(row->left, other.left), std::min(row->right, other.right)};
        if (!common.IsEmpty()) spare_.push_back(common);
      }
    }
  }
  spans_.assign(spare_.begin(), spare_.end());
}

void Region::IntersectRect(const Rect& rect) {
  Intersect([&](std::int32_t y) {
    return std::array{y >= rect.top && y < rect.bottom ? Span{y, rect.left, rect.right} : Span{}};
  });
}

void Region::IntersectEllipse(const Rect& box) {
  Intersect([rows = EllipseRows(box)](std::int32_t y) { return std::array{rows.At(y)}; });
}

void Region::IntersectPolygon(std::span<const Point> corners) {
  Intersect([&](std::int32_t y) { return PolygonSpans(corners, FillRule::kWinding, y); });
}

std::span<const Span> Region::Rows(std::int32_t top, std::int32_t bottom) const {
  const auto first = std::ranges::lower_bound(spans_, top, {}, &Span::y);
  // Searching on from `first` gives no spans, not a negative count, when bottom is above top.
  return {first, std::ranges::lower_bound(first, spans_.end(), bottom, {}, &Span::y)};
}

}  // namespace platform
