/*
 * Holds the three slabs of a volume that a partner can change: blank slices lengthen it along z,
 * and a narrower partner limits it along x and y. Access through the non-const operator[] renews a
 * slab's reach first, so code that moves slabs should go that way. Slab positions count from the
 * middle of the images, points from the volume's own origin, and GetPoint and PositionsAt convert
 * between the two.
 */
#include "listener/mpr/volume_tracks.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

namespace NUV_image {
namespace {

// So that a way of exactly so many slices doesn't lose one to the fixed point in which it was told.
constexpr double kSliceTolerance = 0.01;
// Loses every std::min against a real size, and also marks that no partner has set an extent.
constexpr double kUnlimited = std::numeric_limits<double>::max();

}  // namespace

// The tracks are indexed by view, so they must stand in the order of MprView: z, y, x. slices_ is
// worked out from volume_, which has to be declared before it.
VolumeTracks::VolumeTracks(const TgbImageInstanceStack& images)
    : volume_(images),
      slices_(OwnSlices()),
      partner_extents_{kUnlimited, kUnlimited, kUnlimited},
      tracks_{SlabTrack(volume_.GetSpacing(kAxisZ)), SlabTrack(volume_.GetSpacing(kAxisY)),
              SlabTrack(volume_.GetSpacing(kAxisX))} {}

// How far it reaches can have changed since: the engine makes room for a partner too.
SlabTrack& VolumeTracks::operator[](MprView view) {
  const VolumeAxis axis = kViewAxes[view].normal;
  const std::int32_t voxels = axis == kAxisZ ? slices_.count : volume_.GetSize(axis);
  tracks_[view].SetReach(-volume_.GetImagesOffset(slices_)[axis],
                         std::min(voxels * volume_.GetSpacing(axis), partner_extents_[view]));
  return tracks_[view];
}

void VolumeTracks::StartOver() {
  slices_ = OwnSlices();
  for (SlabTrack& track : tracks_) track.SetSlab({0, track.spacing()});
}

// An x extent that was never set means there is no partner. The reach is set here by hand, from
// the size without a partner, because operator[] would ask for the present size, which can still
// include room for one. Giving a track its own spacing turns its scale back to 1.
bool VolumeTracks::ForgetPartner() {
  if (partner_extents_[kSagittalView] == kUnlimited) return false;
  partner_extents_.fill(kUnlimited);
  slices_ = OwnSlices();
  for (const MprView view : kOrthogonalViews) {
    const VolumeAxis axis = kViewAxes[view].normal;
    SlabTrack& track = tracks_[view];
    track.SetPartnerSpacing(track.spacing());
    track.SetReach(0, volume_.GetSizeWithoutPartner(axis) * track.spacing());
    track.MoveTo(track.slab().position);
  }
  return true;
}

ByOrthogonalView<components::Slab> VolumeTracks::slabs() const {
  ByOrthogonalView<components::Slab> slabs;
  std::ranges::transform(tracks_, slabs.begin(), &SlabTrack::slab);
  return slabs;
}

TgbTriangulationPoint VolumeTracks::GetPoint() const {
  components::Vector place = volume_.GetMiddle();
  for (const MprView view : kOrthogonalViews) place[kViewAxes[view].normal] += tracks_[view].slab().position;
  return {place[kAxisX], place[kAxisY], place[kAxisZ]};
}

ByOrthogonalView<double> VolumeTracks::PositionsAt(const TgbTriangulationPoint& point) const {
  const components::Vector way = components::Vector{point.x, point.y, point.z} - volume_.GetMiddle();
  ByOrthogonalView<double> positions;
  for (const MprView view : kOrthogonalViews) positions[view] = way[kViewAxes[view].normal];
  return positions;
}

// Stops at the first axis on which the point lies outside, and the slabs before it stay moved: a
// point that fits along z but not y moves the axial slab alone.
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

// For example, 50 images 2 mm apart and a partner 120 mm long, centred 10 mm below our middle: its
// middle is at slice 20, it runs from -10 to 50, and the range becomes 60 slices from -10 on, the
// first ten blank. A partner that lies within our images adds none.
bool VolumeTracks::ExtendSlices(double centre, double extent) {
  // In slices from the lowest image.
  const double spacing = volume_.GetSpacing(kAxisZ);
  const std::int32_t images = OwnSlices().count;
  const double middle = (centre - volume_.GetMiddle()[kAxisZ]) / spacing + images / 2.0;
  const double first = std::min(middle - extent / spacing / 2, 0.0);
  const double end = std::max(middle + extent / spacing / 2, 1.0 * images);

  const std::int32_t count = platform::Truncate(end - first + kSliceTolerance);
  // The tolerance goes outward here as well: -9.995 becomes -10, not -9.
  const SliceRange wanted{platform::Truncate(first - kSliceTolerance), count};
  // Too many slices leave the old range in place and answer false, as the exchange is then not
  // reached.
  return count <= SliceRange::kMostSlices && std::exchange(slices_, wanted) != wanted;
}

}  // namespace NUV_image
