// Where in a data set a module stands: in top-level attributes, or in the items of a sequence.
//
// A source finds the place and calls the module's own two functions:
//   void ReadX(const AttributeReader& data, Items<X>& items);  appends what it can make of `data`
//   bool WriteX(AttributeWriter& target, const X& item);       is never given an empty item
// A reader that throws loses what it appended in that call and nothing else, unless memory is short.
#pragma once

#include <new>
#include <vector>

#include "module/attribute_reader.h"
#include "module/attribute_writer.h"
#include "module/module_set.h"
#include "platform/system/swallowed.h"

namespace ndl_impl {

template <typename Item>
using Items = std::vector<ntl::auto_ptr<Item>>;

template <typename Item>
void AppendUnlessEmpty(Items<Item>& items, Item item) {
  if (!item.IsEmpty()) items.push_back(std::make_unique<Item>(std::move(item)));
}

template <typename Item>
void CallReader(const AttributeReader& data, Items<Item>& items, auto&& read) {
  const std::size_t count = items.size();
  try {
    read(data, items);
  } catch (const std::bad_alloc&) {
    throw;
  } catch (const std::runtime_error&) {  // an item refuses what the file says
    items.resize(count);
  } catch (const std::exception&) {
    platform::ReportSwallowed();
    items.resize(count);
  }
}

// Reads once, if `data` has the attribute `key`.
template <typename Item>
void ReadFromIOD(const AttributeReader& data, TanTag key, Items<Item>& items, auto&& read) {
  if (data.Has(key)) CallReader(data, items, read);
}

// Reads each item of the sequence `key` that isn't empty.
template <typename Item>
void ReadFromSQ(const AttributeReader& data, TanTag key, Items<Item>& items, auto&& read) {
  for (const AttributeReader& item : data.Items(key)) {
    if (!item.IsEmpty()) CallReader(item, items, read);
  }
}

// Writes item after item into `target` itself, until one is empty or fails.
template <typename Item>
bool WriteToIOD(AttributeWriter& target, const ndl::DICOM_OBJECT_MODULE_SET_INTERFACE<Item>& set,
                auto&& write) {
  for (const Item& item : set) {
    if (item.IsEmpty() || !write(target, item)) return false;
  }
  return true;
}

// The same into new items of the sequence `key`. If that gets any, the set's referenced images go beside it.
template <typename Item>
bool WriteToSQ(AttributeWriter& target, TanTag key, const ndl::DICOM_OBJECT_MODULE_SET_INTERFACE<Item>& set,
               auto&& write) {
  AttributeWriter::NewItems made;
  const bool whole = WriteToIOD(target, set, [&](AttributeWriter&, const Item& item) {
    return target.MakeItem(made, [&](AttributeWriter& inside) { return write(inside, item); });
  });
  if (made.empty()) return whole;
  return target.AddToSequence(key, std::move(made)) &&
         WriteReferencedImageSequence(target, set.ReferencedImages()) && whole;
}

// The bases of a `TanDICOMObjectModule` that needs no more than that.

template <TanTag Key, auto Read, auto Write>
struct TanDICOMObjectModuleSetFromIOD {
  static void ReadItems(const AttributeReader& data, const NUV_dicom::TanDicomFileObject&, auto& items) {
    ReadFromIOD(data, Key, items, Read);
  }
  static bool WriteItems(AttributeWriter& target, const auto& set) { return WriteToIOD(target, set, Write); }
};

template <TanTag Key, auto Read, auto Write>
struct TanDICOMObjectModuleSetFromSQ {
  static void ReadItems(const AttributeReader& data, const NUV_dicom::TanDicomFileObject&, auto& items) {
    ReadFromSQ(data, Key, items, Read);
  }
  static bool WriteItems(AttributeWriter& target, const auto& set) {
    return WriteToSQ(target, Key, set, Write);
  }
};

// For a module that can't be saved.
struct ReadOnlyModule {
  static bool WriteItems(AttributeWriter&, const auto&) { return false; }
};

template <typename First, typename Second>
struct BothSources {
  static void ReadItems(const AttributeReader& data, const NUV_dicom::TanDicomFileObject& file, auto& items) {
    First::ReadItems(data, file, items);
    Second::ReadItems(data, file, items);
  }
  static bool WriteItems(AttributeWriter& target, const auto& set) {
    return First::WriteItems(target, set) && Second::WriteItems(target, set);
  }
};

}  // namespace ndl_impl
