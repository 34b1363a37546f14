/*
 * Does arithmetic on points and directions by value: arguments stay as they are, and results can
 * be chained.
 */
#pragma once

#include <array>
#include <cmath>

namespace components {

// Unscoped, so that the names index the array without a cast.
enum Axis { kX, kY, kZ };

// A point or a direction in space, indexed by `Axis`.
struct Vector : std::array<double, 3> {
  friend Vector operator+(const Vector& a, const Vector& b) {
    return {a[kX] + b[kX], a[kY] + b[kY], a[kZ] + b[kZ]};
  }
  friend Vector operator-(const Vector& a, const Vector& b) { return a + b * -1; }
  friend Vector operator*(const Vector& a, double factor) {
    return {a[kX] * factor, a[kY] * factor, a[kZ] * factor};
  }
  // Axis by axis.
  friend Vector operator/(const Vector& a, const Vector& b) {
    // Zeros in `b` aren't caught: they give infinity or NaN.
    return {a[kX] / b[kX], a[kY] / b[kY], a[kZ] / b[kZ]};
  }
};

inline Vector UnitVector(Axis axis) { return {1.0 * (axis == kX), 1.0 * (axis == kY), 1.0 * (axis == kZ)}; }
inline double Length(const Vector& v) { return std::hypot(v[kX], v[kY], v[kZ]); }
inline double Dot(const Vector& a, const Vector& b) { return a[kX] * b[kX] + a[kY] * b[kY] + a[kZ] * b[kZ]; }
// The order counts: x cross y is z, y cross x is -z. Parallel vectors give zero, which has no
// direction.
inline Vector Cross(const Vector& a, const Vector& b) {
  return {a[kY] * b[kZ] - a[kZ] * b[kY], a[kZ] * b[kX] - a[kX] * b[kZ], a[kX] * b[kY] - a[kY] * b[kX]};
}

}  // namespace components
