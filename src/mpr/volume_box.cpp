#include "mpr/volume_box.h"

#include <algorithm>

namespace NUV_image {

VolumeBoxRecord VolumeBoxOf(const ImageSetDescription& volume) {
  // The images' own centre lies half a step toward the last one.
  const double centre_z = volume.GetCentreZ() - std::min(volume.GetPositionStepZ(), 0.0);
  return {.centre = {volume.GetCentreX(), volume.GetCentreY(), centre_z},
          .extent = {volume.GetWidthMm(), volume.GetHeightMm(), volume.GetDepthMm()}};
}

}  // namespace NUV_image
