// The points of shutters and of graphics: x is a column, y a row.
#pragma once

#include <span>
#include <vector>

#include "module/collection.h"

namespace ndl_impl {

// An aggregate, which is what lets `Set` assign from `{new_x, new_y}`; a constructor declared here
// could break that and braces elsewhere.
template <typename T>
struct Tan2DPoint {
  T GetX() const { return x; }
  T GetY() const { return y; }
  void Get(T& out_x, T& out_y) const {
    out_x = x;
    out_y = y;
  }
  void SetX(T new_x) { x = new_x; }
  void SetY(T new_y) { y = new_y; }
  void Set(T new_x, T new_y) { *this = {new_x, new_y}; }
  void Assign(const Tan2DPoint& other) { *this = other; }
  bool Equals(const Tan2DPoint& other) const { return *this == other; }
  bool NotEquals(const Tan2DPoint& other) const { return *this != other; }

  friend bool operator==(const Tan2DPoint&, const Tan2DPoint&) = default;

  // The zeros also give `Insert` its point (0, 0).
  T x = 0;
  T y = 0;
};

// An index outside the list throws `std::out_of_range`.
template <typename T>
class Tan2DPointSet {
 public:
  using Point = Tan2DPoint<T>;

  Tan2DPointSet() = default;
  // Copies the points, so the span may end after the call.
  explicit Tan2DPointSet(std::span<const Point> points) : points_(points.begin(), points.end()) {}

  bool IsEmpty() const { return points_.empty(); }
  std::int32_t Count() const { return static_cast<std::int32_t>(points_.size()); }
  // The reference holds until the list changes its size, as the points lie in a vector.
  Point& At(std::size_t index) { return points_[ItemPlace(index, points_.size())]; }
  // On an empty list index 0 is already outside, so this throws too.
  Point& Front() { return At(0); }
  // On an empty list `size() - 1` wraps round to the largest index, which is refused like any
  // other outside the list.
  Point& Back() { return At(points_.size() - 1); }
  const Point& At(std::size_t index) const { return points_[ItemPlace(index, points_.size())]; }
  const Point& Front() const { return At(0); }
  const Point& Back() const { return At(points_.size() - 1); }
  // Iteration is read-only; points are changed through `At`, `Front`, `Back` or the result of
  // `Insert`.
  auto begin() const { return points_.begin(); }
  auto end() const { return points_.end(); }

  // A new point (0, 0) before `index`.
  Point& Insert(std::int32_t index) {
    // The reference to the new point lets the caller fill it in, but the next insertion or removal
    // may invalidate it.
    return *points_.emplace(begin() + InsertionPlace(index, points_.size()));
  }
  // Later points move down by one, so their indices change.
  void Erase(std::int32_t index) { points_.erase(begin() + ErasurePlace(index, points_.size())); }
  void Clear() { points_.clear(); }

  friend bool operator==(const Tan2DPointSet&, const Tan2DPointSet&) = default;

 private:
  std::vector<Point> points_;
};

}  // namespace ndl_impl

namespace ndl {

template <typename T>
using i2D_POINT = ndl_impl::Tan2DPoint<T>;
template <typename T>
using i2D_POINT_SET = ndl_impl::Tan2DPointSet<T>;

}  // namespace ndl
