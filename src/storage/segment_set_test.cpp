/*
 * Exercises `TanRegularMemorySegments` with a few letters as the contents. `Range` makes a range
 * of equal elements out of a text, and `Text` turns what a set answers back into a text to
 * compare. The cases go from one thread's writes, reads and exchanges to threads that share a set,
 * then to two sets of one name, and end with sets that could not be made.
 */
#include "storage/segment_set.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <thread>
#include <vector>

#include "tests/shared_folder.h"

namespace NUV_std_impl {
namespace {

using NUV_std::SegmentRangePtr;

// The element size is the length divided by `count`, so the text must divide evenly: "aabbcc" with
// 3 gives three elements of two bytes.
SegmentRangePtr Range(std::string_view text, std::uint32_t count = 1) {
  return TanMemorySegmentRange::Create(text.data(), text.size() / count, count);
}

// Zero bytes become dots, which makes untouched segments visible, and a missing range becomes
// "null".
std::string Text(const SegmentRangePtr& range) {
  std::string text(range ? platform::AsChars(range->bytes()) : "null");
  std::ranges::replace(text, '\0', '.');
  return text;
}

TEST(SegmentSet, WritesOnlyWhatFits) {
  // UINT32_MAX + 2 is 1 in 32 bits, so a wrapped sum would seem to fit into three segments.
  const struct {
    const char* name;
    std::uint32_t first;
    const char* bytes;
    std::uint32_t count;
    const char* want;
  } cases[] = {
      {"the last two", 1, "aabb", 2, "..aabb"},
      {"a small element", 1, "a", 1, "..a..."},
      {"past the end", 2, "aabb", 2, "......"},
      {"an index that wraps around", UINT32_MAX, "aabb", 2, "......"},
      {"a large element", 0, "aaa", 1, "......"},
      {"nothing", 0, "", 1, "......"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    TanRegularMemorySegments set(2, 3);
    EXPECT_EQ(set.Write(c.first, *Range(c.bytes, c.count)), c.want != std::string("......"));
    EXPECT_EQ(Text(set.ReadRange(0, 3)), c.want);
  }
}

TEST(SegmentSet, ReadsAndExchangesWholeSegments) {
  TanRegularMemorySegments set(2, 3);
  set.Write(0, *Range("aabbcc", 3));
  const SegmentRangePtr range = Range("xx");
  // The swap is made in the range itself, which holds the former "bb" afterwards.
  EXPECT_TRUE(set.Exchange(1, *range));
  EXPECT_EQ(Text(range), "bb");
  EXPECT_FALSE(set.Exchange(0, *Range("y")));
  EXPECT_EQ(Text(set.ReadFirst()) + Text(set.Read(1)) + Text(set.ReadLast()), "aaxxcc");
  EXPECT_EQ(Text(set.ReadRange(2, 2)), "null");
}

TEST(SegmentSet, ExchangesAmongThreadsLoseNothing) {
  TanRegularMemorySegments set(1, 1);
  set.Write(0, *Range("e"));
  std::string held = "abcd";
  std::vector<std::jthread> threads;
  for (char& letter : held) {
    // Four letters are held and one is stored. An exchange that wasn't atomic would double one and
    // lose another.
    threads.emplace_back([&] {
      const SegmentRangePtr range = Range({&letter, 1});
      for (int round = 0; round < 1000; ++round) set.Exchange(0, *range);
      letter = *range->At(0);
    });
  }
  // Joins the threads, so that their last letters are in `held` before it is read.
  threads.clear();
  EXPECT_TRUE(std::ranges::is_permutation(held + Text(set.Read(0)), std::string("abcde")));
}

TEST(SegmentSet, ALaterSetOfTheNameEndsWhereTheFirstOneMadeTheFileEnd) {
  const SharedFolder folder;
  const TanRegularMemorySegments first(40'000, 1, "name");
  TanRegularMemorySegments second(40'000, 2, "name");
  EXPECT_TRUE(second.Write(0, *Range("a")));
  EXPECT_EQ(*first.Read(0)->At(0), 'a');
  EXPECT_FALSE(second.Write(1, *Range("a")));
  EXPECT_FALSE(second.Read(1));
}

TEST(SegmentSet, ThatIsFailedDoesNothing) {
  // The third size overflows: (2^63 + 1) * 2 is 2 in 64 bits.
  TanRegularMemorySegments sets[] = {
      {4, 0}, {0, 4}, {(1ull << 63) + 1, 2}, {4, 1, "", "/no/such/folder/file"}};
  for (auto& set : sets) {
    EXPECT_TRUE(set.IsFailed());
    EXPECT_NE(set.GetLastErrorText(), "");
    EXPECT_FALSE(set.ReadLast());
    EXPECT_FALSE(set.Write(0, *Range("a")));
  }
}

}  // namespace
}  // namespace NUV_std_impl
