/*
 * Checks reading and writing of attributes against small data sets made in memory. The reader has
 * to get numbers out of whatever VR it meets, and texts in the character set of the data set
 * around them. The writer has to give back the same stored texts, shorten decimals and keep empty
 * values.
 */
#include <gmock/gmock.h>

#include "tests/data_sets.h"

namespace ndl_impl {
namespace {

using NUV_dicom::TransferSyntaxKind;
using testing::ElementsAre;

constexpr TanTag kTag = tags::kPixelSpacing;

TEST(AttributeReader, PutsUpWithAnyVR) {
  // Empty and malformed texts count as 0 among the decimals, so the values behind them keep their
  // places. An empty `shorts` also means that `Number` finds nothing. Binary numbers are
  // converted: 65535 wraps to -1, and -2.75 loses its fraction.
  const struct {
    Attribute attribute;
    std::vector<double> decimals;
    std::vector<std::int16_t> shorts;
  } cases[] = {
      {{kTag, " 1.5\\\\1E\\-2e1 "}, {1.5, 0, 0, -20}, {}},
      {{kTag, ""}, {}, {}},
      {{kTag, "0.5\\0.25", "UN"}, {0.5, 0.25}, {}},
      {{kTag, "65535\\2", "US"}, {65535, 2}, {-1, 2}},
      {{kTag, "-2.75", "FD"}, {-2.75}, {-2}},
      {Sequence(kTag, {{{kTag, "1"}}}), {}, {}},
  };
  for (const auto& c : cases) {
    const auto file = FileWith({c.attribute}, TransferSyntaxKind::kExplicitBig);
    SCOPED_TRACE(Dump(file.GetContent()));
    const AttributeReader data(&file.GetContent());
    EXPECT_EQ(data.Decimals(kTag), c.decimals);
    EXPECT_EQ(data.Numbers<std::int16_t>(kTag), c.shorts);
    EXPECT_EQ(data.Number<std::int16_t>(kTag).has_value(), !c.shorts.empty());
    EXPECT_EQ(data.FirstItem(kTag).IsEmpty(), !c.attribute.items);
  }
}

TEST(Attributes, TextsAreInTheCharacterSetAroundThem) {
  constexpr TanTag kName = 0x0070'0084, kExplanation = 0x0028'1055;
  using Texts = std::vector<std::u16string>;
  // The writer splits a text behind each delimiter, "=" included, which is why "β=μ" has its
  // escape sequence twice. No single set has all of "ö β": the first takes "ö" and the space, and
  // the second is turned to for "β".
  const struct {
    const char* character_set;
    TanTag tag;
    std::string stored;
    Texts texts;
  } cases[] = {
      {"", kExplanation, "5 \xB5m", {u"5 µm"}},
      {"ISO_IR 192", kExplanation, "119.58 cm\xC2\xB2\\B", {u"119.58 cm²", u"B"}},
      {"ISO_IR 144", kExplanation, "\xB8\xD2\xD0\xDD", {u"Иван"}},
      {"GB18030", kExplanation, "\x81\\\\B", {u"乗", u"B"}},  // a backslash within a character
      {"ISO 2022 IR 100\\ISO 2022 IR 126", kExplanation, "\x1B-F\xE2=\x1B-F\xEC", {u"β=μ"}},
      {"\\ISO 2022 IR 149", kExplanation, "\x1B$)C\xB1\xE8\\B", {u"김", u"B"}},
      {"ISO 2022 IR 100\\ISO 2022 IR 126", kExplanation, "\xF6 \x1B-F\xE2", {u"ö β"}},
      {"\\ISO 2022 IR 87", kName, "\x1B$B;3\x1B(B^\x1B$BED\x1B(B", {u"山^田"}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.character_set);
    const Attributes item = {{c.tag, c.stored}};
    // The character set stands outside the item, so the reader of the item has to take it over.
    const auto file = FileWith({{tags::kSpecificCharacterSet, c.character_set}, Sequence(kTag, {item})});
    EXPECT_EQ(AttributeReader(&file.GetContent()).FirstItem(kTag).WideTexts(c.tag), c.texts);

    auto copy = FileWith({{tags::kSpecificCharacterSet, c.character_set}});
    const NUV_dicom::TanDDEFactory factory(TransferSyntaxKind::kExplicitLittle);
    // Puts the backslash back between two texts, as `PutWideText` takes a single one. In the cases
    // with two, the second is "B".
    const std::u16string joined = c.texts.front() + (c.texts.size() > 1 ? u"\\B" : u"");
    AttributeWriter(copy.GetContent(), *factory.Get())
        .PutItems(kTag, std::array{joined},
                  [&](auto& target, auto& text) { return target.PutWideText(c.tag, text); });
    EXPECT_EQ(Dump(copy.GetContent()), Dump(file.GetContent()));
  }

  // In a name, "^" ends the effect of the escape sequence, so F6 is "ö" of the first set again and
  // not a Cyrillic letter.
  const Attributes cyrillic = {{tags::kSpecificCharacterSet, "ISO 2022 IR 100\\ISO 2022 IR 144"},
                               {kName, "\x1B-L\xB8\xD2\xD0\xDD^J\xF6rg"}};
  EXPECT_EQ(AttributeReader(&FileWith(cyrillic).GetContent()).WideText(kName), u"Иван^Jörg");
}

TEST(AttributeWriter, KeepsDecimalsShortAndEmptyValuesInTheirPlaces) {
  auto file = FileWith({{kTag, "old"}});
  const NUV_dicom::TanDDEFactory factory(TransferSyntaxKind::kExplicitLittle);
  AttributeWriter target(file.GetContent(), *factory.Get());
  // A decimal string has room for 16 characters. The first two values fill it exactly, sign and
  // exponent included.
  ASSERT_TRUE(target.Put(kTag, 6.123233995736766e-17, -1.0 / 3, 0.1, 512));
  ASSERT_TRUE(target.Put(tags::kImageType, "", "", "AXIAL"));
  EXPECT_THAT(target.Written().Texts(kTag),
              ElementsAre("6.1232339957E-17", "-0.3333333333333", "0.1", "512"));
  EXPECT_THAT(target.Written().Texts(tags::kImageType), ElementsAre("", "", "AXIAL"));
  EXPECT_FALSE(target.Put(tags::kRows, "text"));
  // Pixel spacing took the place of "old", image type was added, and the failed rows left nothing
  // behind.
  EXPECT_EQ(file.GetContent().Count(), 2);
}

}  // namespace
}  // namespace ndl_impl
