#include "module/attribute_reader.h"

#include <stdexcept>

#include "element/number_texts.h"
#include "element/value_buffer.h"
#include "module/character_set.h"

namespace ndl_impl {
namespace {

using namespace NUV_dicom;

std::int32_t ToInteger(std::string_view text) { return NUV_utility::TanStr2Int(text).ToInt(); }

double ToDecimal(std::string_view text) {
  try {
    return NUV_utility::TanStr2Float(text).ToDouble();
  } catch (const std::invalid_argument&) {
    return 0;
  }
}

template <typename T>
std::vector<T> Converted(const std::vector<std::string>& texts, T convert(std::string_view)) {
  std::vector<T> numbers(texts.size());
  std::ranges::transform(texts, numbers.begin(), convert);
  return numbers;
}

using platform::Trim;
std::u16string_view Trim(std::u16string_view text) {
  const auto is_blank = [](char16_t c) { return c <= u' '; };
  while (!text.empty() && is_blank(text.front())) text.remove_prefix(1);
  while (!text.empty() && is_blank(text.back())) text.remove_suffix(1);
  return text;
}

template <typename Text>
std::vector<Text> Split(std::basic_string_view<typename Text::value_type> text) {
  std::vector<Text> values;
  for (std::size_t begin = 0; begin <= text.size();) {
    const std::size_t end = std::min(text.find('\\', begin), text.size());
    values.emplace_back(Trim(text.substr(begin, end - begin)));
    begin = end + 1;
  }
  return values;
}

template <typename T>
std::vector<double> NumbersOf(const TanValueBuffer& value, std::size_t most) {
  std::vector<double> numbers(std::min<std::size_t>(value.Length() / sizeof(T), most));
  for (std::size_t i = 0; i < numbers.size(); ++i) numbers[i] = value.NumberAt<T>(i);
  return numbers;
}

TanItems<const TanDDESequenceValue> ItemsOf(const iDDE* sequence) {
  return TanItems(sequence ? sequence->AsSequence() : nullptr);
}

}  // namespace

AttributeReader::AttributeReader(const TanDDESet* set, std::string_view character_set)
    : set_(set), character_set_(character_set) {
  const iDDE* own = Find(tags::kSpecificCharacterSet);
  if (own && !own->Data().empty()) character_set_ = platform::AsChars(own->Data());
}

std::string AttributeReader::Text(TanTag tag) const {
  const iDDE* attribute = Find(tag);
  return attribute ? attribute->AsText() : "";
}

std::vector<std::string> AttributeReader::Texts(TanTag tag) const {
  const iDDE* attribute = Find(tag);
  const TanValueBuffer* value = attribute ? attribute->AsBuffer() : nullptr;
  if (!value || value->Length() == 0) return {};
  if (value->kind() == ValueKind::kTexts || attribute->VR() == "UN")
    return Split<std::string>(platform::AsChars(value->Data()));
  if (!HoldsNumbers(value->kind())) return {value->Text()};
  std::vector<std::string> texts;
  for (std::int64_t i = 0; i < value->Count(); ++i) texts.push_back(*value->TextAt(i));
  return texts;
}

std::u16string AttributeReader::WideText(TanTag tag) const {
  const iDDE* attribute = Find(tag);
  if (!attribute) return u"";
  // Not trimmed before: it may begin with an escape character.
  const std::string_view stored = platform::AsChars(attribute->Data());
  if (stored.empty()) return platform::Widen(attribute->AsText());
  return std::u16string(Trim(DecodeText(stored, character_set_, attribute->VR() == "PN")));
}

std::vector<std::u16string> AttributeReader::WideTexts(TanTag tag) const {
  return HasValue(tag) ? Split<std::u16string>(WideText(tag)) : std::vector<std::u16string>();
}

std::optional<std::int32_t> AttributeReader::Integer(TanTag tag) const {
  return HasValue(tag) ? std::optional(ToInteger(Text(tag))) : std::nullopt;
}

std::optional<double> AttributeReader::Decimal(TanTag tag) const {
  return HasValue(tag) ? std::optional(ToDecimal(Text(tag))) : std::nullopt;
}

std::vector<std::int32_t> AttributeReader::Integers(TanTag tag) const {
  return Converted(Texts(tag), ToInteger);
}

std::vector<double> AttributeReader::Decimals(TanTag tag) const { return Converted(Texts(tag), ToDecimal); }

std::vector<double> AttributeReader::StoredNumbers(TanTag tag, std::size_t most) const {
  const iDDE* attribute = Find(tag);
  const TanValueBuffer* value = attribute ? attribute->AsBuffer() : nullptr;
  if (!value) return {};
  switch (value->kind()) {
    case ValueKind::kUShort:
    case ValueKind::kWords:
      return NumbersOf<std::uint16_t>(*value, most);
    case ValueKind::kShort:
      return NumbersOf<std::int16_t>(*value, most);
    case ValueKind::kULong:
      return NumbersOf<std::uint32_t>(*value, most);
    case ValueKind::kLong:
      return NumbersOf<std::int32_t>(*value, most);
    case ValueKind::kFloat:
      return NumbersOf<float>(*value, most);
    case ValueKind::kDouble:
      return NumbersOf<double>(*value, most);
    default:
      return {};
  }
}

std::vector<std::uint8_t> AttributeReader::Bytes(TanTag tag, std::uint64_t most, std::uint64_t first) const {
  const iDDE* attribute = Find(tag);
  platform::Bytes stored = attribute ? attribute->Data() : platform::Bytes();
  if (stored.size() <= first) return {};
  const bool swaps = attribute->AsBuffer()->order() == std::endian::big;
  const std::size_t width = swaps ? TraitsOf(attribute->VR()).width : 1;
  const std::size_t wanted = std::min(most, stored.size() - first);
  // The first and the last byte that are wanted may stand at the far ends of their words.
  const std::size_t before = first % width;
  stored = stored.subspan(first - before);
  std::vector<std::uint8_t> bytes(std::min(before + wanted + width - 1, stored.size()));
  CopySwapped(stored.first(bytes.size()), bytes.data(), width);
  bytes.erase(bytes.begin(), bytes.begin() + before);
  bytes.resize(wanted);
  return bytes;
}

std::vector<AttributeReader> AttributeReader::Items(TanTag tag) const {
  const auto sequence = ItemsOf(Find(tag));
  std::vector<AttributeReader> items;
  for (std::int64_t i = 0, count = sequence.Count(); i < count; ++i) {
    items.emplace_back(sequence.Item(i), character_set_);
  }
  return items;
}

AttributeReader AttributeReader::Item(TanTag tag, std::int64_t index) const {
  const auto sequence = ItemsOf(Find(tag));
  const bool is_there = index >= 0 && index < sequence.Count();
  return AttributeReader(is_there ? sequence.Item(index) : nullptr, character_set_);
}

}  // namespace ndl_impl
