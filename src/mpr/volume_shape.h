#pragma once

#include <array>
#include <cstdint>

#include "display/instance/image_instance_stack.h"
#include "include/components/vector.h"
#include "include/engine/records.h"
#include "mpr/view.h"
#include "stack/images/hybrid.h"

namespace NUV_image {

// How the images of a stack make a volume, and where that lies in the patient. Its axes are those of the
// views; along z it begins at the lowest image, in whichever order they come.
class VolumeShape {
 public:
  // Borrows the image set.
  explicit VolumeShape(const TgbImageInstanceStack& images);

  // The size of a voxel in mm. Where the images don't tell it, the first has 0 and the second answers 1.
  const components::Vector& spacing() const { return spacing_; }
  double GetSpacing(VolumeAxis axis) const { return spacing_[axis] > 0 ? spacing_[axis] : 1; }
  // In voxels. It is wider or higher than an image where the images slide.
  std::int32_t GetSize(VolumeAxis axis) const { return size_[axis]; }
  // Whether z rises with the image index.
  bool IsSliceOrderPositive() const { return rises_; }

  // Whether the images also step along x or y, as those of a tilted gantry do.
  bool HasSlidingImages() const { return slide_ != components::Vector{}; }
  // In mm, along x and y: from an image to the one above it, and to the lowest from the volume's edge.
  const components::Vector& slide() const { return slide_; }
  const components::Vector& margin() const { return margin_; }

  // In mm from the centre of the lowest image's first pixel, wherever a tandem has shifted that.
  components::Vector PointInPatient(const components::Vector& p) const {
    return origin_ + DirectionInPatient(p - GetFrameShift());
  }
  components::Vector DirectionInPatient(const components::Vector& v) const {
    return axes_[kAxisX] * v[kAxisX] + axes_[kAxisY] * v[kAxisY] + axes_[kAxisZ] * v[kAxisZ];
  }

  // The box in which partners line their volumes up, and in which points are told. Its centre counts along
  // the patient's axes that are nearest to the volume's.
  VolumeBoxRecord Box() const;

 private:
  components::Vector GetFrameShift() const;
  void MakeRoomForSliding(const components::Vector& slide, std::int32_t steps);

  const ndl::TanHybridImageShift& frame_shift_;
  const platform::Size frame_size_;
  std::array<std::int32_t, 3> size_;
  components::Vector spacing_;
  components::Vector slide_{};
  components::Vector margin_{};
  components::Vector origin_;
  std::array<components::Vector, 3> axes_;
  bool rises_;
};

}  // namespace NUV_image
