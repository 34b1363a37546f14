/*
 * Checks how overlays are read from data sets, saved into them and made from raw pixels. Most
 * tests start from `kDot`, an overlay with one set pixel, and change or move its attributes before
 * loading. The expected origins and plane numbers then show which pixel was found and which group
 * was used.
 */
#include "module/presentation/overlay.h"

#include <gtest/gtest.h>

#include "tests/data_sets.h"
#include "tests/wire.h"

namespace ndl_impl {
namespace {

using NUV_dicom::TransferSyntaxKind;

constexpr auto kModule = ndl::ModuleNumber::kOverlay;
constexpr TanTag kColumns = 0x6000'0011;
constexpr TanTag kType = 0x6000'0040;
constexpr TanTag kOrigin = 0x6000'0050;
constexpr TanTag kBitsAllocated = 0x6000'0100;
constexpr TanTag kBitPosition = 0x6000'0102;
constexpr TanTag kData = 0x6000'3000;

// Of its 4 by 4 pixels one is set, in row 2 and column 1.
const Attributes kDot = {{tags::kOverlayRows, "4"}, {kColumns, "4"},     {kType, "G"},
                         {kOrigin, "-5\\10"},       {kBitPosition, "0"}, {kData, "512"}};

Attributes InPlane(int plane, Attributes attributes) {
  // Planes lie two groups apart, so plane 15 is group 0x601E.
  for (Attribute& attribute : attributes) attribute.tag += NUV_dicom::MakeTag(2 * plane, 0);
  return attributes;
}

std::vector<int> Planes(const TanDICOMObjectModuleSet<kModule>& set) {
  std::vector<int> planes;
  for (const auto& overlay : set) planes.push_back(overlay.GetPlaneIndex());
  return planes;
}

TEST(Overlay, AGroupThatCannotBeReadLosesOnlyItself) {
  // Each fault alone must make plane 0 unreadable: no set pixel, no data, no size, no type, half
  // an origin, or a bit position that is absent or above 15.
  const Attribute faults[] = {{kData, "0"}, {kData, ""},    {kColumns, "0"},    {tags::kOverlayRows, "0"},
                              {kType, ""},  {kOrigin, "1"}, {kBitPosition, ""}, {kBitPosition, "16"}};
  for (const Attribute& fault : faults) {
    const auto set =
        Loaded<kModule>(kDot + Attributes{fault} + InPlane(1, kDot) + InPlane(15, kDot) + InPlane(16, kDot));
    EXPECT_EQ(Planes(*set), std::vector({1, 15})) << Dumped({fault});
  }
  EXPECT_TRUE(Loaded<kModule>(Without(kDot, kData))->IsEmpty());
  // Words 1 and 3 have bit 0 set, but an overlay with one bit allocated isn't kept in the pixel
  // words, so nothing may be read from them.
  const Attributes anonymized = {{kBitsAllocated, "1"}, {tags::kPixelData, "1\\2\\3\\4", "OW"}};
  EXPECT_TRUE(Loaded<kModule>(Without(kDot, kData) + anonymized)->IsEmpty());
}

TEST(Overlay, IsReadFromItsDataOrFromThePixelsInBothByteOrders) {
  // 4096 is bit 12 of word 9, the same pixel as in `kDot`. The 1 in the first word has another bit
  // and must not count.
  const Attributes embedded = {{kBitPosition, "12"},
                               {tags::kPixelData, "1\\0\\0\\0\\0\\0\\0\\0\\0\\4096\\0\\0", "OW"}};
  // With 8 bits allocated a word holds two pixels, the low byte first. The high byte of word 4 is
  // pixel 9, and 32768 sets its bit 7.
  const Attributes in_bytes = {
      {kBitPosition, "7"}, {tags::kBitsAllocated, "8"}, {tags::kPixelData, "1\\0\\0\\0\\32768\\0", "OW"}};
  // 5 rows of 4 need 20 bits, or three bytes. The fourth byte, 0xFF, is padding; with the bytes of
  // a word exchanged it would show up as set pixels.
  const Attributes odd_bytes = {{tags::kOverlayRows, "5"}, {kData, "512\\65280"}};
  for (const auto kind : {TransferSyntaxKind::kExplicitLittle, TransferSyntaxKind::kExplicitBig}) {
    for (const Attributes& overlay :
         {kDot, kDot + odd_bytes, Without(kDot, kData) + embedded, Without(kDot, kData) + in_bytes}) {
      const auto set = ndl::TanDICOMObjectModuleFactory<kModule>::Create(FileWith(overlay, kind));
      ASSERT_EQ(set->Count(), 1) << Dumped(overlay);
      const TanDICOMOverlay& dot = set->Front();
      // The origin moves with the box: -5 + 2 and 10 + 1.
      EXPECT_EQ(std::tuple(dot.GetPixelCount(), dot.GetOriginRow(), dot.GetOriginColumn()),
                std::tuple(1, -3, 11));
    }
  }
}

TEST(Overlay, IsSavedIntoItsOwnGroupOrElseAFreeOne) {
  const auto set = Loaded<kModule>(kDot + InPlane(2, kDot));
  const TanDICOMObjectModuleSet<kModule> copy = *set;
  auto file = FileWith({}, TransferSyntaxKind::kExplicitBig);
  const auto save = [&] {
    // A save that fails ends the expression before `Load`, so `set` keeps what the last good save
    // gave.
    return copy.Save(file.GetContent()) && set->Load(file) ? Planes(*set) : std::vector<int>();
  };
  EXPECT_EQ(save(), std::vector({0, 2}));
  // Groups 0 and 2 are taken now, so the two overlays go to 1 and 3. Each later save adds two
  // more, until the 16 planes are full and a save fails.
  EXPECT_EQ(save(), std::vector({0, 1, 2, 3}));
  while (!save().empty()) continue;
  EXPECT_EQ(set->Count(), 16);
  EXPECT_EQ(file.GetContent().Last()->Group(), 0x601E);
}

TEST(Overlay, IsMadeOfWordsAndOfTriples) {
  const auto overlay =
      ndl::TanDICOMOverlayFactory::CreateFromWords({.type = 'G'}, Wire("0010 0000"), {2, 1}, 12);
  EXPECT_EQ(std::tuple(overlay->GetType(), overlay->GetPixelCount()), std::tuple('G', 1));
  EXPECT_TRUE(overlay->SetFromTriples({.type = 'R'}, Wire("000001 000100"), {2, 1}));
  EXPECT_EQ(std::tuple(overlay->GetType(), overlay->GetPixelCount()), std::tuple('R', 2));
}

TEST(Overlay, ReportsABufferThatIsTooSmall) {
  // 0x09 sets two opposite corners, so the box is the whole plane and needs 4 bytes.
  const auto overlay =
      ndl::TanDICOMOverlayFactory::CreateFromBits({.type = 'R', .label = "L"}, Wire("09"), {2, 2});
  Blob pixels(3);
  EXPECT_FALSE(overlay->GetBitmap8(pixels));
  EXPECT_EQ(overlay->GetLastError(), "overlay-error");
  pixels.resize(4);
  EXPECT_TRUE(overlay->GetBitmap8(pixels));
  EXPECT_EQ(overlay->GetLastError(), "");

  // A plane without set pixels fails, and takes the former type and label with it.
  EXPECT_FALSE(overlay->SetFromBits({.type = 'G'}, Wire("00"), {2, 2}));
  EXPECT_TRUE(overlay->IsEmpty() && overlay->GetType() == 0 && overlay->GetLabel().empty());
}

}  // namespace
}  // namespace ndl_impl
