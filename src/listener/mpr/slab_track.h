#pragma once

#include "include/components/mpr_operations.h"

namespace NUV_image {

// The slab of one view on its way through the volume, as the mouse drives it. Lengths are in mm, and
// positions count from the middle of the images.
class SlabTrack {
 public:
  // One voxel thick, in the middle. It can't move before it has a reach.
  explicit SlabTrack(double spacing) : spacing_(spacing), slab_{0, spacing} {}

  const components::Slab& slab() const { return slab_; }
  void SetSlab(const components::Slab& slab) { slab_ = slab; }
  double spacing() const { return spacing_; }
  void SetReach(double middle, double extent) {
    middle_ = middle;
    extent_ = extent;
  }

  // Coupled viewers go at one pace, that of the partner's voxels: so many of ours.
  double scale() const { return scale_; }
  void SetPartnerSpacing(double spacing);

  // What of a step there is room for.
  double Room(double step) const;
  void Move(double step) { slab_.position += step; }
  // By as many as there is room for.
  void Thicken(double voxels);
  bool Contains(double position) const;
  // Or to the end that is nearest to it. The slab gets thinner to get there.
  void MoveTo(double position);

  // What a pixel of the mouse's way, or a notch of its wheel, moves the slab by.
  double step() const { return spacing_ * scale_ / 2; }

 private:
  double OffMiddle() const { return slab_.position - middle_; }

  double spacing_;
  double middle_ = 0;
  double extent_ = 0;
  double scale_ = 1;
  components::Slab slab_;
};

}  // namespace NUV_image
