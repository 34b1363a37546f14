// Module sets as their users hold them. A set is what one data set says in one module: a list of items.
#pragma once

#include <atomic>
#include <string>
#include <string_view>
#include <vector>

#include "module/module_number.h"
#include "module/referenced_images.h"

namespace NUV_dicom {
class TanDDESet;
class TanDicomFileObject;
}  // namespace NUV_dicom

namespace ndl_impl {
class AttributeReader;
class AttributeWriter;
}  // namespace ndl_impl

namespace ndl {

// A set of whatever module. Any number of threads may read one that nobody changes.
class iDICOM_OBJECT_MODULE_SET_GENERAL {
 public:
  iDICOM_OBJECT_MODULE_SET_GENERAL(const iDICOM_OBJECT_MODULE_SET_GENERAL&) = delete;
  iDICOM_OBJECT_MODULE_SET_GENERAL& operator=(const iDICOM_OBJECT_MODULE_SET_GENERAL&) = delete;
  virtual ~iDICOM_OBJECT_MODULE_SET_GENERAL() = default;

  ModuleNumber GetModuleNumber() const { return number_; }
  bool IsEmpty() const { return Count() == 0; }
  virtual std::int32_t Count() const = 0;
  // Of the last load, copy or access to an item; empty when that went well.
  std::string GetLastError() const;

  // The images to which the set as a whole applies. A load leaves it empty.
  ReferencedImageList& ReferencedImages() { return referenced_images_; }
  const ReferencedImageList& ReferencedImages() const { return referenced_images_; }

  // These replace all that the set holds, and never throw. True when there was an item to be read.
  bool Load(const NUV_dicom::TanDicomFileObject& file);
  bool LoadFromDataSet(const NUV_dicom::TanDicomFileObject& file, const ndl_impl::AttributeReader& data);

  // Writes in the target's own transfer syntax; false when it has none. Throws when the registry can't be
  // started. The first item that can't be written ends it, and what was written stays.
  bool Save(NUV_dicom::TanDDESet& target) const;
  virtual bool WriteItems(ndl_impl::AttributeWriter& target) const = 0;

  virtual void Erase(std::int32_t index) = 0;  // throws `std::out_of_range` when there is no such item
  virtual void Clear() = 0;                    // keeps the referenced images

 protected:
  enum class Failure : std::uint8_t { kNone, kInitialization, kAccess, kResources };

  iDICOM_OBJECT_MODULE_SET_GENERAL(ModuleNumber number, std::string_view tag_text)
      : number_(number), tag_text_(tag_text) {}

  // Answers `ok`, and has the last error say so.
  bool Report(bool ok, Failure failure) const;
  void RequireAccess(bool ok) const;  // throws `std::out_of_range`

 private:
  virtual void ReadItems(const ndl_impl::AttributeReader& data,
                         const NUV_dicom::TanDicomFileObject& file) = 0;

  const ModuleNumber number_;
  const std::string_view tag_text_;
  mutable std::atomic<Failure> failure_ = Failure::kNone;
  ReferencedImageList referenced_images_;
};

// A set of items of one class. An item stays where it is until it is erased or replaced.
template <typename Item>
class DICOM_OBJECT_MODULE_SET_INTERFACE : public iDICOM_OBJECT_MODULE_SET_GENERAL {
 public:
  std::int32_t Count() const final { return static_cast<std::int32_t>(items_.size()); }

  // These throw `std::out_of_range` with the last error when there is no such item...
  Item& At(std::size_t index) { return Checked(index); }
  Item& Front() { return At(0); }
  Item& Back() { return At(items_.size() - 1); }
  const Item& At(std::size_t index) const { return Checked(index); }
  const Item& Front() const { return At(0); }
  const Item& Back() const { return At(items_.size() - 1); }
  // ...and these answer null.
  Item* Get(std::int32_t index) { return Find(index); }
  const Item* Get(std::int32_t index) const { return Find(index); }

  // For `for (const Item& item : set)`.
  struct Iterator {
    const Item& operator*() const { return **at; }
    void operator++() { ++at; }
    bool operator==(const Iterator&) const = default;

    const ntl::auto_ptr<Item>* at;
  };
  Iterator begin() const { return {items_.data()}; }
  Iterator end() const { return {items_.data() + items_.size()}; }

  // A new, empty item before `index` or `kAtEnd`, for the caller to fill. Throws `std::out_of_range` for
  // another index, and `std::runtime_error` when no item can be made.
  Item& Insert(std::int32_t index);
  void Erase(std::int32_t index) final {
    Checked(index);
    items_.erase(items_.begin() + index);
  }
  void Clear() final { items_.clear(); }

  // Copies the referenced images and the items. When one can't be copied: false, and no items.
  bool Assign(const DICOM_OBJECT_MODULE_SET_INTERFACE& other);
  DICOM_OBJECT_MODULE_SET_INTERFACE& operator=(const DICOM_OBJECT_MODULE_SET_INTERFACE& other) {
    Assign(other);
    return *this;
  }

 protected:
  using iDICOM_OBJECT_MODULE_SET_GENERAL::iDICOM_OBJECT_MODULE_SET_GENERAL;

  std::vector<ntl::auto_ptr<Item>> items_;

 private:
  virtual ntl::auto_ptr<Item> CreateItem() const = 0;
  virtual ntl::auto_ptr<Item> CopyItem(const Item& item) const = 0;

  Item* Find(std::size_t index) const {
    return Report(index < items_.size(), Failure::kAccess) ? items_[index].get() : nullptr;
  }
  Item& Checked(std::size_t index) const {
    RequireAccess(index < items_.size());
    return *items_[index];
  }
};

template <typename Item>
Item& DICOM_OBJECT_MODULE_SET_INTERFACE<Item>::Insert(std::int32_t index) {
  if (index == kAtEnd) index = Count();
  RequireAccess(index >= 0 && index <= Count());
  auto item = CreateItem();
  if (!Report(item != nullptr, Failure::kResources)) throw std::runtime_error(GetLastError());
  try {
    items_.insert(items_.begin() + index, std::move(item));
  } catch (const std::bad_alloc&) {
    RequireAccess(false);
  }
  return *items_[index];
}

template <typename Item>
bool DICOM_OBJECT_MODULE_SET_INTERFACE<Item>::Assign(const DICOM_OBJECT_MODULE_SET_INTERFACE& other) {
  if (&other == this) return true;
  Clear();
  bool copied = false;
  try {
    ReferencedImages() = other.ReferencedImages();
    if (other.IsEmpty()) return true;
    for (const Item& item : other) items_.push_back(CopyItem(item));
    copied = std::ranges::none_of(items_, std::logical_not());
  } catch (const std::bad_alloc&) {
  }
  if (!copied) Clear();
  return Report(copied, Failure::kInitialization);
}

}  // namespace ndl
