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
