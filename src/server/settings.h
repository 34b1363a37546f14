#pragma once

#include "display/instance/viewer_options.h"

namespace NUV_image {

// Reads the colours from "Qoravis.INI" beside the host program, and the switches from that program's own INI
// file. What is missing has its default. A window of only 8 bits keeps the colours that `options` has.
void ReadSettings(platform::WindowHandle window, ViewerOptions& options);

}  // namespace NUV_image
