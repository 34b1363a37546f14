#pragma once

#include "include/engine/records.h"
#include "listener/mpr/slab_track.h"
#include "mpr/volume_shape.h"

namespace NUV_image {

// The listener's own account of the volume: how far it reaches, and where its three slabs are.
class VolumeTracks {
 public:
  // Borrows the image set and the module.
  explicit VolumeTracks(const TgbImageInstanceStack& images);

  SlabTrack& operator[](MprView view);
  const SlabTrack& operator[](MprView view) const { return tracks_[view]; }
  ByOrthogonalView<components::Slab> slabs() const;

  const VolumeShape& shape() const { return volume_; }
  // Where the three slabs cross.
  TgbTriangulationPoint GetPoint() const;
  // Through z, then y, then x, for as long as the point lies within the volume.
  void MoveTo(const TgbTriangulationPoint& point);
  // As near as each can get.
  void MoveToward(const TgbTriangulationPoint& point);

  // Thin slabs in the middle of the images.
  void StartOver();
  // With blank slices, whole ones, that make z also span a partner's. Answers whether that changes them.
  bool ExtendSlices(double centre, double extent);
  SliceRange slices() const { return slices_; }
  // Along x and y the slabs stay inside a narrower partner.
  void SetPartnerExtent(MprView view, double extent) { partner_extents_[view] = extent; }
  // Slabs that are beyond the images go to the nearest one. False without a partner.
  bool ForgetPartner();

 private:
  SliceRange OwnSlices() const { return {0, volume_.GetSizeWithoutPartner(kAxisZ)}; }
  ByOrthogonalView<double> PositionsAt(const TgbTriangulationPoint& point) const;

  const VolumeShape volume_;
  SliceRange slices_;
  ByOrthogonalView<double> partner_extents_;
  ByOrthogonalView<SlabTrack> tracks_;
};

}  // namespace NUV_image
