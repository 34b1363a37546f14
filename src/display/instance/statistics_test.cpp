/*
 * Drives the statistics through their public calls and compares whole texts, so that the numbers,
 * the decimals and the separators are all checked at once. The fixture keeps the words that the
 * object under test borrows, and its helper Text also checks that the returned flag agrees with
 * whether there is a text. GoogleTest builds a new fixture for each test, so switches and names
 * set in one don't reach the next.
 */
#include "display/instance/statistics.h"

#include <gtest/gtest.h>

#include "platform/text.h"

namespace NUV_image {
namespace {

using platform::Rect;

class Statistics : public testing::Test {
 protected:
  void Use(std::vector<std::uint16_t> words, platform::Size size, bool is_signed = false) {
    // SetImage borrows the pixels, so they must live in the fixture and not in the parameter.
    words_ = std::move(words);
    const platform::Bytes bytes(reinterpret_cast<std::uint8_t*>(words_.data()), 2 * words_.size());
    ASSERT_TRUE(statistics_.SetImage(bytes, {size, 1, 16, is_signed}));
  }
  std::string Text(bool succeeded) const {
    EXPECT_EQ(succeeded, !statistics_.IsTextEmpty());
    return platform::Narrow(statistics_.GetText());
  }
  std::string OfRect(const Rect& rect) { return Text(statistics_.Compute(rect, RegionKind::kRectangle)); }

  std::vector<std::uint16_t> words_;
  TgbStatisticsFunctions statistics_;
};

TEST_F(Statistics, TellWhatIsSwitchedOn) {
  // The 99s lie just outside the measured 2 x 2 square, so a run one column too long would show in
  // the mean.
  Use({1, 2, 99, 3, 4, 99}, {3, 2});
  EXPECT_EQ(OfRect({0, 0, 2, 2}), "Mean:2.5,\nStd.Dev.:1.1");
  EXPECT_EQ(OfRect({0, 0, 4, 2}), "");
  statistics_.SetShowMin(true);
  statistics_.SetShowMax(true);
  statistics_.SetShowStdDev(false);
  statistics_.SetMaxName(u"%s");
  // With the factor still 1 no heading may appear. The name "%s" must come out as it stands.
  statistics_.SetSUVEnabled(true);
  EXPECT_EQ(OfRect({0, 0, 2, 2}), "Min.:1.0,\n%s:4.0,\nMean:2.5");
  statistics_.SetSUVFactor(0.5);
  EXPECT_EQ(OfRect({0, 0, 2, 2}), "SUV statistics:\nMin.:2.0,\n%s:8.0,\nMean:5.0");
}

TEST_F(Statistics, SumBeyond32Bits) {
  // The sum is 90000 * 65535 = 5898150000, more than even an unsigned 32-bit number holds.
  Use(std::vector<std::uint16_t>(300 * 300, 65535), {300, 300});
  EXPECT_EQ(OfRect({0, 0, 300, 300}), "Mean:65535.0,\nStd.Dev.:0.0");
}

TEST_F(Statistics, TakeOnlyThePixelsInsideAFigure) {
  std::vector<std::uint16_t> places;
  for (int i = 0; i < 100; ++i) places.push_back(i);  // 10 y + x
  Use(places, {10, 10});
  statistics_.SetShowMin(true);
  statistics_.SetShowMax(true);
  statistics_.SetShowStdDev(false);
  // The circle takes columns 3 and 4 in rows 2 and 5, and columns 2 to 5 in the rows between. The
  // triangle is cut at columns 5, 4, 3 and 2 in rows 1 to 4, which leaves ten pixels with the sum
  // 220.
  const struct {
    const char* name;
    RegionKind kind;
    platform::RealRect bounds;
    std::vector<TgbRealValuePoint> vertices;
    const char* want;
  } cases[] = {
      {"circle", RegionKind::kEllipse, {2, 2, 6, 6}, {}, "Min.:23.0,\nMax.:54.0,\nMean:38.5"},
      {"over the edge", RegionKind::kEllipse, {-2, 2, 2, 6}, {}, "Min.:20.0,\nMax.:50.0,\nMean:35.3"},
      {"round a centre", RegionKind::kEllipse, {2.4, 2, 2.6, 3}, {}, "Min.:22.0,\nMax.:22.0,\nMean:22.0"},
      {"between centres", RegionKind::kEllipse, {2.6, 2, 3.4, 9}, {}, ""},
      {"triangle",
       RegionKind::kPolygon,
       {},
       {{1, 0.5}, {5.5, 0.5}, {1, 5}},
       "Min.:11.0,\nMax.:41.0,\nMean:22.0"},
      {"two runs in a row",
       RegionKind::kPolygon,
       {},
       {{1, 0.5}, {2, 0.5}, {2, 1.5}, {7, 1.5}, {7, 0.5}, {9, 0.5}, {9, 1.9}, {1, 1.9}},
       "Min.:11.0,\nMax.:18.0,\nMean:15.3"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    EXPECT_EQ(Text(statistics_.Compute({0, 0, 10, 10}, c.kind, c.bounds, c.vertices)), c.want);
  }
}

TEST_F(Statistics, TellNothingWhereASampleHasNoValue) {
  const std::vector<std::uint16_t> words = {5, 6, 7, 8};
  const platform::Bytes bytes = platform::BytesOfAll(words);
  ASSERT_TRUE(statistics_.SetImage(bytes, {{4, 1}, 1, 16}, {.known = {6, 7}}));
  EXPECT_EQ(OfRect({1, 0, 3, 1}), "Mean:6.5,\nStd.Dev.:0.5");
  // Each rectangle takes in one sample outside the known range, 5 or 8, and that is enough to
  // silence it.
  EXPECT_EQ(OfRect({0, 0, 3, 1}) + OfRect({1, 0, 4, 1}), "");
  EXPECT_EQ(Text(statistics_.PixelValueText({2, 0})), "7");
  EXPECT_EQ(Text(statistics_.PixelValueText({3, 0})), "");
}

TEST_F(Statistics, TellTheValueOfAPixel) {
  Use({0xFFFF, 7}, {1, 2}, /*is_signed=*/true);
  EXPECT_EQ(Text(statistics_.PixelValueText({0, 0})), "-1");
  // Column 1 is outside a frame one pixel wide, although the 7 lies at that place in memory.
  EXPECT_EQ(Text(statistics_.PixelValueText({1, 0})), "");

  const struct {
    ndl::ValueScale scale;
    const char* want;
  } scales[] = {{{0.001, 0}, "0.807"},
                {{0.7, 0}, "564.9"},
                {{0.1, -0.7}, "80"},
                {{1e-9, 0}, "0.000000807"},
                {{20, 0}, "16140"}};
  Use({807}, {1, 1});
  for (const auto& c : scales) {
    ASSERT_TRUE(statistics_.SetImage(platform::BytesOfAll(words_), {{1, 1}, 1, 16}, {c.scale}));
    EXPECT_EQ(Text(statistics_.PixelValueText({0, 0})), c.want);
  }

  const std::uint8_t colour[] = {1, 2, 3, 4, 5, 6};
  ASSERT_TRUE(statistics_.SetImage(colour, {{2, 1}, 3}));
  EXPECT_EQ(Text(statistics_.PixelValueText({1, 0})), "r:4,g:5,b:6");
  // The same six bytes, now read as three planes of two samples each.
  ASSERT_TRUE(statistics_.SetImage(colour, {{2, 1}, 3, 8, false, true}));
  EXPECT_EQ(Text(statistics_.PixelValueText({1, 0})), "r:2,g:4,b:6");
  // Three colour pixels need nine bytes and there are six. The image set before must be gone as
  // well.
  EXPECT_FALSE(statistics_.SetImage(colour, {{3, 1}, 3}));
  EXPECT_EQ(Text(statistics_.PixelValueText({0, 0})), "");
}

}  // namespace
}  // namespace NUV_image
