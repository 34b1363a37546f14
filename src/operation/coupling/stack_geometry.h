#pragma once

#include "display/instance/image_instance_stack.h"
#include "operation/coupling/space.h"
#include "stack/images/image_set.h"

namespace NUV_image {

// Where the images of a viewer lie, as far as they have been read. For any thread.
class StackGeometry {
 public:
  // Borrows the image set and the module.
  explicit StackGeometry(const TgbImageInstanceStack& images);

  const TgbImageInstanceModule& module() const { return module_; }
  const ndl::TanDICOMInstanceStackImageSet& image_set() const { return image_set_; }

  // Only a stack whose first image has one can be coupled.
  bool HasPlanes() const { return RectangleOf(0).has_value(); }
  // Nothing outside the stack, and for an image whose plane isn't known.
  std::optional<ImageRectangle> RectangleOf(std::int32_t stack_index) const;
  // From one image to the next; 0 unless they make a volume.
  PatientVector VolumeStep() const;

 private:
  const TgbImageInstanceModule& module_;
  const ndl::TanDICOMInstanceStackImageSet& image_set_;
};

}  // namespace NUV_image
