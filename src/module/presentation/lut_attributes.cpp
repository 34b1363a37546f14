/*
 * Turns a three-valued descriptor and its data into a lookup table, and back. Reading first
 * settles the count and the sign of the first input, then fetches the data as words, and at last
 * builds a table of bytes or of words. `ReadLUT` leaves the choice of width to its caller, while
 * the sequence items take it from their own descriptor. Writing puts out words whatever the width.
 */
#include "module/presentation/lut_attributes.h"

#include <utility>

#include "element/value_classes.h"

namespace ndl_impl {
namespace {

using Table = TanLUTDataGeneral;

constexpr LUTTags kSequenceItem = {.descriptor = tags::kLUTDescriptor, .data = tags::kLUTData};
constexpr TanTag kLUTExplanation = 0x0028'3003;

constexpr std::int32_t kWordValues = 0x10000;  // the longest table, whose count is stored as 0

struct Descriptor {
  std::int32_t count;
  std::int32_t first;
  std::int32_t bits;
};

// A sequence item seldom says whether its inputs are signed, and in implicit VR its descriptor can't either.
// But a table that runs from below zero across it would, read as unsigned, end behind the last word.
bool HasSignedInputs(const AttributeReader& data, LUTTags where, const Descriptor& as_unsigned) {
  // A pixel representation in the same data set decides alone. The VR and the range count only
  // without one.
  if (const auto representation = data.Number<std::uint16_t>(tags::kPixelRepresentation)) {
    return representation == 1;
  }
  // With 65520 as first input, 16 entries end exactly at 65536 and stay unsigned, but 17 make it
  // signed, so -16. `Find` is dereferenced unchecked, so call this only once the descriptor is
  // known to have values.
  return data.Find(where.descriptor)->VR() == "SS" || as_unsigned.first + as_unsigned.count > kWordValues;
}

// Whatever the VR: a long table is "UN" where "US" had no room for its length.
Table::Words WordsOf(const AttributeReader& data, TanTag tag) {
  const auto* bytes = data.Has(tag) ? data.Find(tag)->As<NUV_dicom::ByteArray>() : nullptr;
  if (!bytes) return data.Numbers<std::uint16_t>(tag);
  // Rounds up, so that 3 bytes get 2 words and the last byte isn't written past the end. The byte
  // left over stays 0.
  Table::Words words((bytes->Length() + 1) / sizeof(std::uint16_t));
  std::ranges::copy(bytes->Data(), reinterpret_cast<std::uint8_t*>(words.data()));
  return words;
}

std::optional<Descriptor> ReadDescriptor(const AttributeReader& data, LUTTags where) {
  const Table::Words values = WordsOf(data, where.descriptor);
  if (values.size() < 3) return std::nullopt;
  // The count must be widened from 0 to 65536 before the test for signed inputs, which adds it to
  // the first input.
  Descriptor read = {
      .count = values[0] == 0 ? kWordValues : values[0], .first = values[1], .bits = values[2]};
  if (HasSignedInputs(data, where, read)) read.first = static_cast<std::int16_t>(read.first);
  return read;
}

std::optional<Table> TableOfBytes(const Descriptor& descriptor, const Table::Words& words) {
  // One entry to a word: 272 is 0x0110 and gives 16, as the high byte is dropped. A single entry
  // fits both layouts and is taken here.
  if (std::ssize(words) == descriptor.count) {
    return Table(Table::Bytes(words.begin(), words.end()), descriptor.first);
  }
  // Two entries to a word, with an odd count padded: 3 entries need 2 words, and the count below
  // leaves the padding out. The word 513, 0x0201, gives 1 and then 2.
  if (std::ssize(words) != (descriptor.count + 1) / 2) return std::nullopt;
  const platform::Bytes low_byte_first(reinterpret_cast<const std::uint8_t*>(words.data()), descriptor.count);
  return Table(low_byte_first, descriptor.first);
}

Table TableOfWords(const Descriptor& descriptor, Table::Words words) {
  words.resize(descriptor.count);
  return Table(std::move(words), descriptor.first, descriptor.bits);
}

}  // namespace

bool DescribesBytes(const AttributeReader& data, LUTTags where) {
  const auto descriptor = ReadDescriptor(data, where);
  return descriptor && descriptor->bits == Table::kByteBits;
}

std::optional<Table> ReadLUT(const AttributeReader& data, LUTTags where, bool as_bytes) {
  const auto descriptor = ReadDescriptor(data, where);
  Table::Words words = WordsOf(data, where.data);
  // Tested before the descriptor is dereferenced. Without this, a table with no data at all would
  // come out as zeros from `TableOfWords`.
  if (!descriptor || words.empty()) return std::nullopt;
  return as_bytes ? TableOfBytes(*descriptor, words) : TableOfWords(*descriptor, std::move(words));
}

bool WriteLUT(AttributeWriter& target, LUTTags where, const Table& table) {
  const std::int32_t first = table.GetFirstMapped();
  const bool is_signed = first < 0;
  // The sign chooses the VR as well as the range: -32768 to -1 goes out as "SS", 0 to 65535 as
  // "US". Both limits are checked before anything is put into the target.
  const bool first_fits =
      is_signed ? std::in_range<std::int16_t>(first) : std::in_range<std::uint16_t>(first);
  return first_fits && table.GetCount() <= kWordValues &&
         target.PutAll(where.descriptor, {table.GetCount(), first, table.GetOutputBits()},
                       is_signed ? "SS" : "US") &&
         target.PutAll(where.data, table.GetWords(), "OW");
}

std::optional<TanLUTData> ReadLUTSequenceItem(const AttributeReader& data) {
  auto table = ReadLUT(data, kSequenceItem, DescribesBytes(data, kSequenceItem));
  // Compares bytes with entries, not words: 2 words are 4 bytes and still pass for 4 entries, the
  // last two being 0, but one word for 65536 entries is refused. `Find` has a result here, since
  // `ReadLUT` gives no table without data.
  if (!table || std::cmp_less(data.Find(tags::kLUTData)->Value().Length(), table->GetCount()))
    return std::nullopt;
  return TanLUTData(std::move(*table), data.WideText(kLUTExplanation));
}

bool WriteLUTSequenceItem(AttributeWriter& target, const TanLUTData& table) {
  return WriteLUT(target, kSequenceItem, table) &&
         target.PutOrDelete(kLUTExplanation, table.GetExplanation());
}

}  // namespace ndl_impl
