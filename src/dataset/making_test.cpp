/*
 * Makes elements through factories of several transfer syntax kinds and compares their encoded
 * bytes with hand-written wire text. A second test expects null where tag, VR and values don't go
 * together. The kind behind a factory decides byte order, header form and whether pixel data is
 * encapsulated, so the expected bytes depend on both the call and its holder.
 */
#include <gtest/gtest.h>

#include "dataset/factories.h"
#include "dataset/factory_basis.h"
#include "tests/wire.h"

namespace NUV_dicom {
namespace {

using enum TransferSyntaxKind;

TEST(Making, FillsEachVRFromItsValues) {
  const TanDDEFactory implicit_holder(kImplicitLittle), little_holder(kExplicitLittle),
      big_holder(kExplicitBig), rle_holder(kRle);
  iDDEFactory &implicit = *implicit_holder.Get(), &little = *little_holder.Get(), &big = *big_holder.Get();
  // An odd length, so that the padding shows: three bytes are written as length 4 with a zero
  // behind them.
  const Blob odd = Wire("010203");
  // Native pixel data joins both pieces to six bytes without padding between them. Encapsulated,
  // each is padded to four, so the second offset in the table is 0C, an item header of 8 and a
  // value of 4.
  const platform::Bytes pieces[] = {odd, odd};
  // Integers keep their low 16 bits: 65536 becomes 0000 and -1 becomes FFFF. The groups of a PN
  // are joined by "=", while an LT takes one value and keeps its backslash.
  const std::pair<std::unique_ptr<iDDE>, const char*> cases[] = {
      {big.MakeByTag(0x0028, 0x3002, 65536, -1, 12), "0028 3002 'US' 0006 0000 FFFF 000C"},
      {little.MakeByTag(0x0070, 0x0022, 1.5, 2), "7000 2200 'FL' 0800 0000C03F 00000040"},
      {little.MakeByTag(0x0028, 0x0030, "1", std::string("2")), "2800 3000 'DS' 0400 '1\\2 '"},
      {little.MakeByTag(0x0008, 0x0008, nullptr, "X", 0, "Y"), "0800 0800 'CS' 0400 'X\\\\Y'"},
      {little.MakeByTag(0x0010, 0x0010, "A^B", "D"), "1000 1000 'PN' 0600 'A^B=D '"},
      {little.MakeByTag(0x0020, 0x4000, "a\\b", "unread"), "2000 0040 'LT' 0400 'a\\b '"},
      {little.MakeByTag(0x0028, 0x3006), "2800 0630 'OW' 0000 00000000"},
      {little.MakeByTag(0x0009, 0x1001, odd), "0900 0110 'UN' 0000 04000000 01020300"},
      {little.MakeByTagWithVR(0x0028, 0x0120, "SS", -1), "2800 2001 'SS' 0200 FFFF"},
      {implicit.MakeByTagWithVR(0x0028, 0x0120, "LO", -1), "2800 2001 02000000 FFFF"},
      {little.MakeByTagWithVR(0x7FE0, 0x0010, "OB", odd), "E07F 1000 'OW' 0000 04000000 01020300"},
      {little.MakeByTag(0x0008, 0x1140, 0x100), "0800 4011 'SQ' 0000 00000000"},
      {big.MakeSequence(0x0008, 0x1140, true), "0008 1140 'SQ' 0000 FFFFFFFF FFFEE0DD 00000000"},
      {implicit.MakeByTag(0xFFFE, 0xE000, true), "FEFF00E0 FFFFFFFF FEFF0DE0 00000000"},
      {little.MakePixelDataFromFragments("OB", pieces), "E07F 1000 'OB' 0000 06000000 010203 010203"},
      {TanDDEFactoryBasis(TransferSyntaxKind::kRle).MakePixelDataFromBuffer("OB", odd),
       "E07F 1000 'OB' 0000 04000000 01020300"},
      {rle_holder.Get()->MakePixelDataFromFragments("OW", pieces),
       "E07F 1000 'OB' 0000 FFFFFFFF  FEFF00E0 08000000 00000000 0C000000"
       "FEFF00E0 04000000 01020300  FEFF00E0 04000000 01020300  FEFFDDE0 00000000"},
  };
  for (const auto& [element, wire] : cases) {
    // Ends the test on null, which the next line would dereference.
    ASSERT_TRUE(element) << wire;
    EXPECT_EQ(Encoded(*element), Wire(wire)) << wire;
  }
}

TEST(Making, GivesNothingForWhatDoesNotSuit) {
  const TanDDEFactory holder(kExplicitLittle);
  iDDEFactory& factory = *holder.Get();
  EXPECT_FALSE(factory.MakeByTag(0x0028, 0x0010, "512"));
  EXPECT_FALSE(factory.MakeByTag(0x0028, 0x0010, 1.5));
  EXPECT_FALSE(factory.MakeByTag(0x0008, 0x0060, 7));
  // The same tag without a value gives an empty OW above, so it is the number that is refused
  // here.
  EXPECT_FALSE(factory.MakeByTag(0x0028, 0x3006, 7));
  EXPECT_FALSE(factory.MakeByTag(0xFFFE, 0xE00D));
  EXPECT_FALSE(factory.MakeByTagWithVR(0x0028, 0x0010, "XX"));
  EXPECT_FALSE(factory.MakePixelDataFromFragments("US", {}));
}

}  // namespace
}  // namespace NUV_dicom
