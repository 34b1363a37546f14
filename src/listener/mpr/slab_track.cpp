#include "listener/mpr/slab_track.h"

#include <algorithm>
#include <cmath>

namespace NUV_image {
namespace {

constexpr double kTolerance = 0.00001;

}  // namespace

bool SlabTrack::Holds(const components::Slab& slab) const {
  return std::abs(slab.position) + slab.thickness / 2 < extent_ / 2 + kTolerance;
}

void SlabTrack::SetPartnerSpacing(double spacing) {
  if (spacing > 0) scale_ = spacing / spacing_;
}

bool SlabTrack::Move(double step) {
  if (!Holds({slab_.position + step, slab_.thickness})) return false;
  slab_.position += step;
  return true;
}

void SlabTrack::Thicken(double voxels) {
  const double thickness = slab_.thickness + voxels * spacing_ * scale_;
  if (Holds({slab_.position, thickness})) slab_.thickness = std::max(thickness, spacing_);
}

bool SlabTrack::MoveTo(double position) {
  if (!Holds({position, 0})) return false;
  const double outermost_voxel = std::max(extent_ - spacing_, 0.0) / 2;
  slab_.position = std::clamp(position, -outermost_voxel, outermost_voxel);
  slab_.thickness = std::min(slab_.thickness, extent_ - 2 * std::abs(slab_.position));
  return true;
}

}  // namespace NUV_image
