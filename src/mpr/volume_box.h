#pragma once

#include "display/instance/image_set_description.h"
#include "include/engine/records.h"

namespace NUV_image {

// The box in which partners line their volumes up, and in which points are told. Along z it begins at the
// lowest image, in whichever order the images come.
VolumeBoxRecord VolumeBoxOf(const ImageSetDescription& volume);

}  // namespace NUV_image
