#pragma once

#include "server/viewer.h"

namespace NUV_image {

// Hands a `Record` of the host's on to the engine or the listener, with a copy of all that they need of it.
// False when it is too short or can't be posted; a kind that means nothing to a viewer is passed over.
bool HandleHostCommand(Viewer& viewer, const platform::CopyData& data, platform::WParam wparam);

}  // namespace NUV_image
