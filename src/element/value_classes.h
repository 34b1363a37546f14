// The values that hold numbers, arrays and texts.
#pragma once

#include <algorithm>
#include <type_traits>

#include "element/value_buffer.h"
#include "platform/text.h"

namespace NUV_dicom {

// Numbers of type T, kept in the byte order of their data set.
template <typename T, ValueKind Kind>
class TanValueSet : public TanValueBuffer {
 public:
  static constexpr ValueKind kKind = Kind;
  TanValueSet(TanVR vr, std::endian order) : TanValueBuffer(Kind, vr, order) {}

  std::int64_t Count() const final { return Length() / sizeof(T); }
  // An index past the end throws `std::out_of_range`.
  T At(std::size_t index) const { return NumberAt<T>(index); }
  void SetAt(std::size_t index, T number) { SetNumberAt(index, number); }
  // Not for bytes: each would be padded to two.
  bool PushBack(T number) requires(sizeof(T) > 1) { return PushNumber(number); }
};

// The numbers of an attribute, one or several: US, SS, UL, SL, FL, FD.
template <typename T, ValueKind Kind>
class TanCVSingle : public TanValueSet<T, Kind> {
 public:
  using TanValueSet<T, Kind>::TanValueSet;

  std::optional<std::string> TextAt(std::size_t index) const final {
    return platform::NumberToText(this->At(index));
  }
  // "1\2\3". A long list ends in "\...".
  std::string Text() const final {
    constexpr std::int64_t kMostShown = 46;
    std::string text;
    for (std::int64_t i = 0; i < std::min(this->Count(), kMostShown); ++i) {
      if (i > 0) text += '\\';
      text += *TextAt(i);
    }
    return this->Count() >= kMostShown ? text + "\\..." : text;
  }
};

// Words of 16 or 32 bits: AT, OW, OF and the Basic Offset Table.
template <typename T, ValueKind Kind>
class TanCVArray : public TanValueSet<T, Kind> {
 public:
  using TanValueSet<T, Kind>::TanValueSet;

  // "0001|ABCD", a line's worth. Big-endian words have no text.
  std::string Text() const final {
    constexpr std::size_t kLine = 254;
    std::string text;
    if (this->order() == std::endian::big) return text;
    for (std::int64_t i = 0; i < this->Count() && text.size() <= kLine; ++i) {
      text += platform::Hex(this->At(i), 2 * sizeof(T)) + '|';
    }
    if (!text.empty()) text.pop_back();
    return text;
  }
};

using WordArray = TanCVArray<std::uint16_t, ValueKind::kWords>;
using LongWordArray = TanCVArray<std::uint32_t, ValueKind::kLongWords>;

// Bytes that mean nothing to us: OB, UN, compressed fragments.
class ByteArray : public TanValueSet<std::uint8_t, ValueKind::kBytes> {
 public:
  using TanValueSet::TanValueSet;

  // The first 70 bytes as characters, trimmed.
  std::string Text() const final;
  void SetText(std::string_view text) final { ReplaceByText(std::string(text)); }
};

// One text, in which a backslash is a character like any other: AS, LT, ST, UT.
class SingleText : public TanValueBuffer {
 public:
  static constexpr ValueKind kKind = ValueKind::kText;
  SingleText(TanVR vr, std::endian order) : TanValueBuffer(kKind, vr, order) {}

  std::string Text() const final;  // trimmed
  void SetText(std::string_view text) final { ReplaceByText(std::string(text)); }
};

// Texts between delimiters: all the other text VRs.
class TanCharArray : public TanValueBuffer {
 public:
  static constexpr ValueKind kKind = ValueKind::kTexts;
  TanCharArray(TanVR vr, std::endian order) : TanValueBuffer(kKind, vr, order) {}

  // A backslash unless it is set.
  void SetDelimiter(char delimiter) { delimiter_ = delimiter; }

  std::int64_t Count() const final;
  // As it is stored, padding included. Empty past the end.
  std::string_view ComponentAt(std::size_t index) const;
  std::optional<std::string> TextAt(std::size_t index) const final { return std::string(ComponentAt(index)); }
  std::string Text() const final;  // all of it, trimmed

  // Both throw `std::runtime_error` when they find no memory.
  void SetText(std::string_view text) final;
  void AppendComponent(std::string_view component);

 private:
  char delimiter_ = '\\';
};

}  // namespace NUV_dicom
