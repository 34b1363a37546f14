/*
 * Checks tables of sequence items against data sets in several transfer syntaxes. Reading is tried
 * with literal attributes, for the layout of the entries and for the sign of the first input.
 * Writing is tried by reading the result back, and with tables just past the limits of a
 * descriptor.
 */
#include "module/presentation/lut_attributes.h"

#include <gtest/gtest.h>

#include "tests/data_sets.h"
#include "tests/modules/fields.h"

namespace ndl_impl {
namespace {

using NUV_dicom::TransferSyntaxKind;
using Table = TanLUTDataGeneral;

constexpr TanTag kDescriptor = 0x0028'3002;
constexpr TanTag kData = 0x0028'3006;

std::optional<TanLUTData> Read(const NUV_dicom::TanDicomFileObject& file) {
  return ReadLUTSequenceItem(AttributeReader(&file.GetContent()));
}

// Starts from a file without attributes, so that what is read back can only come from the writer.
// Nothing means that the table was refused.
std::optional<NUV_dicom::TanDicomFileObject> Written(const TanLUTData& table, TransferSyntaxKind kind) {
  auto file = FileWith({}, kind);
  const NUV_dicom::TanDDEFactory factory(kind);
  AttributeWriter writer(file.GetContent(), *factory.Get());
  return WriteLUTSequenceItem(writer, table) ? std::optional(std::move(file)) : std::nullopt;
}

TEST(LUTAttributes, ReadsEntriesHoweverTheyAreStored) {
  // Descriptors give the count, the first input and the bits. With 8 bits, 2 words fit 2 entries
  // singly, or 3 or 4 entries packed, but never 6. With 16 bits, missing words become 0 as long as
  // there is a byte for each entry.
  const struct {
    const char* name;
    const char* descriptor;
    Attribute data;
    const char* want;
  } cases[] = {
      {"words", "3\\0\\12", {kData, "7\\4095\\9"}, "16: 7,4095,9"},
      {"words as US", "2\\0\\16", {kData, "7\\65535", "US"}, "16: 7,65535"},
      {"words as SS", "2\\0\\16", {kData, "7\\-1", "SS"}, "16: 7,65535"},
      {"words as UN", "2\\0\\16", {kData, "\x01\x02\x03\x04", "UN"}, "16: 513,1027"},
      {"too few words", "4\\0\\16", {kData, "7\\8"}, "16: 7,8,0,0"},
      {"far too few words", "0\\0\\16", {kData, "7"}, "none"},
      {"too many words", "2\\0\\16", {kData, "7\\8\\9"}, "16: 7,8"},
      {"a byte in each word", "2\\0\\8", {kData, "272\\32"}, "8: 16,32"},
      {"packed bytes", "4\\0\\8", {kData, "513\\1027"}, "8: 1,2,3,4"},
      {"packed bytes, padded", "3\\0\\8", {kData, "513\\3"}, "8: 1,2,3"},
      {"packed bytes as OB", "4\\0\\8", {kData, "\x01\x02\x03\x04", "OB"}, "8: 1,2,3,4"},
      {"bytes that fit neither way", "6\\0\\8", {kData, "1\\2"}, "none"},
      {"no entries", "2\\0\\16", {kData}, "none"},
      {"short descriptor", "2\\0", {kData, "1\\2"}, "none"},
  };
  // The same expectations hold in both byte orders, for packed and for unknown data too.
  for (const auto kind : {TransferSyntaxKind::kExplicitLittle, TransferSyntaxKind::kExplicitBig}) {
    for (const auto& c : cases) {
      const auto table = Read(FileWith({{kDescriptor, c.descriptor}, c.data}, kind));
      // Width and entries go into one string, so that a table of the wrong width fails even when
      // its values are right.
      EXPECT_EQ(table ? Shown(table->GetBitsPerEntry()) + ": " + Shown(table->GetWords()) : "none", c.want)
          << c.name;
    }
  }
}

TEST(LUTAttributes, KnowsWhenTheFirstInputIsNegative) {
  // The first three cases are settled by an attribute or a VR. The others rest on the range alone:
  // 65520 + 16 is 65536 and still fits, 65520 + 17 doesn't, and a count of 0 stands for 65536
  // entries, which fit only from 0 on.
  const struct {
    const char* name;
    Attributes attributes;
    std::int32_t want;
  } cases[] = {
      {"signed pixels", {{kDescriptor, "4\\65520\\16"}, {tags::kPixelRepresentation, "1"}}, -16},
      {"unsigned pixels", {{kDescriptor, "32\\-16\\16", "SS"}, {tags::kPixelRepresentation, "0"}}, 65520},
      {"signed descriptor", {{kDescriptor, "4\\-16\\16", "SS"}}, -16},
      {"ends with the last word", {{kDescriptor, "16\\65520\\16"}}, 65520},
      {"would end behind it", {{kDescriptor, "17\\65520\\16"}}, -16},
      {"longest", {{kDescriptor, "0\\32768\\16"}}, -32768},
  };
  // One byte for each entry of the longest table, so no case fails for lack of data. Shorter
  // tables drop the surplus.
  const Attribute longest = {kData, std::string(65536, '\1'), "OB"};
  for (const auto& c : cases) {
    EXPECT_EQ(Read(FileWith(c.attributes + Attributes{longest})).value().GetFirstMapped(), c.want) << c.name;
  }
}

TEST(LUTAttributes, WrittenTablesComeBack) {
  // The first inputs are chosen for the sign: 40000 must not turn negative, -2 must not become
  // 65534, and -32768 is the lowest that fits, here with the most entries.
  const TanLUTData tables[] = {TanLUTData({Table::Bytes{1, 255, 3}, 40000}, u"Größe"),
                               TanLUTData({Table::Words{4095, 0, 7}, -2, 12}),
                               TanLUTData({Table::Words(65536, 40000), -32768})};
  // Implicit VR doesn't store "SS", so there the negative inputs come back only because their
  // tables would run past the last word: 65534 + 3 is 65537.
  for (const auto kind : {TransferSyntaxKind::kImplicitLittle, TransferSyntaxKind::kExplicitBig}) {
    for (const TanLUTData& table : tables) {
      const TanLUTData read = Read(Written(table, kind).value()).value();
      EXPECT_TRUE(read.Equals(table)) << table.GetFirstMapped();
      // `Equals` passes over the output bits, so the 12 of the second table need a check of their
      // own.
      EXPECT_EQ(read.GetOutputBits(), table.GetOutputBits());
    }
  }
}

TEST(LUTAttributes, RefusesWhatADescriptorCannotSay) {
  // Each table breaks one limit by one: the count, the highest unsigned first input, the lowest
  // signed one.
  for (const Table& table :
       {Table(Table::Bytes(65537), 0), Table(Table::Bytes(1), 65536), Table(Table::Bytes(1), -32769)}) {
    EXPECT_FALSE(Written(TanLUTData(table), TransferSyntaxKind::kExplicitLittle));
  }
}

}  // namespace
}  // namespace ndl_impl
