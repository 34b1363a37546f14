/*
 * Checks lookups at and beyond both ends of a table, then how comparison and assignment treat
 * width and explanation.
 */
#include "module/presentation/lut_table.h"

#include <gtest/gtest.h>

#include <limits>

namespace ndl_impl {
namespace {

using Table = TanLUTDataGeneral;

TEST(LUTTable, InputsOutsideTakeTheNearestEntry) {
  using Limits = std::numeric_limits<std::int32_t>;
  // Maps the inputs -2 to 1. The entry 65535 shows that words aren't taken for signed numbers, as
  // it would come out as -1.
  const Table table(Table::Words{20, 10, 65535, 40}, -2);
  const std::pair<std::int32_t, std::int32_t> cases[] = {
      {Limits::min(), 20}, {-2, 20}, {-1, 10}, {0, 65535}, {1, 40}, {2, 40}, {Limits::max(), 40}};
  for (const auto& [input, want] : cases) EXPECT_EQ(table.GetValue(input), want) << input;
  EXPECT_EQ(table.GetLastMapped(), 1);
  EXPECT_EQ(table.GetMinValue(), 10);
  EXPECT_EQ(table.GetMaxValue(), 65535);

  const Table empty(Table::Bytes(), 5);
  EXPECT_TRUE(empty.IsEmpty());
  EXPECT_EQ(empty.GetValue(5), 0);
  EXPECT_EQ(empty.GetMaxValue(), 0);
}

TEST(LUTTable, WidthsDoNotMix) {
  const Table bytes(Table::Bytes{1, 2}, 0), words(Table::Words{1, 2}, 0);
  EXPECT_FALSE(bytes.Equals(words));

  TanLUTData named(words, u"bone");
  EXPECT_THROW(named.Assign(bytes), std::bad_cast);
  // Asked of the plain table, the comparison leaves out the explanation. Asked of the named one,
  // below, it counts.
  EXPECT_TRUE(words.Equals(named));
  EXPECT_FALSE(named.Equals(TanLUTData(words)));
  // A plain table brings no explanation, so assigning it wipes out "bone".
  named.Assign(words);
  EXPECT_TRUE(named.Equals(TanLUTData(words)));
}

}  // namespace
}  // namespace ndl_impl
