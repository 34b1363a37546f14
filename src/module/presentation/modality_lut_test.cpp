/*
 * Checks the Modality LUT module through its set, its factory and its setters. Two attribute
 * lists, a rescale and a table, are the base from which the cases add or take away. Most tests
 * load them, look at the items and compare what is saved with the attributes that should result;
 * others work on items directly, for rounding, limits and clearing.
 */
#include "module/presentation/modality_lut.h"

#include <gtest/gtest.h>

#include "tests/data_sets.h"

namespace ndl_impl {
namespace {

using ndl::LUTKind;
using Type = ndl::ModalityLUTType;

constexpr auto kModule = ndl::ModuleNumber::kModalityLUT;
constexpr TanTag kSlope = 0x0028'1053;
constexpr TanTag kRescaleType = 0x0028'1054;
constexpr TanTag kTableType = 0x0028'3004;

const Attributes kRescale = {{tags::kRescaleIntercept, "-1024"}, {kSlope, "0.5"}, {kRescaleType, "HU"}};
// The descriptor means two entries, the first for input 5, of 16 bits each.
const Attributes kTable = {{0x0028'3002, "2\\5\\16"}, {kTableType, "OD"}, {0x0028'3006, "70\\30"}};

Attributes Tables(std::vector<Attributes> items) {
  return {Sequence(tags::kModalityLUTSequence, std::move(items))};
}

TEST(ModalityLUT, ReadsTheTablesAndThenTheRescale) {
  const Attributes both = kRescale + Tables({kTable});
  const auto set = Loaded<kModule>(both);
  // The table is at 0 and the rescale at 1, though the rescale comes first in the attributes.
  ASSERT_EQ(set->Count(), 2);
  EXPECT_EQ(Saved(*set), Dumped(both));

  const TanModalityObject& rescale = set->At(1);
  EXPECT_EQ(rescale.GetKind(), LUTKind::kRescale);
  EXPECT_EQ(rescale.GetModalityLUTType(), Type::kHounsfieldUnits);
  // A rescale answers the getters of a table with its own numbers: the slope as first mapped, the
  // intercept as largest value and -1 as count.
  EXPECT_EQ(rescale.GetFirstMapped(), 0.5);
  EXPECT_EQ(rescale.GetMaxValue(), -1024);
  EXPECT_EQ(rescale.GetCount(), -1);
  EXPECT_TRUE(rescale.IsOutputSigned());

  const TanModalityObject& table = set->At(0);
  EXPECT_EQ(table.GetKind(), LUTKind::kTable);
  EXPECT_EQ(table.GetModalityLUTType(), Type::kOpticalDensity);
  // Two entries from input 5 on end at 5 + 2 - 1 = 6.
  EXPECT_EQ(table.GetLastMapped(), 6);
  EXPECT_EQ(table.GetMinValue(), 30);
  EXPECT_EQ(table.GetBytesPerEntry(), 2);
  // The entries come as an untyped pointer, so the cast must agree with the two bytes per entry
  // checked above.
  EXPECT_EQ(static_cast<const std::uint16_t*>(table.GetEntries())[1], 30);
  EXPECT_FALSE(table.IsOutputSigned());
}

// A rescale without a usable slope is dropped, but a table beside it stays. An unknown type costs
// no item: "hu" in small letters still leaves the rescale.
TEST(ModalityLUT, LeavesOutOnlyWhatIsUnusable) {
  const struct {
    const char* name;
    Attributes attributes;
    std::int32_t want;
  } cases[] = {
      {"no slope", Without(kRescale, kSlope), 0},
      {"no slope beside a table", Without(kRescale, kSlope) + Tables({kTable}), 1},
      {"empty slope", kRescale + Attributes{{kSlope, ""}}, 0},
      {"blank slope", kRescale + Attributes{{kSlope, "  "}}, 0},
      {"all zero", {{tags::kRescaleIntercept, ""}, {kSlope, "0"}}, 0},
      {"rescale of an unknown type", kRescale + Attributes{{kRescaleType, "hu"}}, 1},
      {"tables of an unknown type",
       Tables({kTable + Attributes{{kTableType, "MGML"}}, Without(kTable, kTableType)}), 2},
  };
  for (const auto& c : cases) EXPECT_EQ(Loaded<kModule>(c.attributes)->Count(), c.want) << c.name;
}

TEST(ModalityLUT, RescalesTowardZeroAndWithinRange) {
  const auto rescaled = [](double slope, std::int32_t input) {
    return ndl::TanModalityLUTFactory::CreateRescale(Type::kNone, slope, 0)->GetValue(input);
  };
  EXPECT_EQ(rescaled(0.5, 5), 2);
  // -2.5 is cut to -2, where rounding down would give -3.
  EXPECT_EQ(rescaled(0.5, -5), -2);
  // The product, 1e311, is far beyond 32 bits and must stop at the limit instead of wrapping.
  EXPECT_EQ(rescaled(1e308, 1000), INT32_MAX);
  EXPECT_EQ(rescaled(1e308, -1000), INT32_MIN);
}

TEST(ModalityLUT, SavesATableWithoutATypeAsUnspecified) {
  const Attributes untyped = Without(kRescale, kRescaleType);
  const auto set = Loaded<kModule>(untyped);
  // The target's older slope is overwritten and its type removed, as the item has none.
  EXPECT_EQ(Saved(*set, {{kSlope, "9"}, {kRescaleType, "OD"}}), Dumped(untyped));

  const std::uint8_t entries[] = {1};
  // The table takes the place of the rescale in the same item, so no rescale attribute is saved
  // below.
  ASSERT_TRUE(set->Front().SetTable8(Type::kNone, entries, 0));
  EXPECT_EQ(Saved(*set),
            Dumped(Tables({{{0x0028'3002, "1\\0\\8"}, {kTableType, "US"}, {0x0028'3006, "1"}}})));
}

TEST(ModalityLUT, AnEmptyTableIsRefusedButAnEmptyRescaleClears) {
  TanModalityObject item;
  ASSERT_TRUE(item.SetRescale(Type::kHounsfieldUnits, 2, 3));
  // A refused table leaves the item as it was: the rescale of 2 and 3 is still there two lines on.
  EXPECT_FALSE(item.SetTable16(Type::kUnspecified, {}, 0));
  EXPECT_FALSE(item.SetFrom(TanModalityObject()));
  // The types differ here and the items are still equal; a different intercept is enough to part
  // them.
  EXPECT_TRUE(item.Equals(*ndl::TanModalityLUTFactory::CreateRescale(Type::kOpticalDensity, 2, 3)));
  EXPECT_FALSE(item.Equals(*ndl::TanModalityLUTFactory::CreateRescale(Type::kHounsfieldUnits, 2, 4)));

  // False here means emptied, not refused: kind, type and count all go back to those of a new
  // item.
  EXPECT_FALSE(item.SetRescale(Type::kHounsfieldUnits, 0, 0));
  EXPECT_EQ(item.GetKind(), LUTKind::kNone);
  EXPECT_EQ(item.GetModalityLUTType(), Type::kNone);
  EXPECT_EQ(item.GetCount(), 0);
}

}  // namespace
}  // namespace ndl_impl
