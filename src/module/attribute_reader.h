#pragma once

#include <algorithm>
#include <array>
#include <optional>
#include <string>
#include <vector>

#include "element/element_set.h"
#include "module/tags.h"
#include "platform/geometry.h"

namespace ndl_impl {

// The values of a data set or of a sequence item, which it borrows and leaves as it is.
// Nothing that a file can hold makes it throw: what is absent, empty or of a useless VR has no values.
class AttributeReader {
 public:
  // Null is a list without attributes. `character_set` is that of the list around it; its own comes first.
  explicit AttributeReader(const NUV_dicom::TanDDESet* set, std::string_view character_set = {});

  const NUV_dicom::TanDDESet* set() const { return set_; }
  std::string_view character_set() const { return character_set_; }
  bool IsEmpty() const { return NUV_dicom::TanTags(set_).IsEmpty(); }
  const NUV_dicom::iDDE* Find(TanTag tag) const {
    const NUV_dicom::iDDE* attribute = set_ ? set_->Find(tag) : nullptr;
    return attribute ? &attribute->Named() : nullptr;
  }
  bool Has(TanTag tag) const { return Find(tag) != nullptr; }
  bool HasValue(TanTag tag) const { return Has(tag) && Find(tag)->Value().Length() > 0; }

  // Trimmed. `Text` is the whole value with its backslashes, `Texts` its single values.
  std::string Text(TanTag tag) const;
  std::vector<std::string> Texts(TanTag tag) const;
  // The same for people to read, in the data set's character set.
  std::u16string WideText(TanTag tag) const;
  std::vector<std::u16string> WideTexts(TanTag tag) const;

  // Numbers that are stored as texts (IS, DS): the first, or all. A text that is no number reads as 0.
  std::optional<std::int32_t> Integer(TanTag tag) const;
  std::optional<double> Decimal(TanTag tag) const;
  std::vector<std::int32_t> Integers(TanTag tag) const;
  std::vector<double> Decimals(TanTag tag) const;

  // Binary numbers (US, SS, UL, SL, FL, FD) and words (OW, AT). An integer `T` keeps their low bits.
  template <typename T>
  std::optional<T> Number(TanTag tag) const {
    const std::vector<double> first = StoredNumbers(tag, 1);
    return first.empty() ? std::nullopt : std::optional(Convert<T>(first.front()));
  }
  template <typename T>
  std::vector<T> Numbers(TanTag tag) const {
    const std::vector<double> stored = StoredNumbers(tag, std::numeric_limits<std::size_t>::max());
    std::vector<T> numbers(stored.size());
    std::ranges::transform(stored, numbers.begin(), Convert<T>);
    return numbers;
  }

  // A copy of at most so many bytes of an array (OB, OW, UN), its words little endian.
  std::vector<std::uint8_t> Bytes(TanTag tag, std::uint64_t most, std::uint64_t first = 0) const;

  // The items of a sequence, the empty ones among them. One that isn't there is empty.
  std::vector<AttributeReader> Items(TanTag tag) const;
  AttributeReader Item(TanTag tag, std::int64_t index) const;
  AttributeReader FirstItem(TanTag tag) const { return Item(tag, 0); }

 private:
  template <typename T>
  static T Convert(double number) {
    if constexpr (std::is_integral_v<T>) return static_cast<T>(platform::Truncate<std::int64_t>(number));
    return static_cast<T>(number);
  }
  std::vector<double> StoredNumbers(TanTag tag, std::size_t most) const;

  const NUV_dicom::TanDDESet* set_;
  std::string_view character_set_;
};

// For an attribute that is of use only with `Count` values.
template <std::size_t Count, typename T>
std::optional<std::array<T, Count>> Exactly(const std::vector<T>& values) {
  if (values.size() != Count) return std::nullopt;
  std::array<T, Count> all;
  std::ranges::copy(values, all.begin());
  return all;
}

}  // namespace ndl_impl
