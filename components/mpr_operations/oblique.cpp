/*
 * Places a picture, turned by an angle about one axis, in a volume and finds the voxels behind its
 * pixels. `Of` starts from a base view, turns its three directions and keeps right and up one
 * pixel long. PixelAt makes a point in the volume from picture coordinates. Pixels builds the
 * whole grid on it, and VoxelBehind searches the slab around such a point.
 */
#include "components/mpr_operations/oblique.h"

#include <numbers>

#include "components/mpr_operations/orthogonal.h"

namespace mpr_operations {
namespace {

using namespace sampling;

// So that a ray meets also the voxels of which it only cuts a corner.
constexpr std::int32_t kProbesPerLayer = 4;

// What a turn about an axis moves: `from` swings toward `to`.
constexpr struct { Axis from, to; } kTurns[] = {{kZ, kY}, {kZ, kX}, {kX, kY}};

// The part of `v` along `axis` stays as it is. Turning the unit vector of x by 90 degrees about z,
// where x swings toward y, gives a = 1 and b = 0, and so the unit vector of y.
Vector Turned(Vector v, Axis axis, double degrees) {
  const auto [from, to] = kTurns[axis];
  const double angle = degrees * std::numbers::pi / 180, a = v[from], b = v[to];
  v[from] = a * std::cos(angle) - b * std::sin(angle);
  v[to] = a * std::sin(angle) + b * std::cos(angle);
  return v;
}

// How many pixels the picture has along `side`, an axis of its base view.
std::int32_t Extent(const Volume& volume, Axis axis, Axis side) {
  if (side == axis) return volume.size()[side];
  const auto [from, to] = kTurns[axis];
  const double a = volume.size()[from] * volume.spacing()[from], b = volume.size()[to] * volume.spacing()[to];
  // Takes the diagonal of the two axes that turn, so the size doesn't depend on the angle. With
  // 300 and 400 voxels of spacing 1 it is 500 pixels.
  return platform::Truncate(std::sqrt(a * a + b * b) / volume.spacing()[side]);
}

Index NearestVoxel(const Volume& volume, const Vector& point) {
  const Vector place = volume.PointInSlices(point) / volume.spacing();
  Index voxel;
  for (const Axis axis : {kX, kY, kZ}) {
    // Rounding down keeps points before the first voxel outside: -0.7 becomes -0.2 and then -1,
    // where cutting the fraction alone would give 0.
    voxel[axis] = platform::Truncate(std::floor(place[axis] + 0.5));
  }
  return voxel;
}

}  // namespace

std::optional<ObliqueView> ObliqueView::Of(const Volume& volume, const components::ObliquePlane& plane) {
  // The base is checked before it is used as an index, which the order of these tests ensures.
  if (plane.axis > kZ || plane.base >= std::size(kViews) || plane.axis == kViews[plane.base].across ||
      !std::isfinite(plane.degrees + plane.slab.position)) {
    return std::nullopt;
  }
  const ViewAxes base = kViews[plane.base];
  const auto axis = static_cast<Axis>(plane.axis);
  const auto turned = [&](Axis along) { return Turned(UnitVector(along), axis, plane.degrees); };
  ObliqueView view;
  view.axis_ = axis;
  view.size_ = {Extent(volume, axis, base.right), Extent(volume, axis, base.vertical)};
  // The position shifts the centre along the base view's own direction, not along the turned
  // normal.
  view.centre_ = volume.Centre() + UnitVector(base.across) * plane.slab.position;
  view.right_ = turned(base.right) * volume.spacing()[base.right];
  // Along y the voxels count downward in the picture, so up is the negative direction.
  view.up_ = turned(base.vertical) * volume.spacing()[base.vertical] * (base.vertical == kY ? -1 : 1);
  view.normal_ = turned(base.across);
  view.thickness_ = plane.slab.thickness;
  view.top_first_ = axis == kZ && base.across == kY;
  return volume.CanFill(view.size_) ? std::optional(view) : std::nullopt;
}

Plane ObliqueView::Pixels() const {
  const bool mirrored = axis_ == kY;
  // Starts in the middle of a corner pixel. A mirrored picture 500 wide begins at 499.5 and steps
  // back by one pixel per column.
  Plane plane = PixelAt(mirrored ? size_.width - 0.5 : 0.5, top_first_ ? size_.height - 0.5 : 0.5);
  plane.size = size_;
  plane.next_column = right_ * (mirrored ? -1 : 1);
  plane.next_row = up_ * (top_first_ ? -1 : 1);
  return plane;
}

Plane ObliqueView::PixelAt(double u, double v) const {
  const Vector point = centre_ + right_ * (u - size_.width / 2.0) + up_ * (v - size_.height / 2.0);
  return {{1, 1}, point, right_, up_, normal_, thickness_};
}

std::optional<Index> VoxelBehind(const Volume& volume, const Plane& plane) {
  const Layers layers(volume, plane);
  // Half the slab to either side: 5 layers give (5 - 1) * 4 / 2 = 8, so the probes run from -8 to
  // 8 and reach 2 layers each way.
  const std::int32_t reach =
      volume.mode() == SlabMode::kMaximum ? (layers.count - 1) * kProbesPerLayer / 2 : 0;
  std::optional<Index> brightest;
  std::optional<std::int32_t> highest;
  for (std::int32_t probe = -reach; probe <= reach; ++probe) {
    const Index voxel = NearestVoxel(volume, plane.first + layers.step * (1.0 * probe / kProbesPerLayer));
    // An empty optional is less than any value, so the first value found is taken. Of equal values
    // the first one along the ray stays.
    if (const auto value = volume.ValueAt(voxel); value > highest) {
      highest = value;
      brightest = voxel;
    }
  }
  return brightest;
}

}  // namespace mpr_operations
