// Telling a window where the volume lies, so that a host can label it and a partner can line up with it.
#pragma once

#include "display/instance/image_instance_stack.h"
#include "include/engine/records.h"

namespace NUV_image {

// Along which of the patient's axes the slices follow each other, and how far apart.
void TellStackAxis(platform::WindowHandle window, const TgbImageInstanceStack& images);
// The same, and then the record with all three axes.
void SendSpacings(platform::WindowHandle window, const TgbImageInstanceStack& images);

// The box as one record, and as a notice for each axis.
void SendVolumeBox(platform::WindowHandle window, const TgbImageInstanceStack& images);
void TellVolumeAxes(platform::WindowHandle window, const TgbImageInstanceStack& images);

}  // namespace NUV_image
