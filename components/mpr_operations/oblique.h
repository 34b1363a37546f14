#pragma once

#include <optional>

#include "components/sampling/reslice.h"
#include "include/components/mpr_operations.h"

namespace mpr_operations {

// Where a turned view lies in a volume.
class ObliqueView {
 public:
  // Nothing for an axis that doesn't lie in the base view, and for a picture too large to be meant.
  static std::optional<ObliqueView> Of(const sampling::Volume& volume, const components::ObliquePlane& plane);

  platform::Size size() const { return size_; }
  sampling::Axis axis() const { return axis_; }

  // Its pixels in the order that they have in memory.
  sampling::Plane Pixels() const;
  // A single pixel, so far from the left and the bottom edge of the picture.
  sampling::Plane PixelAt(double u, double v) const;

 private:
  ObliqueView() = default;

  sampling::Axis axis_;
  platform::Size size_;
  sampling::Vector centre_;
  sampling::Vector right_;  // one pixel long
  sampling::Vector up_;     // one pixel long
  sampling::Vector normal_;
  double thickness_;
  bool top_first_;
};

// The voxel on the ray through the first pixel of `plane`: in the mode `kMaximum` the brightest of the slab,
// else the one in the plane itself.
std::optional<sampling::Index> VoxelBehind(const sampling::Volume& volume, const sampling::Plane& plane);

}  // namespace mpr_operations
