#pragma once

#include "include/engine/records.h"
#include "listener/mpr/slab_track.h"
#include "mpr/instance.h"

namespace NUV_image {

// The listener's own account of the volume: how far it reaches, and where its three slabs are.
class VolumeTracks {
 public:
  // Borrows the image set and the module.
  explicit VolumeTracks(TgbImageInstanceStack& images);

  SlabTrack& operator[](MprView view);
  const SlabTrack& operator[](MprView view) const { return tracks_[view]; }
  ByOrthogonalView<components::Slab> slabs() const;

  // By axis, in the mm of a point.
  std::array<double, 3> GetMiddle() const { return volume_.GetMiddle(slices_); }
  // Where the three slabs cross.
  TgbTriangulationPoint GetPoint() const;
  // Through z, then y, then x, for as long as the point lies within the volume.
  void MoveTo(const TgbTriangulationPoint& point);
  // As near as each can get.
  void MoveToward(const TgbTriangulationPoint& point);

  // Thin slabs in the middle of the images.
  void StartOver();
  // Adds blank slices, whole ones, until z also spans a partner's. Answers whether there are more now.
  bool ExtendSlices(double centre, double extent);
  SliceRange slices() const { return slices_; }
  // Along x and y the slabs stay inside a narrower partner.
  void SetPartnerExtent(MprView view, double extent) { partner_extents_[view] = extent; }
  void ForgetPartner();

 private:
  double ExtentOf(MprView view) const;
  ByOrthogonalView<double> PositionsAt(const TgbTriangulationPoint& point) const;

  const TgbMPRInstance volume_;
  SliceRange slices_;
  ByOrthogonalView<double> partner_extents_;
  ByOrthogonalView<SlabTrack> tracks_;
};

}  // namespace NUV_image
