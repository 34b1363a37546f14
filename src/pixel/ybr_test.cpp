/*
 * Checks the YBR conversions against small frames with results worked out by hand. One table runs
 * through the kinds and layouts, both into a second buffer and in place, and the other tests cover
 * sources with more colours than their kind implies and frames that must be refused.
 */
#include "pixel/ybr.h"

#include <gtest/gtest.h>

#include <vector>

namespace NUV_image {
namespace {

using Buffer = std::vector<std::uint8_t>;

TEST(YBR, ConvertsEveryKindAndLayout) {
  const struct {
    const char* kind;
    int rows, columns, planar;
    Buffer source, want;
  } cases[] = {
      {"YBR_FULL",
       1,
       3,
       0,
       {255, 128, 255, 0, 128, 0, 200, 100, 150},
       {255, 165, 255, 0, 90, 0, 230, 194, 150}},
      {"YBR_FULL", 2, 1, 1, {0, 200, 128, 100, 0, 150}, {0, 90, 0, 230, 194, 150}},
      {"YBR_FULL_422", 1, 2, 1, {200, 100, 100, 150}, {230, 194, 150, 130, 94, 50}},
      {"YBR_PARTIAL_422",
       2,
       2,
       0,
       {16, 235, 128, 128, 20, 0, 128, 100},
       {0, 0, 0, 253, 253, 253, 0, 27, 4, 0, 22, 0}},
      {"YBR_PARTIAL_420",
       3,
       2,
       0,
       {20, 0, 128, 100, 0, 20, 16, 235, 128, 128},
       {0, 27, 4, 0, 22, 0, 0, 22, 0, 0, 27, 4, 0, 0, 0, 253, 253, 253}},
      {"YBR_ICT", 1, 2, 1, {100, 100, 0, 10, 0, 20}, {100, 100, 100, 127, 82, 117}},
      {"YBR_RCT", 1, 2, 0, {100, 10, 20, 0, 200, 200}, {113, 93, 103, 100, 0, 100}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.kind);
    TgbYBR ybr(c.rows, c.columns, c.planar, c.kind);
    Buffer frame(c.want.size());
    // Each source and each result is exactly as long as it must be, so one byte less on either
    // side has to fail.
    EXPECT_FALSE(ybr.Convert(std::span(c.source).subspan(1), frame));
    EXPECT_FALSE(ybr.Convert(c.source, std::span(frame).subspan(1)));
    EXPECT_TRUE(ybr.Convert(c.source, frame));
    EXPECT_EQ(frame, c.want);

    // The source now lies at the start of the memory that takes the result.
    std::ranges::copy(c.source, frame.begin());
    EXPECT_TRUE(ybr.ConvertInPlace(frame, c.source.size()));
    EXPECT_EQ(frame, c.want);
  }
}

// Six bytes for two pixels are enough for all colours, so the planar configuration counts again.
TEST(YBR, FindsAllColoursWhereTheKindHasFewer) {
  Buffer frame(6);
  EXPECT_TRUE(TgbYBR(1, 2, 0, "YBR_FULL_422").Convert(Buffer{255, 128, 255, 0, 128, 0}, frame));
  EXPECT_EQ(frame, (Buffer{255, 165, 255, 0, 90, 0}));
  EXPECT_TRUE(TgbYBR(1, 2, 1, "YBR_FULL_422").Convert(Buffer{0, 200, 128, 100, 0, 150}, frame));
  EXPECT_EQ(frame, (Buffer{0, 90, 0, 230, 194, 150}));
}

TEST(YBR, RefusesWhatItCannotConvert) {
  Buffer frame(18);
  // The bytes would suffice in both calls, 6 of 6 and 12 of 9. What fails is the odd number of
  // pixels, then the odd width.
  EXPECT_FALSE(TgbYBR(1, 3, 0, "YBR_FULL_422").ConvertInPlace(frame, 6));
  EXPECT_FALSE(TgbYBR(2, 3, 0, "YBR_PARTIAL_420").ConvertInPlace(frame, 12));
  // The trailing space makes the name unknown, so no kind is ever set.
  TgbYBR padded(1, 1, 0, "YBR_FULL ");
  EXPECT_FALSE(padded.ConvertInPlace(frame, frame.size()));
  EXPECT_EQ(padded.LastErrorText(), "Photometric interpretation is not YBR");
}

}  // namespace
}  // namespace NUV_image
