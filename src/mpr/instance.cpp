#include "mpr/instance.h"

#include "mpr/view_orientation.h"
#include "mpr/volume_box.h"

namespace NUV_image {

TgbMPRInstance::TgbMPRInstance(TgbImageInstanceStack& images)
    : TgbImageInstance(*images.GetImageSet()),
      slice_order_positive_(TgbViewImageOrientation(GetImageStack(), 0).IsSliceOrderPositive()) {
  SetModule(images.GetModule());
  for (const MprView view : kOrthogonalViews)
    planes_.slabs[view].thickness = GetSpacing(kViewAxes[view].normal);
}

void TgbMPRInstance::SetParameters(const MprParameters& parameters) {
  view() = parameters.view;
  planes_ = parameters.planes;
}

double TgbMPRInstance::GetSpacing(VolumeAxis axis) const {
  const TgbImageInstanceModule& module = GetModule();
  const double spacings[] = {module.GetColumnSpacing(), module.GetRowSpacing(), module.GetSliceDistance()};
  return spacings[axis] > 0 ? spacings[axis] : 1;
}

std::array<double, 3> TgbMPRInstance::GetMiddle(SliceRange range) const {
  const VolumeBoxRecord box = VolumeBoxOf(GetModule());
  const double slices_off = range.base + (range.count - GetModule().GetImageCount()) / 2.0;
  return {box.centre[kAxisX], box.centre[kAxisY], box.centre[kAxisZ] + slices_off * GetSpacing(kAxisZ)};
}

}  // namespace NUV_image
