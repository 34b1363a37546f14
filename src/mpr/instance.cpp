#include "mpr/instance.h"

namespace NUV_image {

TgbMPRInstance::TgbMPRInstance(TgbImageInstanceStack& images, bool meets_partner)
    : TgbImageInstance(*images.GetImageSet()), shape_(images, meets_partner) {
  SetModule(images.GetModule());
  for (const MprView view : kOrthogonalViews)
    planes_.slabs[view].thickness = GetSpacing(kViewAxes[view].normal);
}

void TgbMPRInstance::SetParameters(const MprParameters& parameters) {
  view() = parameters.view;
  planes_ = parameters.planes;
}

std::array<double, 3> TgbMPRInstance::GetMiddle(SliceRange range) const {
  const VolumeBoxRecord box = shape_.Box();
  const double slices_off = range.base + (range.count - GetModule().GetImageCount()) / 2.0;
  return {box.centre[kAxisX], box.centre[kAxisY], box.centre[kAxisZ] + slices_off * GetSpacing(kAxisZ)};
}

}  // namespace NUV_image
