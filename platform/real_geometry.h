// Places between the pixels of a surface: x runs to the right, y down.
#pragma once

#include <cmath>

#include "platform/geometry.h"

namespace platform {

// A place, or the step from one to another.
struct RealPoint {
  double x = 0;
  double y = 0;

  double Length() const { return std::hypot(x, y); }
  Point Rounded() const { return {Truncate(std::floor(x + 0.5)), Truncate(std::floor(y + 0.5))}; }

  friend RealPoint operator+(RealPoint a, RealPoint b) { return {a.x + b.x, a.y + b.y}; }
  friend RealPoint operator-(RealPoint a, RealPoint b) { return {a.x - b.x, a.y - b.y}; }
  friend RealPoint operator*(RealPoint p, double factor) { return {p.x * factor, p.y * factor}; }
  friend bool operator==(const RealPoint&, const RealPoint&) = default;
};

constexpr RealPoint ToReal(Point p) { return {1.0 * p.x, 1.0 * p.y}; }

inline double Dot(RealPoint a, RealPoint b) { return a.x * b.x + a.y * b.y; }
inline double Cross(RealPoint a, RealPoint b) { return a.x * b.y - a.y * b.x; }
// From one step to another, in radians; positive is clockwise on the screen.
inline double Turn(RealPoint from, RealPoint to) { return std::atan2(Cross(from, to), Dot(from, to)); }

struct RealRect {
  double left = 0;
  double top = 0;
  double right = 0;
  double bottom = 0;

  double width() const { return right - left; }
  double height() const { return bottom - top; }
  RealPoint centre() const { return {(left + right) / 2, (top + bottom) / 2}; }

  friend bool operator==(const RealRect&, const RealRect&) = default;
};

// Turns, flips or scales steps: what becomes of one to the right, and of one down.
struct LinearMap {
  RealPoint right{1, 0};
  RealPoint down{0, 1};

  RealPoint operator()(RealPoint step) const { return right * step.x + down * step.y; }
  RealPoint About(RealPoint pivot, RealPoint p) const { return pivot + (*this)(p - pivot); }
};

}  // namespace platform
