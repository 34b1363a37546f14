#include "listener/mpr/volume_tracks.h"

#include <algorithm>
#include <cmath>

namespace NUV_image {
namespace {

// So that a way of exactly so many slices doesn't lose one to rounding.
constexpr double kSliceTolerance = 0.000001;

}  // namespace

VolumeTracks::VolumeTracks(TgbImageInstanceStack& images)
    : volume_(images),
      slices_{0, images.GetModule().GetImageCount()},
      tracks_{TrackOf(kAxialView), TrackOf(kCoronalView), TrackOf(kSagittalView)} {}

SlabTrack VolumeTracks::TrackOf(MprView view) const {
  const VolumeAxis axis = kViewAxes[view].normal;
  return {volume_.GetSpacing(axis), volume_.shape().GetSize(axis) * volume_.GetSpacing(axis)};
}

ByOrthogonalView<components::Slab> VolumeTracks::slabs() const {
  ByOrthogonalView<components::Slab> slabs;
  std::ranges::transform(tracks_, slabs.begin(), &SlabTrack::slab);
  return slabs;
}

TgbTriangulationPoint VolumeTracks::GetPoint() const {
  std::array place = GetMiddle();
  for (const MprView view : kOrthogonalViews) place[kViewAxes[view].normal] += tracks_[view].slab().position;
  return {place[kAxisX], place[kAxisY], place[kAxisZ]};
}

ByOrthogonalView<double> VolumeTracks::PositionsAt(const TgbTriangulationPoint& point) const {
  const std::array place{point.x, point.y, point.z}, middle = GetMiddle();
  ByOrthogonalView<double> positions;
  for (const MprView view : kOrthogonalViews) {
    const VolumeAxis axis = kViewAxes[view].normal;
    positions[view] = place[axis] - middle[axis];
  }
  return positions;
}

void VolumeTracks::MoveTo(const TgbTriangulationPoint& point) {
  const auto positions = PositionsAt(point);
  for (const MprView view : kOrthogonalViews) {
    if (!tracks_[view].Contains(positions[view])) return;
    tracks_[view].MoveTo(positions[view]);
  }
}

void VolumeTracks::MoveToward(const TgbTriangulationPoint& point) {
  const auto positions = PositionsAt(point);
  for (const MprView view : kOrthogonalViews) tracks_[view].MoveTo(positions[view]);
}

bool VolumeTracks::ExtendSlices(double centre, double extent) {
  // In slices from the lowest one that there is now.
  const double spacing = volume_.GetSpacing(kAxisZ);
  const double middle = (centre - GetMiddle()[kAxisZ]) / spacing + slices_.count / 2.0;
  const double first = std::min(middle - extent / spacing / 2, 0.0);
  const double end = std::max(middle + extent / spacing / 2, 1.0 * slices_.count);

  const std::int32_t count = platform::Truncate(end - first + kSliceTolerance);
  if (count == slices_.count || count > SliceRange::kMostSlices) return false;
  slices_ = {slices_.base + platform::Truncate(first - kSliceTolerance), count};
  tracks_[kAxialView].SetExtent(count * spacing);
  return true;
}

}  // namespace NUV_image
