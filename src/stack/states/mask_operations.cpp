/*
 * Collects the masks that apply to a frame, and keeps the mask view in step with the objects it
 * owns. The base view lists what `objects_` holds, so it is set again after a change to that
 * vector, and emptied before the vector is cleared or replaced.
 */
#include "stack/states/mask_operations.h"

namespace ndl {

MASK_OBJECT_CONTAINER::MASK_OBJECT_CONTAINER(DICOM_OBJECT_MODULE_SET_INTERFACE<iMASK>& masks,
                                             std::int32_t frame_count, std::int32_t frame) {
  for (std::int32_t i = 0; i < masks.Count(); ++i) {
    // The object points to the item in `masks`, which must outlive it.
    if (masks.At(i).IsApplicable(frame, frame_count)) emplace_back(masks.At(i), frame, frame_count);
  }
}

}  // namespace ndl

namespace ndl_impl {

auto TanDICOMPresentationStateMaskOperations::operator=(const Self& other) -> Self& {
  // Assigning a view to itself must not make the first object active again.
  if (&other != this) AssignFrom(other);
  return *this;
}

void TanDICOMPresentationStateMaskOperations::Insert(const Object& object, std::int32_t index) {
  objects_.insert(objects_.begin() + InsertionPlace(index, Count()), object);
  View::SetFromModuleSet(objects_);
}

void TanDICOMPresentationStateMaskOperations::Erase(std::int32_t index) {
  objects_.erase(objects_.begin() + ErasurePlace(index, Count()));
  objects_.empty() ? View::Erase(index) : View::SetFromModuleSet(objects_);
}

void TanDICOMPresentationStateMaskOperations::Clear() {
  View::Clear();
  objects_.clear();
}

void TanDICOMPresentationStateMaskOperations::SetFromModuleSet(ndl::MASK_OBJECT_CONTAINER objects) {
  View::Clear();
  objects_ = std::move(objects);
  View::SetFromModuleSet(objects_);
}

}  // namespace ndl_impl
