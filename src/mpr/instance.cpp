/*
 * Sets up a stack of images as a volume, with each slab one voxel thick along its view's normal,
 * and puts saved view settings and planes back.
 */
#include "mpr/instance.h"

namespace NUV_image {

TgbMPRInstance::TgbMPRInstance(TgbImageInstanceStack& images, bool meets_partner)
    : TgbImageInstance(*images.GetImageSet()), shape_(images, meets_partner) {
  SetModule(images.GetModule());
  for (const MprView view : kOrthogonalViews)
    planes_.slabs[view].thickness = GetSpacing(kViewAxes[view].normal);
}

// Slab mode and option aren't among the parameters, and stay as they are.
void TgbMPRInstance::SetParameters(const MprParameters& parameters) {
  view() = parameters.view;
  planes_ = parameters.planes;
}

}  // namespace NUV_image
