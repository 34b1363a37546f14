#pragma once

#include <functional>
#include <initializer_list>
#include <string>
#include <vector>

#include "dataset/element_factory.h"
#include "module/attribute_reader.h"

namespace ndl_impl {

// Puts values into a data set or a sequence item, in the encoding of `factory`. It borrows both.
// False means that an element couldn't be made; what was written before stays.
class AttributeWriter {
 public:
  // For `character_set`, see `AttributeReader`.
  AttributeWriter(NUV_dicom::TanDDESet& target, NUV_dicom::iDDEFactory& factory,
                  std::string_view character_set = {})
      : target_(target), factory_(factory), character_set_(character_set) {}

  // What the target holds by now.
  AttributeReader Written() const { return AttributeReader(&target_, character_set_); }

  void Delete(std::initializer_list<TanTag> tags);

  // Replaces the attribute by one of the registry's VR; without values, by an empty one. Values are texts,
  // numbers (which IS and DS get as texts), or `platform::Bytes`: for OW, whole little-endian words.
  bool Put(TanTag tag, const auto&... values) {
    return PutValues(tag, {}, {NUV_dicom::ToArgument(values)...});
  }
  bool PutOrDelete(TanTag tag, std::string_view text);  // an empty text leaves no attribute
  // For people to read, in the target's character set.
  bool PutWideText(TanTag tag, std::u16string_view text);
  bool PutOrDelete(TanTag tag, std::u16string_view text);
  bool PutFraction(TanTag tag, double ratio);  // as two whole numbers, which keep three decimals
  // `Put` with the values of a range, and with another VR where the encoding tells VRs.
  template <typename Range = std::initializer_list<std::int64_t>>
  bool PutAll(TanTag tag, const Range& values, std::optional<NUV_dicom::TanVR> vr = {}) {
    std::vector<NUV_dicom::DDEArgument> arguments;
    for (const auto& value : values) arguments.push_back(NUV_dicom::ToArgument(value));
    return PutValues(tag, vr, arguments);
  }

  // Adds an item to a sequence for each of `things`, filled by `write(AttributeWriter&, thing)`: all or none.
  bool PutItems(TanTag sequence, const auto& things, auto write) {
    NewItems items;
    for (const auto& thing : things) {
      if (!MakeItem(items, [&](AttributeWriter& item) { return write(item, thing); })) return false;
    }
    return AddToSequence(sequence, std::move(items));
  }

  // Its two steps. An item that stays empty is left out. The sequence is made only when there are items for
  // it; one that is there keeps its own items but for the empty ones.
  using NewItems = std::vector<std::unique_ptr<NUV_dicom::iDDE>>;
  bool MakeItem(NewItems& items, const std::function<bool(AttributeWriter&)>& write);
  bool AddToSequence(TanTag sequence, NewItems items);

 private:
  bool PutValues(TanTag tag, std::optional<NUV_dicom::TanVR> vr,
                 const std::vector<NUV_dicom::DDEArgument>& values);
  bool Replace(std::unique_ptr<NUV_dicom::iDDE> element);

  NUV_dicom::TanDDESet& target_;
  NUV_dicom::iDDEFactory& factory_;
  std::string_view character_set_;
};

}  // namespace ndl_impl
