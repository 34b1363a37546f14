/*
 * Derives from an image set's geometry the voxel grid its images fill and where that grid lies in
 * the patient. The constructor settles axes, origin, size and spacing, and adds room for images
 * that step sideways. The room for a partner isn't stored: GetShift reads the borrowed shift at
 * each call, and GetSize, GetMargin, GetImagesOffset and Box build on it.
 */
#include "mpr/volume_shape.h"

#include <algorithm>
#include <cmath>

#include "mpr/view_orientation.h"
#include "stack/images/volume.h"
#include "stack/instance_stack.h"

namespace NUV_image {

using components::Vector;

VolumeShape::VolumeShape(const TgbImageInstanceStack& images, bool meets_partner)
    : shift_(meets_partner ? &images.GetImageSet()->imageSet().hybridShift() : nullptr),
      rises_(TgbViewImageOrientation(*images.GetImageSet(), 0).IsSliceOrderPositive()) {
  const TgbImageInstanceModule& module = images.GetModule();
  size_ = {module.GetColumns(), module.GetRows(), module.GetImageCount()};
  spacing_ = {module.GetColumnSpacing(), module.GetRowSpacing(), module.GetSliceDistance()};

  const ndl::TanDICOMImageViewImagePlane& first = images.GetImageSet()->GetImage(0).imagePlane();
  const std::int32_t steps = module.GetImageCount() - 1;
  const Vector to_next = ndl::GetFramePositionStep(images.GetImageSet()->imageSet());
  const Vector upward = to_next * (rises_ ? 1 : -1);
  // In falling order the last image is the lowest: of 20 images it lies 19 steps from the first.
  origin_ = Vector{first.position} + (rises_ ? Vector{} : to_next * steps);
  // The views of a coronal stack have the front on top, which makes their axes left-handed.
  const Vector x{first.rowDirection}, y{first.columnDirection}, normal = Cross(x, y);
  axes_ = {x, y, Dot(normal, upward) > 0 ? normal : normal * -1};

  const auto step = ndl::GetStepInVolume(images.GetImageSet()->imageSet());
  if (step) MakeRoomForSliding(Vector{(*step)[kAxisX], (*step)[kAxisY], 0} * (rises_ ? 1 : -1), steps);
  // slide_ can differ from zero only where `step` has a value, so reading it here is sound.
  if (slide_ != Vector{}) spacing_[kAxisZ] = std::abs((*step)[kAxisZ]);
}

std::int32_t VolumeShape::GetSize(VolumeAxis axis) const {
  // A shift of 3 voxels adds 6, so 512 become 518. GetMargin then puts all 6 before the images, or
  // none when the shift is -3.
  const double room = 2 * std::abs(GetShift()[axis]) / GetSpacing(axis);
  return platform::Truncate(size_[axis] + std::round(room));
}

Vector VolumeShape::GetMargin() const {
  Vector margin = margin_ + GetShift();
  for (const VolumeAxis axis : {kAxisX, kAxisY}) margin[axis] += std::abs(GetShift()[axis]);
  return margin;
}

Vector VolumeShape::GetImagesOffset(SliceRange range) const {
  Vector offset = GetShift();
  // Ten images in 14 places from base -4 have their middle 2 spacings above that of the places.
  offset[kAxisZ] = ((size_[kAxisZ] - range.count) / 2.0 - range.base) * GetSpacing(kAxisZ);
  return offset;
}

Vector VolumeShape::GetShift() const {
  if (!shift_) return {};
  const auto whole = [&](VolumeAxis axis, double way) {
    return std::round(way / GetSpacing(axis)) * GetSpacing(axis);
  };
  return {whole(kAxisX, shift_->HorizontalShift()), whole(kAxisY, -shift_->VerticalShift()), 0};
}

// Less than half a voxel from the lowest image to the highest is what rounding leaves.
void VolumeShape::MakeRoomForSliding(const Vector& slide, std::int32_t steps) {
  for (const VolumeAxis axis : {kAxisX, kAxisY}) {
    const double way = slide[axis] * steps;
    const std::int32_t voxels = platform::Truncate(std::abs(way) / GetSpacing(axis) + 0.5);
    if (voxels == 0) continue;
    slide_[axis] = slide[axis];
    // With 10 steps of 0.5 mm and pixels of 1 mm, 5 voxels are added. The margin is then 0, or 5
    // mm when the slide is negative.
    margin_[axis] = (voxels * GetSpacing(axis) - way) / 2;
    size_[axis] = platform::Saturate(std::int64_t{size_[axis]} + voxels);
  }
}

Vector VolumeShape::GetMiddle() const {
  Vector middle;
  for (const VolumeAxis axis : {kAxisX, kAxisY, kAxisZ})
    middle[axis] = size_[axis] * spacing_[axis] / 2 - margin_[axis];
  const Vector in_patient = PointInPatient(middle);
  return {Dot(in_patient, axes_[kAxisX]), Dot(in_patient, axes_[kAxisY]), Dot(in_patient, axes_[kAxisZ])};
}

VolumeBoxRecord VolumeShape::Box() const {
  VolumeBoxRecord box;
  // GetMiddle is that of the images; less the shift, it is that of the widened volume.
  std::ranges::copy(GetMiddle() - GetShift(), box.centre);
  for (const VolumeAxis axis : {kAxisX, kAxisY, kAxisZ}) box.extent[axis] = GetSize(axis) * spacing_[axis];
  return box;
}

}  // namespace NUV_image
