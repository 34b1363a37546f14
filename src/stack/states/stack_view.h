// A presentation state says which items of each kind apply to its image. A view lists those of one kind.
//
// Views borrow their items from module sets, which must outlive them, and compare them by identity. An index
// outside a view throws `std::out_of_range`. Any thread may read a view and its switches while another one
// switches; nothing else is guarded.
#pragma once

#include <atomic>
#include <cstdint>
#include <vector>

#include "module/collection.h"

namespace ndl_impl {

// An atomic value that is copied with what holds it.
template <typename T>
struct CopiedAtomic : std::atomic<T> {
  using std::atomic<T>::atomic;
  CopiedAtomic(const CopiedAtomic& other) : std::atomic<T>(other.load()) {}
  CopiedAtomic& operator=(const CopiedAtomic& other) { return this->store(other), *this; }
};

// A list, and a switch that says whether it is to be shown. A new one is switched off.
template <typename Item>
class TanStackViewTemplateContainer {
 public:
  bool IsShown() const { return enabled_ && !IsEmpty(); }
  void SetEnabled(bool enabled) { enabled_ = enabled; }

  bool IsEmpty() const { return items_.empty(); }
  std::int32_t Count() const { return static_cast<std::int32_t>(items_.size()); }
  Item& At(std::size_t index) const { return *items_[ItemPlace(index, Count())]; }
  Item& Front() const { return At(0); }
  Item& Back() const { return At(Count() - 1); }

  // Both take `ndl::kAtEnd`, and leave the switch alone.
  void Insert(Item& item, std::int32_t index) {
    items_.insert(items_.begin() + InsertionPlace(std::max(index, ndl::kAtEnd), Count()), &item);
  }
  void Erase(std::int32_t index) { items_.erase(items_.begin() + ErasurePlace(index, Count())); }
  void Clear() { *this = {}; }

  // Lists all items of the set, and is switched on when there are any.
  template <typename Set>
  void SetFromModuleSet(Set& set) {
    items_.resize(set.Count());
    for (std::size_t i = 0; i < items_.size(); ++i) items_[i] = &set.At(i);
    enabled_ = !IsEmpty();
  }
  // From an empty view, the first leaves the switch alone and the second turns it off.
  void Assign(const TanStackViewTemplateContainer& other) {
    items_ = other.items_;
    if (!IsEmpty()) enabled_ = other.enabled_;
  }
  void AssignFrom(const TanStackViewTemplateContainer& other) { other.IsEmpty() ? Clear() : Assign(other); }

  // An empty view that is switched on equals none.
  bool Equals(const TanStackViewTemplateContainer& other) const {
    return enabled_ == other.IsShown() && items_ == other.items_;
  }

 private:
  std::vector<Item*> items_;
  CopiedAtomic<bool> enabled_ = false;
};

// A view of which one item is in use: at first the one that came first. The index of that stays as it is when
// others come and go.
template <typename Item>
class TanStackViewActiveTemplateContainer : TanStackViewTemplateContainer<Item> {
  using List = TanStackViewTemplateContainer<Item>;

 public:
  static constexpr std::int32_t kNoItem = -1;

  using List::At, List::Back, List::Count, List::Front, List::IsEmpty, List::IsShown, List::SetEnabled;

  std::int32_t GetActiveIndex() const { return active_; }
  Item& GetActive() const { return At(active_); }
  void SetActiveIndex(std::int32_t index) { active_ = ItemPlace(index, Count()); }

  void Insert(Item& item, std::int32_t index) {
    List::Insert(item, index);
    if (active_ == kNoItem) active_ = 0;
  }
  void Erase(std::int32_t index) {
    List::Erase(index);
    if (IsEmpty()) active_ = kNoItem;
  }
  void Clear() { *this = {}; }

  // The index is 0 afterwards, also from an empty set.
  template <typename Set>
  void SetFromModuleSet(Set& set) {
    List::SetFromModuleSet(set);
    active_ = 0;
  }
  void Assign(const TanStackViewActiveTemplateContainer& other) {
    List::Assign(other);
    active_ = IsEmpty() ? kNoItem : other.GetActiveIndex();
  }
  void AssignFrom(const TanStackViewActiveTemplateContainer& other) {
    other.IsEmpty() ? Clear() : Assign(other);
  }

  bool Equals(const TanStackViewActiveTemplateContainer& other) const {
    return List::Equals(other) && active_ == other.active_;
  }

 private:
  CopiedAtomic<std::int32_t> active_ = kNoItem;
};

}  // namespace ndl_impl
