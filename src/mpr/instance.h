#pragma once

#include <cstdint>

#include "display/instance/image_instance_stack.h"
#include "include/components/mpr_operations.h"
#include "mpr/view.h"
#include "mpr/volume_shape.h"

namespace NUV_image {

struct MprPlanes {
  // Each along its view's normal, from the middle of the images: that of the volume moves when there is to be
  // room for a partner.
  ByOrthogonalView<components::Slab> slabs;
  // Degrees, clockwise, by which the line in each view is turned, and with it the oblique plane.
  ByOrthogonalView<double> turns{};
};

// What can be saved of a display of planes, and put back.
struct MprParameters {
  ViewSettings view;
  MprPlanes planes;
};

// The stack of a viewer as a volume, with the settings by which it is cut and shown. The engine and the
// worker use it, one after the other.
class TgbMPRInstance : public TgbImageInstance {
 public:
  // Borrows the image set and the module. The slabs lie in the middle, and are one voxel thick.
  explicit TgbMPRInstance(TgbImageInstanceStack& images, bool meets_partner = true);

  components::SlabMode GetSlabMode() const { return mode_; }
  void SetSlabMode(components::SlabMode mode) { mode_ = mode; }
  // Only kept.
  std::int8_t GetMPROption66() const { return option_; }
  void SetMPROption66(std::int8_t option) { option_ = option; }

  MprPlanes& planes() { return planes_; }
  const MprPlanes& planes() const { return planes_; }
  MprParameters GetParameters() const { return {view(), planes_}; }
  void SetParameters(const MprParameters& parameters);

  const VolumeShape& shape() const { return shape_; }
  // The size of a voxel in mm; 1 where the images don't tell.
  double GetSpacing(VolumeAxis axis) const { return shape_.GetSpacing(axis); }

 private:
  components::SlabMode mode_ = components::SlabMode::kMean;
  std::int8_t option_ = 0;
  MprPlanes planes_;
  const VolumeShape shape_;
};

using iMPR_INSTANCE = TgbMPRInstance;

}  // namespace NUV_image
