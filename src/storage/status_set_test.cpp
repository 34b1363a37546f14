/*
 * Checks that sets of one name share their statuses, that these lie in storage as consecutive
 * 32-bit numbers, and that an index past the end or an empty set gets no agreement.
 */
#include "storage/status_set.h"

#include <gtest/gtest.h>

#include "tests/shared_folder.h"

namespace NUV_std_impl {
namespace {

using namespace NUV_std;

TEST(StatusSet, IsSharedUnderThePoolsNameAsPlainNumbers) {
  const SharedFolder folder;
  TanAsynchStatusSet set(3, "img");
  EXPECT_TRUE(set.AreAll(SegmentStatusEmpty));
  EXPECT_EQ(set.ExchangeStatus(1, SegmentStatusLoading), SegmentStatusEmpty);
  EXPECT_EQ(TanAsynchStatusSet(3, "img").ExchangeStatus(2, SegmentStatusFailed), SegmentStatusEmpty);
  EXPECT_EQ(set.GetStatus(2), SegmentStatusFailed);
  EXPECT_FALSE(set.AreAll(SegmentStatusEmpty));

  // Three statuses of four bytes are read as one segment of 12: 0, then 2, then -1 as four bytes
  // of 0xFF.
  const SegmentRangePtr raw = TanRegularMemorySegments(12, 1, "img.staus").Read(0);
  EXPECT_EQ(platform::AsChars(raw->bytes()), std::string("\0\0\0\0\2\0\0\0\xFF\xFF\xFF\xFF", 12));
}

TEST(StatusSet, AnswersNothingPastItsEnd) {
  EXPECT_FALSE(TanAsynchStatusSet(3).GetStatus(3));
  EXPECT_FALSE(TanAsynchStatusSet(3).ExchangeStatus(3, SegmentStatusReady));
  EXPECT_FALSE(TanAsynchStatusSet(0).AreAll(SegmentStatusEmpty));
}

}  // namespace
}  // namespace NUV_std_impl
