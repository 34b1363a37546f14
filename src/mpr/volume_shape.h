#pragma once

#include <array>
#include <cstdint>

#include "display/instance/image_instance_stack.h"
#include "include/components/vector.h"
#include "include/engine/records.h"
#include "mpr/view.h"
#include "stack/images/hybrid.h"

namespace NUV_image {

// The places along z that a volume has, counted from its lowest image. There can be more of them than images,
// so that two viewers span the same length.
struct SliceRange {
  bool operator==(const SliceRange&) const = default;

  // The components take no more.
  static constexpr std::int32_t kMostSlices = 32767;

  std::int32_t base = 0;  // 0 or less
  std::int32_t count = 0;
};

// How the images of a stack make a volume, and where that lies in the patient. Its axes are those of the
// views; along z it begins at the lowest image, in whichever order they come.
class VolumeShape {
 public:
  // Borrows the image set. Without `meets_partner` there is never room for one.
  explicit VolumeShape(const TgbImageInstanceStack& images, bool meets_partner = true);

  // The size of a voxel in mm. Where the images don't tell it, the first has 0 and the second answers 1.
  const components::Vector& spacing() const { return spacing_; }
  double GetSpacing(VolumeAxis axis) const { return spacing_[axis] > 0 ? spacing_[axis] : 1; }
  // In voxels. It is wider or higher than an image where the images slide, and for a partner: its middle is
  // then where the partner's is.
  std::int32_t GetSize(VolumeAxis axis) const;
  std::int32_t GetSizeWithoutPartner(VolumeAxis axis) const { return size_[axis]; }
  // Whether z rises with the image index.
  bool IsSliceOrderPositive() const { return rises_; }

  // Whether the images leave room in it. Those of a tilted gantry also step along x or y.
  bool HasRoom() const { return slide_ != components::Vector{} || GetShift() != components::Vector{}; }
  // In mm, along x and y: from an image to the one above it, and to the lowest from the volume's edge.
  const components::Vector& slide() const { return slide_; }
  components::Vector GetMargin() const;
  // From the middle of a volume with those slices to that of its images, in mm. Only the room for a partner
  // parts the two.
  components::Vector GetImagesOffset(SliceRange range) const;

  // In mm from the centre of the lowest image's first pixel.
  components::Vector PointInPatient(const components::Vector& p) const {
    return origin_ + DirectionInPatient(p);
  }
  components::Vector DirectionInPatient(const components::Vector& v) const {
    return axes_[kAxisX] * v[kAxisX] + axes_[kAxisY] * v[kAxisY] + axes_[kAxisZ] * v[kAxisZ];
  }

  // Of the images: the place from which points are told. It counts along the volume's axes, in mm from the
  // patient's origin.
  components::Vector GetMiddle() const;
  // The box in which partners line their volumes up, with its centre in the same mm.
  VolumeBoxRecord Box() const;

 private:
  // How far the room for a partner moves the images off the middle: in mm along x and y, by whole voxels.
  components::Vector GetShift() const;
  void MakeRoomForSliding(const components::Vector& slide, std::int32_t steps);

  const ndl::TanHybridImageShift* const shift_;
  std::array<std::int32_t, 3> size_;
  components::Vector spacing_;
  components::Vector slide_{};
  components::Vector margin_{};
  components::Vector origin_;
  std::array<components::Vector, 3> axes_;
  bool rises_;
};

}  // namespace NUV_image
