#pragma once

#include <algorithm>
#include <cstdint>
#include <stdexcept>
#include <vector>

namespace ndl {

// For `Insert`, the place behind the last item; for `Erase`, the last item.
inline constexpr std::int32_t kAtEnd = -1;

}  // namespace ndl

namespace ndl_impl {

// The place of an item among `count`, that at which `Insert(index)` puts one, and that from which
// `Erase(index)` takes one. They throw `std::out_of_range` outside the list.
inline std::size_t ItemPlace(std::size_t index, std::size_t count) {
  if (index >= count) throw std::out_of_range("vector");
  return index;
}
inline std::size_t InsertionPlace(std::int32_t index, std::size_t count) {
  return index == ndl::kAtEnd ? count : ItemPlace(index, count + 1);
}
inline std::size_t ErasurePlace(std::int32_t index, std::size_t count) {
  return ItemPlace(index == ndl::kAtEnd ? count - 1 : index, count);
}

// A list of items of one kind, held by value. A reference to one of them is good until the list changes.
template <typename Item>
class TanCollection {
 public:
  TanCollection() = default;
  explicit TanCollection(std::vector<Item> items) : items_(std::move(items)) {}

  // Also when it holds nothing but empty items.
  bool IsEmpty() const { return std::ranges::all_of(items_, &Item::IsEmpty); }
  std::int32_t Count() const { return static_cast<std::int32_t>(items_.size()); }
  bool Contains(const Item& item) const {
    return std::ranges::any_of(items_, [&](const Item& held) { return held.Equals(item); });
  }

  // These throw `std::out_of_range` when there is no such item.
  Item& At(std::size_t index) { return items_[Checked(index)]; }
  Item& Front() { return At(0); }
  Item& Back() { return At(items_.size() - 1); }
  const Item& At(std::size_t index) const { return items_[Checked(index)]; }
  const Item& Front() const { return At(0); }
  const Item& Back() const { return At(items_.size() - 1); }

  auto begin() { return items_.begin(); }
  auto end() { return items_.end(); }
  auto begin() const { return items_.begin(); }
  auto end() const { return items_.end(); }

  // A new, empty item before `index`, for the caller to fill.
  Item& Insert(std::int32_t index) { return *items_.emplace(begin() + InsertionPlace(index, items_.size())); }
  void Append(Item item) { items_.push_back(std::move(item)); }
  // Does nothing when there is no such item.
  void Erase(std::int32_t index) {
    if (index == ndl::kAtEnd) index = Count() - 1;
    if (index >= 0 && index < Count()) items_.erase(begin() + index);
  }
  void Clear() { items_ = std::vector<Item>(); }

  friend bool operator==(const TanCollection& a, const TanCollection& b) {
    return std::ranges::equal(a.items_, b.items_, [](const Item& x, const Item& y) { return x.Equals(y); });
  }

 private:
  std::size_t Checked(std::size_t index) const {
    if (index >= items_.size()) throw std::out_of_range("out-of-bounds");
    return index;
  }

  std::vector<Item> items_;
};

}  // namespace ndl_impl

namespace ndl {

template <typename Item>
using iCOLLECTION = ndl_impl::TanCollection<Item>;

}  // namespace ndl
