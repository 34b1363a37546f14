#pragma once

#include <functional>

#include "module/presentation/lut_item.h"
#include "stack/states/stack_view.h"

namespace ndl_impl {

// A view of LUT items. A table is applied when a frame is decoded and a window only when it is drawn, so the
// view calls back, after the change, whenever switching brings a table into use or out of it. Filling,
// assigning and copying never call back; a copy has the callback of its source.
template <typename Item>
class TanDICOMStackViewLookupTablesImpl : TanStackViewActiveTemplateContainer<Item> {
  using View = TanStackViewActiveTemplateContainer<Item>;

 public:
  using View::At, View::Back, View::Count, View::Front, View::GetActive, View::GetActiveIndex, View::IsEmpty,
      View::IsShown;
  using View::Clear, View::Erase, View::Insert, View::SetFromModuleSet;

  bool HasCallback() const { return static_cast<bool>(callback_); }
  void SetCallback(std::function<void()> callback) { callback_ = std::move(callback); }

  // The active item when the view is shown and that is a table; else null.
  const Item* GetTableInUse() const {
    return IsShown() && IsTable(GetActiveIndex()) ? &GetActive() : nullptr;
  }

  void SetEnabled(bool enabled) {
    if (enabled == IsShown()) return;
    const bool concerns_table = GetActiveIndex() != View::kNoItem && IsTable(GetActiveIndex());
    View::SetEnabled(enabled);
    if (concerns_table && callback_) callback_();
  }
  void SetActiveIndex(std::int32_t index) {
    if (index == GetActiveIndex()) return;
    const bool concerns_table = IsShown() && (IsTable(index) || IsTable(GetActiveIndex()));
    View::SetActiveIndex(index);
    if (concerns_table && callback_) callback_();
  }

  // These leave the callbacks out.
  void Assign(const TanDICOMStackViewLookupTablesImpl& other) { View::Assign(other); }
  void AssignFrom(const TanDICOMStackViewLookupTablesImpl& other) { View::AssignFrom(other); }
  bool Equals(const TanDICOMStackViewLookupTablesImpl& other) const { return View::Equals(other); }

 private:
  bool IsTable(std::int32_t index) const { return At(index).GetKind() == ndl::LUTKind::kTable; }

  std::function<void()> callback_;
};

}  // namespace ndl_impl
