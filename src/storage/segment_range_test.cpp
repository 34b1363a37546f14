/*
 * Checks that both kinds of range keep the same contract for element access, failed creation and
 * copying, by running the same tests on each type. The one difference, assignment from a range
 * with another element size, has a test of its own.
 */
#include "storage/segment_range.h"

#include <gtest/gtest.h>

#include <thread>
#include <vector>

namespace NUV_std_impl {
namespace {

using NUV_std::SegmentRangePtr;
using platform::AsChars;

template <typename Range>
class EachRange : public testing::Test {};
using Ranges = testing::Types<TanMemorySegmentRange, TanMemorySegmentRangeAdditional>;
TYPED_TEST_SUITE(EachRange, Ranges);

// With three elements of four bytes, element 1 starts at byte 4 and has 8 bytes up to the end.
// Index 3 is the first past the end.
TYPED_TEST(EachRange, GivesEveryThreadTheSameElements) {
  const SegmentRangePtr range = TypeParam::Create("aaaabbbbcccc", 4, 3);
  const std::uint8_t* first = range->At(0);
  std::vector<std::jthread> threads;
  for (std::uint32_t i = 0; i < 3; ++i) {
    threads.emplace_back([=] {
      EXPECT_EQ(range->At(i), first + 4 * i);
      EXPECT_EQ(*range->At(i), 'a' + i);
      EXPECT_EQ(range->GetBytesFrom(i), 12 - 4 * i);
    });
  }
  EXPECT_EQ(range->At(3), nullptr);
  EXPECT_EQ(range->GetBytesFrom(4), 0u);
}

TYPED_TEST(EachRange, ThatCannotBeMadeIsEmpty) {
  const struct {
    const char* source;
    std::uint64_t element_size;
    // The last size times 2 wraps around to 2 in 64 bits, so a check of the product alone would
    // let it through.
    std::uint32_t count;
  } cases[] = {{nullptr, 4, 1}, {"a", 0, 1}, {"a", 1, 0}, {"a", (1ull << 63) + 1, 2}};
  for (const auto& c : cases) {
    const SegmentRangePtr range = TypeParam::Create(c.source, c.element_size, c.count);
    EXPECT_TRUE(range->IsEmpty());
    EXPECT_EQ(range->GetElementSize(), 0u);
    EXPECT_EQ(range->At(0), nullptr);
  }
}

// The count may change from one to three as long as the element size stays 2. The final source is
// empty and has element size 0, which empties both types, though by different paths.
TYPED_TEST(EachRange, AssignsACopy) {
  const SegmentRangePtr range = TypeParam::Create("aa", 2);
  range->Assign(*TanMemorySegmentRange::Create("bbccdd", 2, 3));
  range->Assign(*range);
  EXPECT_EQ(AsChars(range->bytes()), "bbccdd");
  range->Assign(*TanMemorySegmentRange::Create());
  EXPECT_TRUE(range->IsEmpty());
}

TEST(SegmentRange, OnlyOneOnTheHeapTakesAnotherElementSize) {
  const SegmentRangePtr heap = TanMemorySegmentRange::Create("aaa", 3);
  const SegmentRangePtr mapped = TanMemorySegmentRangeAdditional::Create("bbcc", 2, 2);
  heap->Assign(*mapped);
  EXPECT_EQ(heap->GetElementSize(), 2u);
  EXPECT_EQ(AsChars(heap->bytes()), "bbcc");
  // Element size 1 against 2: the mapped range drops its four bytes and takes nothing.
  mapped->Assign(*TanMemorySegmentRange::Create("d", 1));
  EXPECT_TRUE(mapped->IsEmpty());
}

}  // namespace
}  // namespace NUV_std_impl
