// What makes a module of an item class, a reader and a writer; and where its sets come from.
#pragma once

#include "module/sources.h"

namespace ndl_impl {

// The header of each module specializes this with
//   Factory     makes and copies its items; see `ItemFactory`
//   kTagText    ends the error texts of its sets
//   ReadItems   and `WriteItems`: inherited from its source, or its own of the same form. Each is called once
//               for a whole load or save, and so may keep what the items have in common.
template <ndl::ModuleNumber N>
struct TanDICOMObjectModule;

template <ndl::ModuleNumber N>
using ItemOfModule = typename TanDICOMObjectModule<N>::Factory::Item;

template <ndl::ModuleNumber N>
class TanDICOMObjectModuleSet final : public ndl::DICOM_OBJECT_MODULE_SET_INTERFACE<ItemOfModule<N>> {
 public:
  using Item = ItemOfModule<N>;
  using Interface = ndl::DICOM_OBJECT_MODULE_SET_INTERFACE<Item>;

  TanDICOMObjectModuleSet() : Interface(N, Module::kTagText) {}
  TanDICOMObjectModuleSet(const TanDICOMObjectModuleSet& other) : TanDICOMObjectModuleSet() { *this = other; }
  TanDICOMObjectModuleSet& operator=(const TanDICOMObjectModuleSet&) = default;

  bool WriteItems(AttributeWriter& target) const override {
    return this->IsEmpty() || Module::WriteItems(target, *this);
  }

 private:
  using Module = TanDICOMObjectModule<N>;

  void ReadItems(const AttributeReader& data, const NUV_dicom::TanDicomFileObject& file) override {
    Module::ReadItems(data, file, this->items_);
  }
  ntl::auto_ptr<Item> CreateItem() const override { return Module::Factory::Create(); }
  ntl::auto_ptr<Item> CopyItem(const Item& item) const override { return Module::Factory::CreateCopy(item); }
};

}  // namespace ndl_impl

namespace ndl {

// Makes the sets of a module; null when memory is short. It is also the item factory of a module whose items
// are such sets.
template <ModuleNumber N>
struct TanDICOMObjectModuleFactory {
  using Set = ndl_impl::TanDICOMObjectModuleSet<N>;
  using Item = typename Set::Interface;

  // A file without the module gives an empty set.
  static ntl::auto_ptr<Set> Create(const NUV_dicom::TanDicomFileObject& file) {
    auto set = CreateEmpty();
    if (set) set->Load(file);
    return set;
  }
  static ntl::auto_ptr<Set> Create() { return CreateEmpty(); }
  static ntl::auto_ptr<Set> CreateEmpty() { return ndl_impl::ItemFactory<Set>::Create(); }
  // Null too for a set of another module, and when an item can't be copied.
  static ntl::auto_ptr<Set> CreateCopy(const iDICOM_OBJECT_MODULE_SET_GENERAL& other) {
    auto set = other.GetModuleNumber() == N ? CreateEmpty() : nullptr;
    return set && set->Assign(static_cast<const Item&>(other)) ? std::move(set) : nullptr;
  }
};

}  // namespace ndl
