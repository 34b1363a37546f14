// Plane geometry.
#pragma once

#include <algorithm>
#include <span>

#include "platform/real_geometry.h"

namespace visual_object {

using platform::RealPoint;
using platform::RealRect;

inline RealPoint Middle(RealPoint a, RealPoint b) { return (a + b) * 0.5; }
// Each axis has its own factor: {3, 4} by {0.5, 1} is {1.5, 4}.
inline RealPoint Stretched(RealPoint step, RealPoint factors) {
  return {step.x * factors.x, step.y * factors.y};
}
// A quarter turn, {1, 0} to {0, 1}; the length stays.
inline RealPoint Perpendicular(RealPoint step) { return {-step.y, step.x}; }
inline RealPoint Polar(double angle) { return {std::cos(angle), std::sin(angle)}; }

// Of length 1; to the right for a step that has none.
inline RealPoint Direction(RealPoint step) {
  return step == RealPoint{} ? RealPoint{1, 0} : step * (1 / step.Length());
}

inline double DistanceToSegment(RealPoint p, RealPoint from, RealPoint to) {
  const RealPoint way = Direction(to - from);
  // The foot of the perpendicular is held between the ends: from {0, 0} to {10, 0}, the point {13,
  // 4} projects to 13, is clamped to 10 and lies 5 away. Equal ends clamp to 0, which leaves the
  // distance to that point.
  return (from + way * std::clamp(Dot(p - from, way), 0.0, (to - from).Length()) - p).Length();
}

// There is at least one point.
inline RealRect BoundsOf(std::span<const RealPoint> points) {
  const auto [leftmost, rightmost] = std::ranges::minmax(points, {}, &RealPoint::x);
  // y grows downwards, so the least y is the top.
  const auto [highest, lowest] = std::ranges::minmax(points, {}, &RealPoint::y);
  return {leftmost.x, highest.y, rightmost.x, lowest.y};
}

}  // namespace visual_object
