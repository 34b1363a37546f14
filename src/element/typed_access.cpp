/*
 * Gives typed access to a value whose class is known only at run time. Reads and writes of numbers
 * name the kinds that they accept, and `BufferOf` casts the value when its kind is among them. For
 * another kind it gives null, which becomes 0, nothing or false further up. The byte order is left
 * to the buffer's own number methods.
 */
#include "element/typed_access.h"

#include "element/element_set.h"
#include "element/encapsulated_pixel_data.h"
#include "element/value_classes.h"

namespace NUV_dicom {
namespace {

using enum ValueKind;

// The cast is unchecked, so `Kinds` may name just those whose class is a `TanValueBuffer`.
template <ValueKind... Kinds>
TanValueBuffer* BufferOf(TanValueBasis* value) {
  return ((value->kind() == Kinds) || ...) ? static_cast<TanValueBuffer*>(value) : nullptr;
}

template <typename T, ValueKind... Kinds>
std::optional<T> Read(TanValueBasis* value, std::size_t index) {
  const TanValueBuffer* buffer = BufferOf<Kinds...>(value);
  // Nothing means the wrong kind; an index past the end of the right kind throws in `NumberAt`.
  return buffer ? std::optional(buffer->NumberAt<T>(index)) : std::nullopt;
}

template <ValueKind... Kinds>
bool Push(TanValueBasis* value, auto number) {
  TanValueBuffer* buffer = BufferOf<Kinds...>(value);
  return buffer && buffer->PushNumber(number);
}

}  // namespace

platform::Bytes TanValueInterface::Data() const {
  const TanValueBuffer* buffer = AsBuffer();
  return buffer && buffer->Length() > 0 && !HoldsNumbers(buffer->kind()) ? buffer->Data() : platform::Bytes();
}

platform::Bytes TanValueInterface::DataAt(std::uint64_t offset, std::uint64_t count) const {
  // Two steps instead of a sum, which could wrap around. Of four bytes, offset 3 and count 2 leave
  // one byte after the first step, so the second gives nothing.
  platform::ByteCursor cursor(Data());
  return cursor.Take(offset) ? cursor.Take(count).value_or(platform::Bytes()) : platform::Bytes();
}

std::uint16_t TanValueInterface::GetUShort() const {
  // A `kWords` array gives 0 here, though `GetUShortAt(0)` reads its first word.
  return Read<std::uint16_t, kUShort, kShort>(value_, 0).value_or(0);
}
std::uint32_t TanValueInterface::GetULong() const {
  return Read<std::uint32_t, kULong, kLong>(value_, 0).value_or(0);
}
float TanValueInterface::GetFloat() const { return GetFloatAt(0).value_or(0); }
double TanValueInterface::GetDouble() const { return Read<double, kDouble>(value_, 0).value_or(0); }

std::optional<std::uint16_t> TanValueInterface::GetUShortAt(std::size_t index) const {
  return Read<std::uint16_t, kUShort, kShort, kWords>(value_, index);
}
std::optional<std::int32_t> TanValueInterface::GetLongAt(std::size_t index) const {
  // An unsigned 0xFFFFFFFE comes out as -2.
  return Read<std::int32_t, kLong, kULong, kLongWords>(value_, index);
}
std::optional<float> TanValueInterface::GetFloatAt(std::size_t index) const {
  return Read<float, kFloat>(value_, index);
}

void TanValueInterface::SetUShort(std::uint16_t number) {
  if (TanValueBuffer* buffer = BufferOf<kUShort>(value_)) buffer->SetNumberAt(0, number);
}

bool TanValueInterface::PushUShort(std::uint16_t number) { return Push<kUShort, kWords>(value_, number); }
bool TanValueInterface::PushShort(std::int16_t number) { return Push<kShort, kWords>(value_, number); }
// Takes both signs, as `PushLong` passes through it too. The 16-bit pushes accept just their own
// sign or a word array.
bool TanValueInterface::PushULong(std::uint32_t number) { return Push<kULong, kLong>(value_, number); }
bool TanValueInterface::PushFloat(float number) { return Push<kFloat>(value_, number); }
bool TanValueInterface::PushDouble(double number) { return Push<kDouble>(value_, number); }

bool TanValueInterface::PushText(std::string_view text) {
  TanCharArray* texts = As<TanCharArray>();
  if (texts) texts->AppendComponent(text);
  return texts != nullptr;
}

TanValueBuffer* TanValueInterface::AsBuffer() {
  // Relies on `HoldsBytes` being true just for kinds built on `TanValueBuffer`.
  return HoldsBytes(value_->kind()) ? static_cast<TanValueBuffer*>(value_) : nullptr;
}
// These stand here and not in the header because the casts need the complete classes.
TanDDEItemValue* TanValueInterface::AsItem() { return As<TanDDEItemValue>(); }
TanDDESequenceValue* TanValueInterface::AsSequence() { return As<TanDDESequenceValue>(); }
TanEPDValue* TanValueInterface::AsEPD() { return As<TanEPDValue>(); }

const TanValueBuffer* TanValueInterface::AsBuffer() const {
  return const_cast<TanValueInterface*>(this)->AsBuffer();
}
const TanDDESet* TanValueInterface::AsList() const {
  return HoldsElements(value_->kind()) ? static_cast<const TanDDESet*>(value_) : nullptr;
}
const TanDDEItemValue* TanValueInterface::AsItem() const { return As<TanDDEItemValue>(); }
const TanDDESequenceValue* TanValueInterface::AsSequence() const { return As<TanDDESequenceValue>(); }
const TanEPDValue* TanValueInterface::AsEPD() const { return As<TanEPDValue>(); }

}  // namespace NUV_dicom
