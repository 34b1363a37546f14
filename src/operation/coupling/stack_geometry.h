#pragma once

#include <vector>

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

  // With each image that is read, the other answers may change.
  std::int32_t CountRead() const;
  // Whether some haven't been tried yet.
  bool IsLoading() const;
  bool IsAwaited(std::int32_t stack_index) const;
  // Only a stack whose first image has one can be coupled.
  bool HasPlanes() const { return RectangleOf(0).has_value(); }
  // Nothing outside the stack, and for an image whose plane isn't known.
  std::optional<ImageRectangle> RectangleOf(std::int32_t stack_index) const;
  // Of all images. Those that haven't been tried yet are supposed to go on as the ones before them do.
  std::vector<std::optional<ImageRectangle>> SupposedRectangles() const;
  // To the next image whose plane is known, for each image on the way. 0 without one, or when it is turned
  // otherwise.
  PatientVector StepFrom(std::int32_t stack_index) const;
  // From the first image, or from the first that doesn't lie where the next one does.
  PatientVector Step() const;
  // Whether the images are about equally far apart.
  bool IsEven() const;
  // In mm; 0 unless they are.
  double DepthIfEven() const { return IsEven() ? module_.GetDepthMm() : 0; }

 private:
  const TgbImageInstanceModule& module_;
  const ndl::TanDICOMInstanceStackImageSet& image_set_;
};

}  // namespace NUV_image
