/*
 * Pins down how values of each class read, write and print, and what happens when the VR doesn't
 * fit the question. `Make` builds an element from a wire text, in which quoted parts are
 * characters and the rest hex bytes. The last test works on the buffer itself and takes it through
 * growing, shrinking and a failed resize.
 */
#include "element/typed_access.h"

#include <gtest/gtest.h>

#include "element/value_classes.h"
#include "tests/wire.h"

namespace NUV_dicom {
namespace {

// `wire` is in `order`.
std::unique_ptr<iDDE> Make(TanVR vr, std::string_view wire = "", std::endian order = std::endian::little) {
  auto element = MakeElement({.explicit_vr = true, .order = order}, 0x0009'1001, vr);
  // A sequence has no buffer, so its wire text is ignored.
  if (element->AsBuffer()) element->AsBuffer()->Assign(Wire(wire));
  return element;
}

TEST(TypedAccess, ShowsAndCountsEveryClass) {
  // Odd lengths are padded first, so the three bytes of the OB count as 4. A lone backslash parts
  // two empty texts in a CS, but is an ordinary character in an LT.
  const struct {
    TanVR vr;
    const char* wire;
    const char* text;
    int count;
  } cases[] = {
      {"SS", "FFFF 0700", "-1\\7", 2},
      {"UL", "FFFFFFFF", "4294967295", 1},
      {"SL", "00000080", "-2147483648", 1},
      {"FL", "0000C03F", "1.5", 1},
      {"FD", "9A9999999999B93F", "0.1", 1},
      {"US", "", "", 0},
      {"DS", "' 1.5\\2.5 '", "1.5\\2.5", 2},
      {"CS", "'\\'", "\\", 2},
      {"UI", "'1.2'", "1.2", 1},
      {"LO", "", "", 0},
      {"LT", "'a\\b'", "a\\b", -1},
      {"OB", "'abc'", "abc", 4},
      {"OW", "0100 CDAB", "0001|ABCD", 2},
      {"OF", "01000000", "00000001", 1},
      {"SQ", "", "", -1},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.vr.Text() + ' ' + c.wire);
    EXPECT_EQ(Make(c.vr, c.wire)->AsText(), c.text);
    EXPECT_EQ(Make(c.vr, c.wire)->Count(), c.count);
  }
}

TEST(TypedAccess, CutsLongValuesShort) {
  const auto numbers = Make("US");
  for (int i = 1; i <= 45; ++i) numbers->PushUShort(i);
  EXPECT_TRUE(numbers->AsText().ends_with("\\44\\45"));
  numbers->PushUShort(46);
  EXPECT_TRUE(numbers->AsText().ends_with("\\45\\46\\..."));
  EXPECT_EQ(Make("OB", std::string(200, '4'))->AsText().size(), 70u);
  EXPECT_EQ(Make("OW", std::string(800, '4'))->AsText().size(), 254u);
}

TEST(TypedAccess, ReadsNumbersOfEitherSignAndByteOrder) {
  EXPECT_EQ(Make("SS", "FFFF")->GetUShort(), 65535);
  EXPECT_EQ(Make("US", "FFFF")->GetShort(), -1);
  // 0x0102 is 258; read in little-endian order it would be 513.
  EXPECT_EQ(Make("US", "0102", std::endian::big)->GetUShort(), 258);
  EXPECT_EQ(Make("OW", "0000 FFFE", std::endian::big)->GetShortAt(1), -2);
  EXPECT_EQ(Make("UL", "FEFFFFFF")->GetLongAt(0), -2);
  EXPECT_EQ(Make("FL", "3F800000", std::endian::big)->GetFloat(), 1);
  // The class is right but the number is missing, so this throws instead of answering 0.
  EXPECT_THROW(Make("US")->GetUShort(), std::out_of_range);
  EXPECT_THROW(Make("US", "0300 0400")->TextAt(2), std::out_of_range);
}

TEST(TypedAccess, AnUnexpectedVRIsHarmless) {
  for (const TanVR vr : {TanVR("LT"), TanVR("UN"), TanVR("SQ")}) {
    const auto element = Make(vr, "0102030405060708");
    const Blob before = Encoded(*element);
    EXPECT_EQ(element->GetUShort() + element->GetULong() + element->GetFloat() + element->GetDouble(), 0);
    EXPECT_FALSE(element->GetUShortAt(0) || element->GetLongAt(0) || element->GetFloatAt(0) ||
                 element->TextAt(0));
    EXPECT_FALSE(element->PushUShort(1) || element->PushLong(1) || element->PushDouble(1) ||
                 element->PushText("a"));
    EXPECT_FALSE(element->AsItem() || element->AsEPD());
    // `TanItems` and `TanTags` take the null of a wrong class as an empty list.
    EXPECT_TRUE(TanItems(element->AsSequence()).IsEmpty() && TanTags(element->AsItem()).IsEmpty());
    element->SetUShort(9);
    EXPECT_EQ(Encoded(*element), before);
  }
}

TEST(TypedAccess, KeepsTextsEvenAndTheirComponentsAsStored) {
  const auto texts = Make("LO", "'A\\B'");
  // Three bytes were padded to four, and the space counts as part of the last component.
  EXPECT_EQ(texts->TextAt(1), "B ");
  EXPECT_EQ(texts->TextAt(2), "");
  texts->PushText("Z");
  // The old space is gone, and the five characters of the new text get one of their own.
  EXPECT_EQ(ToBlob(texts->Data()), Wire("'A\\B\\Z '"));
  const auto uid = Make("UI", "'1.2.3.4'");
  uid->SetText("1.2");
  // A UI is padded with a zero byte, not a space.
  EXPECT_EQ(ToBlob(uid->Data()), Wire("'1.2' 00"));
}

TEST(TypedAccess, TakesAPartOfItsOwnText) {
  const auto element = MakeElement({.tag = tags::kModality, .vr = "CS"});
  element->SetText("ORIGINAL\\PRIMARY");
  // The new text comes out of the one that it replaces.
  element->SetText(element->As<TanCharArray>()->ComponentAt(0));
  EXPECT_EQ(element->AsText(), "ORIGINAL");
}

// A missing `PushBack` makes this false instead of stopping the build.
template <typename Array>
constexpr bool kTakesOneMore = requires(Array array) {
  array.PushBack(1);
};
static_assert(kTakesOneMore<WordArray> && !kTakesOneMore<ByteArray>);

TEST(TypedAccess, GivesOnlyBytesThatAreInside) {
  const auto bytes = Make("OB", "01020304");
  EXPECT_EQ(ToBlob(bytes->DataAt(2, 2)), Wire("0304"));
  EXPECT_TRUE(bytes->DataAt(3, 2).empty());
  // Added up, 2 and this count would wrap around to 1.
  EXPECT_TRUE(bytes->DataAt(2, ~std::uint64_t{0}).empty());
  EXPECT_TRUE(Make("US", "0102")->Data().empty());
}

TEST(ValueBuffer, KeepsItsBytesThroughEveryKindOfStorage) {
  const auto element = Make("OB", "01020304");
  TanValueBuffer& value = *element->AsBuffer();
  for (const std::uint32_t length : {5u, 100u, 65'536u, 300u << 20, 4u, 100u}) {
    ASSERT_TRUE(value.Resize(length));
    EXPECT_EQ(element->Length(), length + length % 2);
    EXPECT_EQ(ToBlob(value.Data().first(4)), Wire("01020304"));
    // At 4 the last byte is the 04 of the data, which has to stay.
    if (length == 4) continue;
    // The 0xFF put at index 99 in the first round of 100 outlives the shrinking to 4, so the
    // second round shows whether `Resize` clears the bytes that it takes back.
    EXPECT_EQ(value.Data().back(), 0) << length;
    value.Data().back() = 0xFF;
  }
  EXPECT_FALSE(value.Resize(std::uint64_t{1} << 32));
  EXPECT_EQ(element->ErrorText(), "Unable to reallocate memory.");
  EXPECT_TRUE(!element->IsValid() && element->Length() == 0);
  // A failed resize isn't final: the next one that fits makes the value valid.
  EXPECT_TRUE(value.Resize(2) && element->IsValid());
}

}  // namespace
}  // namespace NUV_dicom
