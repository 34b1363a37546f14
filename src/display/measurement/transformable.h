#pragma once

#include <cmath>

#include "platform/real_geometry.h"

namespace NUV_image_impl {

// The changes of a view that measurements follow, for a `Self` with a `Transform(const LinearMap&)`.
template <typename Self>
class Transformable {
 public:
  bool RotateLeft() { return Apply({{0, -1}, {1, 0}}); }
  bool RotateRight() { return Apply({{0, 1}, {-1, 0}}); }
  bool FlipHorizontal() { return Apply({{-1, 0}, {0, 1}}); }
  bool FlipVertical() { return Apply({{1, 0}, {0, -1}}); }
  // The sign of a factor doesn't count. 0 is refused, as is what isn't a finite number.
  bool Scale(double factor) { return Stretch(factor, factor); }
  bool ScaleHorizontally(double factor) { return Stretch(factor, 1); }
  bool ScaleVertically(double factor) { return Stretch(1, factor); }

 private:
  bool Stretch(double x, double y) {
    return std::isnormal(x) && std::isnormal(y) && Apply({{std::abs(x), 0}, {0, std::abs(y)}});
  }
  bool Apply(const platform::LinearMap& map) { return static_cast<Self*>(this)->Transform(map); }
};

}  // namespace NUV_image_impl
