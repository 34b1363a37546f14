#pragma once

#include "display/instance/image_instance_stack.h"

namespace NUV_image {

// Tells a window along which of the patient's axes the slices follow each other, and how far apart.
void TellStackAxis(platform::WindowHandle window, const TgbImageInstanceStack& images);

}  // namespace NUV_image
