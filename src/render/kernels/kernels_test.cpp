/*
 * Tests the pixel loops that drawing is built on: arithmetic on bytes, conversion to padded rows
 * of a cell, sharpening and masks. The pictures are tiny, so that each expected byte can be
 * checked by hand, and the same picture often runs through several layouts, which must agree.
 */
#include <gmock/gmock.h>

#include <string>

#include "platform/drawing/canvas.h"
#include "render/kernels/masks.h"
#include "render/kernels/raster.h"
#include "render/kernels/sharpening.h"

namespace NUV_image {
namespace {

using testing::Each;
using testing::ElementsAre;
using Pixels = std::vector<std::uint8_t>;

// A weight of 7 acts like 1 and gives the second picture. A difference has to exceed the
// threshold: 100 is nothing at threshold 100 but stays 100 at 99. Scaling that by 1.5 gives 150,
// and 150 x 255 stops at 255.
TEST(Raster, SubtractsScalesAndBlendsUpToTheLastPixel) {
  constexpr std::size_t kCount = 37;
  const Pixels low(kCount, 100), high(kCount, 200);
  Pixels out(kCount);
  BlendPixels8(low, high, out, 0.5);
  EXPECT_THAT(out, Each(150));
  BlendPixels8(low, high, out, 7);
  EXPECT_THAT(out, Each(200));
  EXPECT_EQ(ThresholdedDifference8(low, high, out, 100), 0);
  EXPECT_EQ(ThresholdedDifference8(low, high, out, 99), 100);
  ScalePixels8(out, 1.5);
  EXPECT_THAT(out, Each(150));
  ScalePixels8(out, 255);
  EXPECT_THAT(out, Each(255));
}

// One pixel takes 3 bytes, and a fourth pads the row. In the planar picture the first pixel is 1,
// 3, 5, which is written as 5, 3, 1.
TEST(Raster, WritesPaddedRowsOfBlueGreenRed) {
  const auto converted = [](const Pixels& picture, int samples, bool planar) {
    Pixels rows(8);
    ConvertToCellPixels(picture, rows, {.size = {1, 2}, .samples_per_pixel = samples, .is_planar = planar});
    return rows;
  };
  EXPECT_THAT(converted({1, 2}, 1, false), ElementsAre(1, 1, 1, 0, 2, 2, 2, 0));
  EXPECT_THAT(converted({1, 2, 3, 4, 5, 6}, 3, false), ElementsAre(3, 2, 1, 0, 6, 5, 4, 0));
  EXPECT_THAT(converted({1, 2, 3, 4, 5, 6}, 3, true), ElementsAre(5, 3, 1, 0, 6, 4, 2, 0));
}

// Rows of two pixels take 6 bytes and 2 of padding, which stays 0 and isn't looked up. Value 1
// becomes 20, 21, 22, in the order of the palette.
TEST(Raster, ColoursAndReducesPaddedRowsInPlace) {
  Pixels rows = {1, 1, 1, 2, 2, 2, 0, 0, 2, 2, 2, 0, 0, 0, 0, 0};
  ApplyPaletteToRgb24(rows, rows, {2, 2}, {10, 11, 12, 20, 21, 22, 30, 31, 32});
  EXPECT_THAT(rows, ElementsAre(20, 21, 22, 30, 31, 32, 0, 0, 30, 31, 32, 10, 11, 12, 0, 0));
  // One byte for each pixel remains, so the rows shrink to 2 bytes with padding up to 4, and the
  // second begins at 4.
  ExtractChannelFromRgb24(rows, rows, {2, 2});
  EXPECT_THAT((Pixels{rows[0], rows[1], rows[4], rows[5]}), ElementsAre(20, 30, 30, 10));
}

// The middle of 3 x 3 pixels.
template <typename T>
int Sharpened(T around, T middle, double strength, int low, int high) {
  std::vector<T> source(9, around), result(9);
  source[4] = middle;
  const FrameLayout layout{{3, 3}, 1, 8 * sizeof(T), std::is_signed_v<T>};
  Convolve3x3(layout, {reinterpret_cast<std::uint8_t*>(source.data()), layout.ByteCount()},
              {reinterpret_cast<std::uint8_t*>(result.data()), layout.ByteCount()}, strength, low, high);
  // This pixel lies on the border, which keeps its value although its neighbour differs.
  EXPECT_EQ(result[3], around);
  return result[4];
}

// At strength 9 a pixel that stands out by 10 from its surroundings stands out by 90: 10 amid 0
// gives 90, and -20 amid -10 gives -100. Results beyond the limits stop there instead of wrapping
// around.
TEST(Sharpening, RaisesWhatStandsOutWithinTheLimits) {
  EXPECT_EQ(Sharpened<std::uint8_t>(0, 10, 9, 0, 255), 90);
  EXPECT_EQ(Sharpened<std::uint8_t>(0, 10, 9, 0, 50), 50);
  EXPECT_EQ(Sharpened<std::uint8_t>(0, 200, -5, 0, 255), 25);
  EXPECT_EQ(Sharpened<std::int16_t>(-10, -20, 9, -1000, 0), -100);
  EXPECT_EQ(Sharpened<std::int16_t>(-32768, 32767, 200, -32768, 32767), 32767);
  EXPECT_EQ(Sharpened<std::uint16_t>(40000, 40011, 9, 0, 65535), 40091);
  EXPECT_EQ(Sharpened<std::uint16_t>(65535, 0, 200, 0, 65535), 0);
}

TEST(Sharpening, KeepsTheColoursApart) {
  for (const bool planar : {false, true}) {
    Pixels source(27), result(27);
    source[13] = 10;  // the green of the middle pixel, in both layouts
    Convolve3x3({{3, 3}, 3, 8, false, planar}, source, result, 9, 0, 255);
    // The source now serves as the expected result: only this one byte may change, and a trace in
    // another colour would fail.
    source[13] = 90;
    EXPECT_EQ(result, source);
  }
}

// The mask is 3 x 3 with its top left corner clear, so at 1, 0 the first row shows just two
// pixels. Clear pixels include all those outside the mask's place. What hangs over an edge is cut
// off, not moved: at -2, -1 only the mask's last column shows, in the first two rows.
TEST(Masks, PaintAPartOfWhatLiesInsideThePicture) {
  const struct {
    platform::Rect place;
    MaskPart part;
    const char* want;
  } cases[] = {
      {{1, 0, 4, 3}, MaskPart::kSet, "..##./.###./.###./...../"},
      {{1, 0, 4, 3}, MaskPart::kClear, "##..#/#...#/#...#/#####/"},
      {{-2, -1, 1, 2}, MaskPart::kSet, "#..../#..../...../...../"},
      {{3, 2, 6, 5}, MaskPart::kSet, "...../...../....#/...##/"},
      {{9, 9, 12, 12}, MaskPart::kSet, "...../...../...../...../"},
      {{-2, -2, 1, 1}, MaskPart::kOutline, "...../.#.../...../...../"},
  };
  const Pixels bits = {0, 1, 1, 1, 1, 1, 1, 1, 1};
  // Grey, interleaved and planar masks must all paint the same picture.
  for (const FrameLayout& layout : {FrameLayout{{5, 4}}, {{5, 4}, 3}, {{5, 4}, 3, 8, false, true}}) {
    for (const auto& c : cases) {
      Pixels mask(layout.ByteCount());
      platform::Bitmap picture(layout.size);
      PaintMask8(bits, c.place, mask, layout);
      PaintMaskOnRgb24(mask, layout, c.part, 0x123456, picture.canvas().bytes());
      std::string painted;
      for (int y = 0; y < 4; ++y, painted += '/') {
        for (int x = 0; x < 5; ++x) painted += picture.canvas().At({x, y}) == 0x123456 ? '#' : '.';
      }
      EXPECT_EQ(painted, c.want);
    }
  }
}

}  // namespace
}  // namespace NUV_image
