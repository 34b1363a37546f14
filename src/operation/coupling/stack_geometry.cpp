#include "operation/coupling/stack_geometry.h"

#include "stack/instance_stack.h"

namespace NUV_image {
namespace {

PatientVector VectorOf(const ndl::TanDICOMImageViewImagePlane::Vector& v) { return {v[0], v[1], v[2]}; }

}  // namespace

StackGeometry::StackGeometry(const TgbImageInstanceStack& images)
    : module_(images.GetModule()), image_set_(images.GetImageSet()->imageSet()) {}

std::optional<ImageRectangle> StackGeometry::RectangleOf(std::int32_t stack_index) const {
  if (stack_index < 0 || stack_index >= image_set_.Count()) return std::nullopt;
  const ndl::TanDICOMImageViewImagePlane& plane = image_set_.At(stack_index).imagePlane();
  if (!plane.present) return std::nullopt;

  const auto [between_rows, between_columns] = plane.pixelSpacing;
  const PatientVector row = VectorOf(plane.rowDirection), column = VectorOf(plane.columnDirection);
  const PatientVector half_pixel = (row * between_columns + column * between_rows) * 0.5;
  return ImageRectangle{VectorOf(plane.position) - half_pixel, row, column,
                        module_.GetColumns() * between_columns, module_.GetRows() * between_rows};
}

PatientVector StackGeometry::VolumeStep() const {
  if (!module_.IsVolume()) return {};
  return {module_.GetPositionStepX(), module_.GetPositionStepY(), module_.GetPositionStepZ()};
}

}  // namespace NUV_image
