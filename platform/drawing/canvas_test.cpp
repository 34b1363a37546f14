/*
 * Draws on small bitmaps and compares the outcome with pictures in text, one character for a pixel
 * and a slash between rows. The canvas tests check the layout of the bytes, clipped fills and the
 * copying of pictures. The region test narrows a region and fills a canvas through it, so that the
 * painted pixels show what the region holds.
 */
#include "platform/drawing/canvas.h"

#include <gmock/gmock.h>

#include "platform/drawing/region.h"
#include "tests/pictures.h"

namespace platform {
namespace {

using namespace pictures;
using testing::ElementsAre;

TEST(Canvas, KeepsBlueGreenRedInPaddedRowsOfEitherOrder) {
  EXPECT_THAT(FromText("r/b").bytes(), ElementsAre(255, 0, 0, 0, 0, 0, 255, 0));
  EXPECT_THAT(FromText("r/b", RowOrder::kTopDown).bytes(), ElementsAre(0, 0, 255, 0, 255, 0, 0, 0));
  EXPECT_EQ(Canvas::Stride(101), 304u);

  // Two rows of one pixel need 2 * 4 = 8 bytes with their padding, so seven give an empty canvas.
  std::uint8_t too_few[7];
  EXPECT_TRUE(Canvas(too_few, {1, 2}).size().IsEmpty());
}

TEST(Canvas, FillsHalfOpenRectanglesInsideItsClip) {
  Bitmap bitmap({6, 3});
  bitmap.canvas().Fill({1, -5, 100, 1}, 0x7F000000 | kRed);
  // The right side, 2, lies left of the left side, 3: such a rectangle is empty and paints
  // nothing.
  bitmap.canvas().Fill({3, 1, 2, 3}, kWhite);
  // The two clips meet in {1, 2, 2, 9}, which leaves a single pixel of the bitmap.
  bitmap.canvas().Within({0, 0, 2, 9}).Within({1, 2, 9, 9}).Fill({0, 0, 6, 3}, kGreen);
  EXPECT_EQ(AsText(bitmap.canvas()), ".rrrrr/....../.g....");
}

TEST(Canvas, CombinesPicturesAndTestsTheKeyOnTheOutcome) {
  const struct {
    RasterOp op;
    std::optional<Color> key;
    const char* want;
  } cases[] = {
      {RasterOp::kCopy, {}, "rg.#/rrrr"},   {RasterOp::kAnd, {}, "r..r/rrrr"},
      {RasterOp::kOr, {}, "ryr#/rrrr"},     {RasterOp::kCopy, kGreen, "rr.#/rrrr"},
      {RasterOp::kOr, kGreen, "ryr#/rrrr"}, {RasterOp::kOr, kGreen | kRed, "rrr#/rrrr"},
  };
  // At {1, -1} the first row falls above the target and the last column beyond its right side, so
  // just "g.#" meets red. Green or red gives yellow, which is why a green key spares nothing under
  // kOr but a yellow one does.
  Bitmap picture = FromText("bbbb/g.#b", RowOrder::kTopDown);
  for (const auto& c : cases) {
    Bitmap target = FromText("rrrr/rrrr");
    target.canvas().Draw(picture.canvas(), {1, -1}, c.op, c.key);
    EXPECT_EQ(AsText(target.canvas()), c.want);
  }
}

TEST(Region, HoldsThePixelsWhoseCentresAreInside) {
  // Goes round the same square twice. The even-odd rule would leave it empty; a region holds it.
  const Point twice_round[] = {{1, 0}, {3, 0}, {3, 2}, {1, 2}, {1, 0}, {3, 0}, {3, 2}, {1, 2}};
  const Point notched[] = {{0, 0}, {1, 0}, {1, 1}, {3, 1}, {3, 0}, {5, 0}, {5, 2}, {0, 2}};
  const Point slanted[] = {{0, 0}, {6, 3}, {0, 3}};
  const struct {
    std::function<void(Region&)> narrow;
    const char* want;
  } cases[] = {
      {[](Region& r) {
         r.IntersectRect({1, 1, 3, 2});
       },
       "..../.##./...."},
      {[](Region& r) {
         r.IntersectEllipse({0, 0, 5, 5});
       },
       ".###./#####/#####/#####/.###."},
      {[&](Region& r) { r.IntersectPolygon(twice_round); }, ".##./.##./...."},
      {[&](Region& r) { r.IntersectPolygon(slanted); }, "#...../###.../#####."},
      {[&](Region& r) {
         r.IntersectPolygon(notched), r.IntersectRect({0, 0, 4, 9});
       },
       "#..#./####."},
      {[](Region& r) {
         r.IntersectEllipse({INT32_MIN, INT32_MIN, INT32_MAX, INT32_MAX});
       },
       "##/##"},
  };
  for (const auto& c : cases) {
    const auto fill = [&](const Canvas& canvas) {
      Region region(canvas.bounds());
      c.narrow(region);
      canvas.Within(region).Fill(canvas.bounds(), kWhite);
    };
    EXPECT_EQ(Drawn(c.want, fill), c.want);
  }
}

}  // namespace
}  // namespace platform
