#pragma once

#include <vector>

#include "stack/states/mask_object.h"
#include "stack/states/stack_view.h"

namespace ndl {

struct MASK_OBJECT_CONTAINER : std::vector<iPRESENTATION_STATE_MASK_OPERATION> {
  MASK_OBJECT_CONTAINER() = default;
  // One object for each of `masks` that applies to the frame.
  MASK_OBJECT_CONTAINER(DICOM_OBJECT_MODULE_SET_INTERFACE<iMASK>& masks, std::int32_t frame_count,
                        std::int32_t frame);

  std::int32_t Count() const { return static_cast<std::int32_t>(size()); }
  iPRESENTATION_STATE_MASK_OPERATION& At(std::size_t index) { return at(index); }
};

}  // namespace ndl

namespace ndl_impl {

// The one view that owns what it lists: copies of the objects that it is given. Whenever its list changes,
// and in a copy, it is shown with the first object active.
class TanDICOMPresentationStateMaskOperations
    : TanStackViewActiveTemplateContainer<TanDICOMPresentationStateMaskObject> {
  using Object = TanDICOMPresentationStateMaskObject;
  using View = TanStackViewActiveTemplateContainer<Object>;
  using Self = TanDICOMPresentationStateMaskOperations;

 public:
  TanDICOMPresentationStateMaskOperations() = default;
  TanDICOMPresentationStateMaskOperations(const Self& other) : View() { AssignFrom(other); }
  Self& operator=(const Self& other);

  using View::At, View::Back, View::Count, View::Front, View::GetActive, View::GetActiveIndex, View::IsEmpty,
      View::IsShown;
  using View::SetActiveIndex, View::SetEnabled;

  void Insert(const Object& object, std::int32_t index);
  void Erase(std::int32_t index);
  void Clear();
  void SetFromModuleSet(ndl::MASK_OBJECT_CONTAINER objects);
  void Assign(const Self& other) { *this = other; }
  void AssignFrom(const Self& other) { other.IsEmpty() ? Clear() : SetFromModuleSet(other.objects_); }

  // Objects count by identity, so a view that isn't empty equals only itself.
  bool Equals(const Self& other) const { return View::Equals(other); }

 private:
  ndl::MASK_OBJECT_CONTAINER objects_;
};

}  // namespace ndl_impl
