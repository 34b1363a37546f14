#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "element/value.h"

namespace NUV_dicom {

class TanValueBuffer;
class TanDDESet;
class TanDDEItemValue;
class TanDDESequenceValue;
class TanEPDValue;

// Reads and writes an element's value without knowing its class or byte order.
//
// A file may give any attribute any VR, so a value of the wrong class is no mistake: reads answer 0 or
// nothing, and writes change nothing. Signed and unsigned numbers of one width stand for each other bit for
// bit. Asking a value of the right class for a number that it lacks throws `std::out_of_range`.
class TanValueInterface {
 public:
  std::uint64_t Length() const { return value_->Length(); }
  std::string_view ErrorText() const { return value_->ErrorText(); }
  // Numbers, array entries or texts between delimiters. -1 for a single text, a list of elements, a
  // delimiter.
  std::int64_t Count() const { return HoldsElements(value_->kind()) ? -1 : value_->Count(); }

  // The bytes of a text or an array; none for numbers and lists, or for a part that isn't inside.
  platform::Bytes Data() const;
  platform::Bytes DataAt(std::uint64_t offset, std::uint64_t count) const;

  // The first number.
  std::uint16_t GetUShort() const;
  std::int16_t GetShort() const { return static_cast<std::int16_t>(GetUShort()); }
  std::uint32_t GetULong() const;
  float GetFloat() const;
  double GetDouble() const;

  // These read arrays of their width too.
  std::optional<std::uint16_t> GetUShortAt(std::size_t index) const;
  std::optional<std::int16_t> GetShortAt(std::size_t index) const { return GetUShortAt(index); }
  std::optional<std::int32_t> GetLongAt(std::size_t index) const;
  std::optional<float> GetFloatAt(std::size_t index) const;

  // The whole value for people to read: trimmed, and cut short when it has many numbers or bytes.
  std::string AsText() const { return value_->Text(); }
  // A number in decimal, or one of several texts as it is stored.
  std::optional<std::string> TextAt(std::size_t index) const { return value_->TextAt(index); }

  void SetUShort(std::uint16_t number);  // over the first number of a US
  void SetText(std::string_view text) { value_->SetText(text); }

  // True when the value took it.
  bool PushUShort(std::uint16_t number);
  bool PushShort(std::int16_t number);
  bool PushULong(std::uint32_t number);
  bool PushLong(std::int32_t number) { return PushULong(number); }
  bool PushFloat(float number);
  bool PushDouble(double number);
  bool PushText(std::string_view text);

  // The value as its class; null when it has another.
  template <typename Value>
  Value* As() {
    return value_->kind() == Value::kKind ? static_cast<Value*>(value_) : nullptr;
  }
  template <typename Value>
  const Value* As() const {
    return const_cast<TanValueInterface*>(this)->As<Value>();
  }
  TanValueBuffer* AsBuffer();  // a text, an array or numbers
  TanDDEItemValue* AsItem();
  TanDDESequenceValue* AsSequence();
  TanEPDValue* AsEPD();
  const TanValueBuffer* AsBuffer() const;
  const TanDDESet* AsList() const;  // an item, a sequence or fragments
  const TanDDEItemValue* AsItem() const;
  const TanDDESequenceValue* AsSequence() const;
  const TanEPDValue* AsEPD() const;

 protected:
  TanValueInterface() = default;
  ~TanValueInterface() = default;

  TanValueBasis* value_ = nullptr;  // embedded in the element
};

}  // namespace NUV_dicom
