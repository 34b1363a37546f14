#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>
#include <stdexcept>
#include <vector>

#include "include/components/display_entity.h"

namespace NUV_image {

// Things in order, by signed index. Each stays at its address for as long as it is in the list.
template <typename T>
class OwnedList {
 public:
  std::int32_t count() const { return static_cast<std::int32_t>(items_.size()); }
  bool Has(std::int32_t index) const { return index >= 0 && index < count(); }
  auto begin() const { return items_.begin(); }
  auto end() const { return items_.end(); }

  // `kAtEnd` is the last one. Outside the list `Find` gives null, and `At` throws.
  T* Find(std::int32_t index) const {
    if (index == kAtEnd) index += count();
    return Has(index) ? items_[index].get() : nullptr;
  }
  T& At(std::int32_t index) const {
    if (T* item = Find(index)) return *item;
    throw std::out_of_range("Out of bounds");
  }
  std::int32_t IndexOf(const T* item) const {
    const auto found = std::ranges::find(items_, item, &std::unique_ptr<T>::get);
    return found == end() ? -1 : found - begin();
  }

  // A negative index appends. Beyond the count: null, and `item` stays with the caller.
  T* Insert(std::unique_ptr<T>&& item, std::int32_t index) {
    return index > count() ? nullptr
                           : items_.insert(index < 0 ? end() : begin() + index, std::move(item))->get();
  }
  bool Remove(std::int32_t index) {
    if (!Has(index)) return false;
    items_.erase(begin() + index);
    return true;
  }
  bool Swap(std::int32_t first, std::int32_t second) {
    if (!Has(first) || !Has(second)) return false;
    items_[first].swap(items_[second]);
    return true;
  }
  void Clear() { items_.clear(); }

 private:
  std::vector<std::unique_ptr<T>> items_;
};

}  // namespace NUV_image
