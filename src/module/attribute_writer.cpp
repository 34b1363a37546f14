/*
 * Turns values into data elements and puts them into a data set or a sequence item. Single
 * attributes pass through `PutValues`, which fills an element by the kind of its buffer, and then
 * `Replace`, which hands it to the target. Items of a sequence are filled apart from the target,
 * each by a writer of its own, before `AddToSequence` moves them in.
 */
#include "module/attribute_writer.h"

#include <cmath>

#include "element/number_texts.h"
#include "element/value_buffer.h"
#include "module/character_set.h"

namespace ndl_impl {
namespace {

using namespace NUV_dicom;
using Values = std::vector<DDEArgument>;

// The separator depends on a value's place, not on what it holds, so empty texts keep their
// places: two of them and AXIAL give two backslashes before AXIAL.
std::string JoinedText(const Values& values) {
  std::string text;
  for (const DDEArgument& value : values) {
    if (&value != &values.front()) text += '\\';
    if (const auto* integer = std::get_if<std::int64_t>(&value)) text += std::to_string(*integer);
    if (const auto* decimal = std::get_if<double>(&value)) text += NUV_utility::DecimalText(*decimal);
    if (const auto* letters = std::get_if<std::string_view>(&value)) text += *letters;
  }
  return text;
}

// `values` must not be empty. Bytes are taken from the first value alone. Otherwise each value
// must be an integer, as `std::get` throws for others, and its low 16 bits are stored: -1 becomes
// 65535.
bool FillArray(TanValueBuffer& array, const Values& values) {
  if (const auto* bytes = std::get_if<platform::Bytes>(&values.front())) {
    return array.Assign(*bytes, std::endian::little);
  }
  if (array.kind() != ValueKind::kWords || !array.Allocate(values.size() * sizeof(std::uint16_t)))
    return false;
  for (std::size_t i = 0; i < values.size(); ++i) {
    array.SetNumberAt(i, static_cast<std::uint16_t>(std::get<std::int64_t>(values[i])));
  }
  return true;
}

void DeleteEmptyItems(TanDDESet& sequence) {
  // Backwards, so that a deletion doesn't shift the items still to be looked at.
  for (std::int64_t i = sequence.Count() - 1; i >= 0; --i) {
    const TanDDESet* item = sequence.At(i).AsItem();
    if (item && TanTags(item).IsEmpty()) sequence.DeleteAt(i);
  }
}

}  // namespace

void AttributeWriter::Delete(std::initializer_list<TanTag> tags) {
  for (const TanTag tag : tags) target_.Delete(tag);
}

bool AttributeWriter::PutOrDelete(TanTag tag, std::string_view text) {
  target_.Delete(tag);
  return text.empty() || Put(tag, text);
}

bool AttributeWriter::PutWideText(TanTag tag, std::u16string_view text) {
  return Put(tag, EncodeText(text, Written().character_set()));
}

bool AttributeWriter::PutOrDelete(TanTag tag, std::u16string_view text) {
  target_.Delete(tag);
  return text.empty() || PutWideText(tag, text);
}

bool AttributeWriter::PutFraction(TanTag tag, double ratio) {
  constexpr std::int32_t kLargestDenominator = 1000;
  std::int32_t denominator = 1;
  // Stops at the first power of ten that makes the product whole: 0.25 becomes 25 and 100. A third
  // ends at the limit, as 333 and 1000.
  while (denominator < kLargestDenominator && std::trunc(ratio * denominator) != ratio * denominator)
    denominator *= 10;
  return Put(tag, platform::Truncate(ratio * denominator), denominator);
}

bool AttributeWriter::PutValues(TanTag tag, std::optional<TanVR> vr, const Values& values) {
  auto element = factory_.MakeFromValues(tag, vr, {});
  if (!element || values.empty()) return Replace(std::move(element));
  TanValueBuffer* value = element->AsBuffer();
  if (!value) return false;
  if (HoldsNumbers(value->kind())) return Replace(factory_.MakeFromValues(tag, vr, values));
  const bool is_text = value->kind() == ValueKind::kTexts || value->kind() == ValueKind::kText;
  const bool filled =
      is_text ? value->Assign(platform::AsBytes(JoinedText(values))) : FillArray(*value, values);
  // The target changes only after the filling has succeeded, so a failure leaves the old
  // attribute.
  return filled && Replace(std::move(element));
}

bool AttributeWriter::Replace(std::unique_ptr<iDDE> element) {
  if (!element) return false;
  target_.Replace(std::move(element));
  return true;
}

bool AttributeWriter::MakeItem(NewItems& items, const std::function<bool(AttributeWriter&)>& write) {
  auto item = factory_.MakeItem(/*undefined_length=*/false);
  if (!item) return false;
  // The item isn't in the target yet, so the character set is handed on to encode its texts like
  // those around it.
  AttributeWriter writer(*item->AsItem(), factory_, Written().character_set());
  if (!write(writer)) return false;
  if (!item->AsItem()->IsEmpty()) items.push_back(std::move(item));
  return true;
}

bool AttributeWriter::AddToSequence(TanTag sequence, NewItems items) {
  if (items.empty()) return true;
  if (const iDDE* present = target_.Find(sequence); !present || !present->AsSequence()) {
    auto made = factory_.MakeSequence(GroupOf(sequence), ElementOf(sequence), /*undefined_length=*/false);
    if (!Replace(std::move(made))) return false;
  }
  // Looked up again, as `present` may be null or point to the element just replaced.
  TanDDESet& list = *target_.Find(sequence)->AsSequence();
  DeleteEmptyItems(list);
  for (auto& item : items) list.Insert(std::move(item));
  return true;
}

}  // namespace ndl_impl
