/*
 * Keeps one slab inside a reach of extent_ mm around middle_, whether it is moved or thickened.
 * The limits are those of the last SetReach, which must therefore come before Room, Thicken,
 * Contains and MoveTo.
 */
#include "listener/mpr/slab_track.h"

#include <algorithm>
#include <cmath>

#include "include/engine/fixed_point.h"

namespace NUV_image {
namespace {

constexpr double kTolerance = 0.00001;
// In voxels: what the rounded positions of images can make of one place in two volumes.
constexpr double kSamePlace = 0.05;

}  // namespace

// With 0.5 mm here and 1 mm there the scale is 2. A spacing of 0 or less leaves it alone.
void SlabTrack::SetPartnerSpacing(double spacing) {
  if (spacing <= 0) return;
  // It comes as a fixed-point number.
  scale_ = std::abs(spacing - spacing_) < 1 / kFixedPointOne ? 1 : spacing / spacing_;
}

// With an extent of 100, a thickness of 10 and the slab 40 above the middle, a step of 10 is cut
// to 5, while one of -10 passes whole.
double SlabTrack::Room(double step) const {
  const double way_gone = std::copysign(1, step) * OffMiddle();
  const double room = std::max((extent_ - slab_.thickness) / 2 - way_gone, 0.0);
  return std::abs(step) < room + kTolerance ? step : std::copysign(room, step);
}

// A slab grows to both sides, so being off the middle costs room twice. Negative voxels thin it,
// down to one voxel of ours.
void SlabTrack::Thicken(double voxels) {
  const double voxel = spacing_ * scale_;
  const double room = extent_ - 2 * std::abs(OffMiddle()) - slab_.thickness;
  const double whole = std::floor((room + kTolerance) / voxel);
  slab_.thickness = std::max(slab_.thickness + std::min(voxels, whole) * voxel, spacing_);
}

bool SlabTrack::Contains(double position) const {
  return std::abs(position - middle_) < extent_ / 2 + kTolerance;
}

void SlabTrack::MoveTo(double position) {
  const double outermost_voxel = std::max(extent_ - spacing_, 0.0) / 2;
  position = std::clamp(position, middle_ - outermost_voxel, middle_ + outermost_voxel);
  // Skipping tiny differences keeps rounding from shifting a slab that is already there.
  if (std::abs(position - slab_.position) > kSamePlace * spacing_) slab_.position = position;
  slab_.thickness = std::min(slab_.thickness, extent_ - 2 * std::abs(OffMiddle()));
}

}  // namespace NUV_image
