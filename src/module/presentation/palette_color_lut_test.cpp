/*
 * Checks that palettes are read, changed, compared, copied and saved as three tables that share an
 * entry width but not a length or first input. `Channels` puts the tables of a set into one line
 * of text, so a test can see at once which channels an operation touched and which it left.
 */
#include "module/presentation/palette_color_lut.h"

#include <gtest/gtest.h>

#include "tests/data_sets.h"
#include "tests/modules/fields.h"

namespace ndl_impl {
namespace {

constexpr auto kModule = ndl::ModuleNumber::kPaletteColorLUT;
constexpr TanTag kGreenDescriptor = 0x0028'1102;
constexpr TanTag kBlueData = 0x0028'1203;

// The three differ in length and first input on purpose. Blue is signed, to begin at -256.
const Attributes kPalette = {{tags::kRedPaletteDescriptor, "2\\0\\8"},
                             {0x0028'1201, "1\\2"},
                             {kGreenDescriptor, "3\\7\\8"},
                             {0x0028'1202, "3\\4\\5"},
                             {0x0028'1103, "1\\-256\\8", "SS"},
                             {kBlueData, "6"}};

// Of each channel: bits, first input, entries.
std::string Channels(const ndl::DICOM_OBJECT_MODULE_SET_INTERFACE<TanPaletteColorLUTObject>& set) {
  std::string text;
  for (const TanPaletteColorLUTObject& item : set) {
    for (const auto& channel : {item.Red(), item.Green(), item.Blue()}) {
      // Follows the table pointer directly, so each channel of the set must have a table.
      text +=
          Field(Shown(channel.GetBitsPerEntry()), channel.GetFirstMapped(), channel.GetTable()->GetWords());
    }
  }
  return text;
}

TEST(PaletteColorLUT, ChannelsShareOnlyTheirWidth) {
  const auto set = Loaded<kModule>(kPalette);
  EXPECT_EQ(Channels(*set), " 8=0,1,2 8=7,3,4,5 8=-256,6");
  // The longer blue data already in the target must be replaced and not mixed with the new.
  EXPECT_EQ(Saved(*set, {{kBlueData, "9\\9\\9"}}), Dumped(kPalette));
  // One descriptor of 16 bits widens all three channels, while the values stay the same.
  EXPECT_EQ(Channels(*Loaded<kModule>(kPalette + Attributes{{kGreenDescriptor, "3\\7\\16"}})),
            " 16=0,1,2 16=7,3,4,5 16=-256,6");
  EXPECT_TRUE(Loaded<kModule>(Without(kPalette, kBlueData))->IsEmpty());
}

TEST(PaletteColorLUT, SettingStopsAtTheFirstEmptyChannel) {
  const std::uint16_t entries[] = {9};
  const auto set = Loaded<kModule>(kPalette);
  // Green gets no entries: red is already replaced, green and blue keep the palette's tables.
  EXPECT_FALSE(set->Front().SetTable16({entries}, {}, {entries}));
  EXPECT_EQ(Channels(*set), " 16=0,9 8=7,3,4,5 8=-256,6");

  const std::uint8_t bytes[] = {7};
  // Red and blue leave out the first input and so begin at 0.
  EXPECT_TRUE(set->Front().SetTable8({bytes}, {bytes, 2}, {bytes}));
  EXPECT_EQ(Channels(*set), " 8=0,7 8=2,7 8=0,7");

  const auto other = ndl::TanPaletteColorLUTFactory::Create16({entries}, {entries}, {entries, 1});
  EXPECT_FALSE(set->Front().Equals(*other));
  EXPECT_TRUE(set->Front().SetFrom(*other));
  EXPECT_TRUE(set->Front().Equals(*other));
}

TEST(PaletteColorLUT, ANewItemCanBeCopied) {
  const auto set = Loaded<kModule>(kPalette);
  // The inserted item has no tables, and `Assign` must carry that state over instead of refusing
  // it. The front item then answers -1 for its count, also in a copy of the set.
  set->Front().Assign(set->Insert(ndl::kAtEnd));
  const auto copy = *set;
  ASSERT_EQ(copy.Count(), 2);
  EXPECT_EQ(copy.Front().Red().GetCount(), -1);
}

TEST(PaletteColorLUT, AFailedSaveSaysSoAndLeavesNoOldColour) {
  const std::uint8_t entries[] = {9};
  const auto set = Loaded<kModule>(kPalette);
  // A first input of 100'000 doesn't fit the 16 bits of a descriptor value, so writing red fails.
  // The old palette in the target must be gone by then.
  ASSERT_TRUE(set->Front().Red().SetTable8(entries, 100'000));
  EXPECT_EQ(Saved(*set, kPalette), "failed\n");
}

}  // namespace
}  // namespace ndl_impl
