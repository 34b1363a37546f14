#include "listener/mpr/volume_tracks.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace NUV_image {
namespace {

// So that a way of exactly so many slices doesn't lose one to rounding.
constexpr double kSliceTolerance = 0.000001;
constexpr double kUnlimited = std::numeric_limits<double>::max();

}  // namespace

VolumeTracks::VolumeTracks(TgbImageInstanceStack& images)
    : volume_(images),
      slices_{0, images.GetModule().GetImageCount()},
      partner_extents_{kUnlimited, kUnlimited, kUnlimited},
      tracks_{SlabTrack(volume_.GetSpacing(kAxisZ)), SlabTrack(volume_.GetSpacing(kAxisY)),
              SlabTrack(volume_.GetSpacing(kAxisX))} {}

// How far it reaches can have changed since: the engine makes room for a partner too.
SlabTrack& VolumeTracks::operator[](MprView view) {
  tracks_[view].SetExtent(ExtentOf(view));
  return tracks_[view];
}

double VolumeTracks::ExtentOf(MprView view) const {
  const VolumeAxis axis = kViewAxes[view].normal;
  const std::int32_t voxels = axis == kAxisZ ? slices_.count : volume_.shape().GetSize(axis);
  return std::min(voxels * volume_.GetSpacing(axis), partner_extents_[view]);
}

void VolumeTracks::StartOver() {
  slices_ = {0, volume_.GetModule().GetImageCount()};
  for (SlabTrack& track : tracks_) track.SetSlab({0, track.spacing()});
}

void VolumeTracks::ForgetPartner() {
  partner_extents_.fill(kUnlimited);
  for (SlabTrack& track : tracks_) track.SetPartnerSpacing(track.spacing());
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
    SlabTrack& track = (*this)[view];
    if (!track.Contains(positions[view])) return;
    track.MoveTo(positions[view]);
  }
}

void VolumeTracks::MoveToward(const TgbTriangulationPoint& point) {
  const auto positions = PositionsAt(point);
  for (const MprView view : kOrthogonalViews) (*this)[view].MoveTo(positions[view]);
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
  return true;
}

}  // namespace NUV_image
