#include "listener/stack_axes.h"

#include "include/engine/notices.h"
#include "mpr/view_orientation.h"
#include "platform/windows/window.h"

namespace NUV_image {

void TellStackAxis(platform::WindowHandle window, const TgbImageInstanceStack& images) {
  const TgbViewImageOrientation orientation(*images.GetImageSet(), 0);
  const char normal = orientation.IsSagittal() ? 'X' : orientation.IsCoronal() ? 'Y' : 'Z';
  platform::PostToWindow(window, Notice::kStackAxis, normal,
                         ToFixedPoint(images.GetModule().GetSliceDistance()));
}

}  // namespace NUV_image
