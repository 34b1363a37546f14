/*
 * Checks how the item of this module is read from a data set, how a save replaces what the target
 * holds, what a copy takes along and how instances are ordered. The tests build data sets from
 * attribute lists, load them with `Loaded<kModule>` and compare a save with the dump of the
 * attributes expected.
 */
#include "module/image/sop_common.h"

#include <gtest/gtest.h>

#include "tests/data_sets.h"

namespace ndl_impl {
namespace {

constexpr auto kModule = ndl::ModuleNumber::kSOPCommon;
constexpr TanTag kCharacterSet = 0x0008'0005;
constexpr TanTag kDate = 0x0008'0012;
constexpr TanTag kTime = 0x0008'0013;

const Attributes kUIDs = {{tags::kSOPClassUID, "1.2"}, {tags::kSOPInstanceUID, "3.4"}};

TEST(SOPCommon, NeedsItsUIDsButNoInstanceNumber) {
  const auto number = [](const Attributes& more) {
    const auto set = Loaded<kModule>(kUIDs + more);
    // No value means that no item was read, which -1, an item without a usable number, must not
    // hide.
    return set->IsEmpty() ? std::nullopt : std::optional(set->Front().Instance().GetInstanceNumber());
  };
  EXPECT_EQ(number({{tags::kInstanceNumber, " 12 "}}), 12);
  // An empty value counts as 0, whereas a negative or absent one gives -1.
  EXPECT_EQ(number({{tags::kInstanceNumber, ""}}), 0);
  EXPECT_EQ(number({{tags::kInstanceNumber, "-3"}}), -1);
  EXPECT_EQ(number({}), -1);
  EXPECT_EQ(number({{tags::kInstanceNumber, "1"}, {tags::kSOPInstanceUID, ""}}), std::nullopt);
}

TEST(SOPCommon, SavesOverWhatIsThere) {
  const Attributes dated = kUIDs + Attributes{{kDate, "20240229"}, {tags::kInstanceNumber, "7"}};
  const Attributes old = {{kCharacterSet, "ISO_IR 100"}, {kTime, "1200"}, {tags::kInstanceNumber, "1"}};
  const auto set = Loaded<kModule>(dated);
  EXPECT_EQ(Saved(*set, old), Dumped(dated));

  ASSERT_TRUE(set->Front().Set("1.2", "3.4"));
  // With no date, time or number in the item, the old time and number stay. Above, the date alone
  // was enough to remove the old time.
  EXPECT_EQ(Saved(*set, old), Dumped(kUIDs + Without(old, kCharacterSet)));
}

TEST(SOPCommon, KeepsTheCharacterSetOfTextsThatNeedIt) {
  // Two bytes outside ASCII, nested in a sequence: relabelling the target as ISO_IR 100 would
  // change how they read.
  const Attributes label = {{0x0070'0080, "\xC3\xB6"}};
  const Attributes old = {{kCharacterSet, "ISO_IR 192"}, Sequence(0x0008'1115, {label})};
  EXPECT_EQ(Saved(*Loaded<kModule>(kUIDs + Attributes{{kCharacterSet, "ISO_IR 100"}}), old),
            Dumped(kUIDs + old));
}

TEST(SOPCommon, OnlyCopiesTakeTheCharacterSet) {
  const TanSOPCommon source("1.2", "3.4", "ISO_IR 100", {7, "2024", "12", "5.6"}, "7.8");
  TanSOPCommon item;
  ASSERT_TRUE(item.SetFrom(source));
  EXPECT_TRUE(item.Equals(source));
  EXPECT_EQ(item.GetSpecificCharacterSet(), "");
  EXPECT_EQ(ndl::TanSOPCommonFactory::CreateCopy(source)->GetSpecificCharacterSet(), "ISO_IR 100");

  // The frame of reference does not count for `IsEmpty`, and clearing leaves it alone.
  item.Clear();
  EXPECT_TRUE(item.IsEmpty());
  EXPECT_EQ(item.GetFrameOfReferenceUID(), "7.8");
}

TEST(SOPCommon, InstancesAreOrderedByDateTimeAndNumber) {
  // The first entry has the latest time and highest number, so its date must decide; 8 precedes 1
  // by time.
  const TanDicomInstance ascending[] = {{9, "2024010", "23", ""},
                                        {8, "20240101", "08", ""},
                                        {1, "20240101", "09", ""},
                                        {2, "20240101", "09", ""}};
  for (const auto& a : ascending) {
    for (const auto& b : ascending) EXPECT_EQ(a.Less(b), &a < &b);
  }
}

}  // namespace
}  // namespace ndl_impl
