// What the items of all modules, and their components, have in common.
#pragma once

#include <concepts>
#include <memory>
#include <new>
#include <stdexcept>
#include <utility>

namespace ntl {

template <typename T>
using auto_ptr = std::unique_ptr<T>;

}  // namespace ntl

namespace ndl_impl {

// The operations of an item, made of its `IsEmpty`, its default constructor, its copy and its `operator==`.
// An item with a rule of its own declares that operation itself.
//
// Items are values and never point into a data set. Any number of threads may read one.
template <typename Item>
class ModuleItem {
 public:
  using Protocol = ModuleItem;

  bool Equals(const Item& other) const { return self() == other; }
  void Clear() { self() = Item(); }
  void Assign(const Item& other) { self() = other; }
  // `Assign`, unless `other` is empty. True when it was taken.
  bool SetFrom(const Item& other) { return !other.IsEmpty() && AssignAndReport(other); }

 protected:
  bool AssignAndReport(const Item& other) {
    self().Assign(other);
    return !self().IsEmpty();
  }

  // Becomes `Item(values...)`. False and unchanged when that is empty or its constructor refuses the values.
  template <typename... Values>
  bool Update(Values&&... values) {
    try {
      Item item(std::forward<Values>(values)...);
      if (item.IsEmpty()) return false;
      self() = std::move(item);
      return true;
    } catch (const std::runtime_error&) {
      return false;
    }
  }

 private:
  Item& self() { return static_cast<Item&>(*this); }
  const Item& self() const { return static_cast<const Item&>(*this); }
};

// Lets an item default its `operator==`, without making all items equal that have none.
template <typename Base>
requires std::same_as<Base, typename Base::Protocol>
constexpr bool operator==(const Base&, const Base&) { return true; }

// A member that stays with its item: a copy of the item starts without it, and an assignment leaves it alone.
template <typename T>
struct Uncopied {
  Uncopied() = default;
  Uncopied(const Uncopied&) {}
  Uncopied& operator=(const Uncopied&) { return *this; }

  T value{};
};

// Makes items on the heap; null when a constructor refuses the values or memory is short.
template <typename T>
struct ItemFactory {
  using Item = T;

  // Without values, an empty item.
  template <typename... Values>
  static ntl::auto_ptr<Item> Create(Values&&... values) {
    try {
      return std::make_unique<Item>(std::forward<Values>(values)...);
    } catch (const std::runtime_error&) {
      return nullptr;
    } catch (const std::bad_alloc&) {
      return nullptr;
    }
  }
  static ntl::auto_ptr<Item> CreateCopy(const Item& other) { return Create(other); }
};

}  // namespace ndl_impl
