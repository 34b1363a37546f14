/*
 * Runs the drawing functions on small canvases and compares the pixels with pictures in text.
 * Tables of cases cover lines, polylines, closed figures and arcs, with boxes and end points far
 * outside the canvas among them. The last test holds an ellipse against a region made from the
 * same box, since both must agree to the pixel.
 */
#include "platform/drawing/figures.h"

#include <gtest/gtest.h>

#include "platform/drawing/region.h"
#include "tests/pictures.h"

namespace platform {
namespace {

using namespace pictures;

constexpr Pen kThin{kWhite};
constexpr Pen kDotted{kWhite, 1, Pen::Style::kDotted};
// Nearly the whole range of coordinates. A loop over its full extent, or a width held in 32 bits,
// would show up here as a hang or a wrong picture.
constexpr Rect kHuge{INT32_MIN, INT32_MIN, INT32_MAX, INT32_MAX};

// The dotted line from -2 begins with two steps out of sight, so column 0 is step 2, the last dot
// of three, and the gap follows at once. From INT32_MIN column 0 is step 2147483648, which also
// leaves 2 when divided by 6. The brush of width 2 reaches from one pixel before its point to the
// point, so 1 to 3 covers columns 0 to 3.
TEST(Figures, Lines) {
  const struct {
    Point from, to;
    Pen pen;
    Background gaps;
    const char* want;
  } cases[] = {
      {{0, 0}, {3, 0}, kThin, {}, "###."},
      {{3, 0}, {0, 0}, kThin, {}, ".###"},
      {{1, 0}, {2, 1}, kThin, {}, ".#./..."},
      {{1, 0}, {1, 0}, {kWhite, 5}, {}, "..."},
      {{0, 2}, {0, -9}, kThin, {}, "#./#./#./.."},
      {{INT32_MAX, 0}, {INT32_MIN, 0}, kThin, {}, "###/..."},
      {{1, 2}, {3, 2}, {kWhite, 2}, {}, "...../####./####./....."},
      {{2, 2}, {4, 2}, {kWhite, 5}, {}, ".#####./#######/#######/#######/.#####./......."},
      {{0, 0}, {26, 0}, {kWhite, 1, Pen::Style::kDashed}, {}, "##################......##."},
      {{-2, 0}, {8, 0}, kDotted, kRed, "#rrr###r."},
      {{INT32_MIN, 1}, {INT32_MAX, 1}, kDotted, {}, "....../#...##"},
      {{INT32_MAX, INT32_MAX}, {INT32_MIN, INT32_MIN}, kThin, {}, "#../.#./..#"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(Drawn(c.want, [&](const Canvas& on) { DrawLine(on, c.from, c.to, c.pen, c.gaps); }), c.want);
  }
}

TEST(Figures, Polylines) {
  const std::vector<Point> open{{0, 0}, {3, 0}, {3, 2}, {0, 2}};
  std::vector<Point> closed = open;
  closed.push_back(open.front());
  std::vector<Point> twice = closed;
  // The second round crosses the inside an even number of times, so the even-odd rule leaves it
  // unfilled. The doubled corner between the rounds makes a line without length, which draws
  // nothing.
  for (const Point point : closed) twice.push_back(point);
  const struct {
    std::vector<Point> points;
    Pen pen;
    Background inside;
    const char* want;
  } cases[] = {
      {open, kThin, kRed, "####/...#/.###"},   {closed, kThin, {}, "####/#..#/####"},
      {closed, kThin, kRed, "####/#rr#/####"}, {twice, kThin, kRed, "####/#..#/####"},
      {open, kDotted, {}, "###./..../.##."},   {{}, kThin, kRed, "."},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(Drawn(c.want, [&](const Canvas& on) { DrawPolyline(on, c.points, c.pen, c.inside); }), c.want);
  }
}

// The ellipses that hang over an edge show the same 5 by 5 outline, cut off: clipping must not
// change its shape.
TEST(Figures, RectanglesAndEllipses) {
  const struct {
    decltype(&DrawRectangle) draw;
    Rect box;
    Background inside;
    const char* want;
  } cases[] = {
      {DrawRectangle, {1, 0, 5, 3}, kRed, ".####./.#rr#./.####./......"},
      {DrawRectangle, {0, 0, 3, 3}, {}, "###/#.#/###"},
      {DrawRectangle, {1, 0, 2, 1}, {}, ".#."},
      {DrawRectangle, {1, 0, 1, 2}, kRed, "../.."},
      {DrawRectangle, kHuge, kRed, "rr"},
      {DrawEllipse, {0, 0, 5, 5}, kRed, ".###../#rrr#./#rrr#./#rrr#./.###../......"},
      {DrawEllipse, {0, 0, 5, 5}, {}, ".###./#...#/#...#/#...#/.###."},
      {DrawEllipse, {0, 0, 9, 2}, {}, "#########/#########"},
      {DrawEllipse, {-3, -3, 2, 2}, {}, ".#./#../..."},
      {DrawEllipse, {-1, 1, 4, 6}, {}, "..../###./...#"},
      {DrawEllipse, kHuge, kRed, "rr"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(Drawn(c.want, [&](const Canvas& on) { c.draw(on, c.box, kThin, c.inside); }), c.want);
  }
}

// The first two cases swap start and end and so split the ellipse into a quarter and the rest. The
// pixels on the two rays belong to both parts. The third has both points on one ray, at different
// distances, and gives the whole.
TEST(Figures, ArcsRunCounterClockwise) {
  const struct {
    Point start, end;
    const char* want;
  } cases[] = {
      {{9, 2}, {2, -9}, "..##./....#/....#/...../....."},
      {{2, -9}, {9, 2}, ".##../#..../#...#/#...#/.###."},
      {{4, 2}, {9, 2}, ".###./#...#/#...#/#...#/.###."},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(Drawn(c.want,
                    [&](const Canvas& on) {
                      DrawArc(on, {0, 0, 5, 5}, c.start, c.end, kThin);
                    }),
              c.want);
  }
}

TEST(Figures, AnEllipseCoversItsRegionAndTouchesItsBox) {
  // Slim boxes and the single pixel are the sizes where rounding could most easily lose a side.
  for (const Size size : {Size{31, 17}, {2, 30}, {30, 4}, {1, 1}, {24, 24}}) {
    const Rect box = Rect::At({1, 2}, size);
    Bitmap drawn({40, 40}), filled({40, 40});
    // Outline and filling share one colour, so a rim pixel that strayed from the region would make
    // the pictures differ.
    DrawEllipse(drawn.canvas(), box, kThin, kWhite);
    Region region(filled.canvas().bounds());
    region.IntersectEllipse(box);
    filled.canvas().Within(region).Fill(kHuge, kWhite);
    EXPECT_EQ(AsText(drawn.canvas()), AsText(filled.canvas()));
    EXPECT_EQ(BoundsOf(drawn.canvas(), kWhite), box);
  }
}

}  // namespace
}  // namespace platform
