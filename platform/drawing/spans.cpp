#include "platform/drawing/spans.h"

#include <cmath>
#include <vector>

namespace platform {
namespace {

// Where an edge crosses the middle of a row: the first pixel whose centre isn't left of it.
struct Crossing {
  std::int32_t x;
  std::int32_t direction;
};

void FindCrossings(std::span<const Point> corners, std::int32_t y, std::vector<Crossing>& crossings) {
  crossings.clear();
  for (std::size_t i = 0; i < corners.size(); ++i) {
    const Point from = corners[i], to = corners[(i + 1) % corners.size()];
    if ((from.y <= y) == (to.y <= y)) continue;
    const double x = from.x + (y + 0.5 - from.y) * (1.0 * to.x - from.x) / (1.0 * to.y - from.y);
    crossings.push_back({Truncate(std::ceil(x - 0.5)), to.y > from.y ? 1 : -1});
  }
  std::ranges::sort(crossings, {}, &Crossing::x);
}

}  // namespace

Span EllipseSpan(const Rect& box, std::int32_t y) {
  if (box.IsEmpty() || y < box.top || y >= box.bottom) return {y, 0, 0};
  const double half_width = (1.0 * box.right - box.left) / 2, half_height = (1.0 * box.bottom - box.top) / 2;
  const double from_middle = std::abs(y + 0.5 - box.top - half_height);
  const double sine = from_middle < 1 ? 0 : from_middle / half_height;
  const double reach = std::max(half_width * std::sqrt(1 - sine * sine), 0.5);
  // Of the pixels from the side on, the first whose centre is within reach.
  const double first = half_width - reach - 0.5;
  const auto whole = static_cast<std::int32_t>(first), margin = whole + (first > whole);
  return {y, box.left + margin, box.right - margin};
}

std::span<const Span> PolygonSpans(std::span<const Point> corners, FillRule rule, std::int32_t y) {
  // Kept, so that a repaint allocates nothing.
  thread_local std::vector<Crossing> crossings;
  thread_local std::vector<Span> spans;
  FindCrossings(corners, y, crossings);
  spans.clear();
  std::int32_t turns = 0;
  for (const Crossing& crossing : crossings) {
    if (turns == 0) spans.push_back({y, crossing.x, crossing.x});
    spans.back().right = crossing.x;
    turns = rule == FillRule::kWinding ? turns + crossing.direction : 1 - turns;
  }
  return spans;
}

}  // namespace platform
