/*
 * Checks lines and crosses without a window: hits by single points, drawing by comparing small
 * pictures in which each letter is a pixel and a slash ends a row.
 */
#include "mpr/marks.h"

#include <gtest/gtest.h>

#include "display/entities/shape_lists.h"
#include "tests/pictures.h"

namespace NUV_image {
namespace {

using platform::Point;

TEST(LineControl, IsHitWithinItsTolerance) {
  // Each line starts at the origin and has the initial tolerance of 3. On the diagonal, (50, 53)
  // is about 2.1 away and (50, 56) about 4.2, which is cut to 4 and misses.
  const struct {
    Point end, point;
    bool hits;
  } cases[] = {
      {{100, 0}, {50, 2}, true},    {{100, 0}, {50, 4}, false},    {{100, 0}, {100, 0}, true},
      {{100, 0}, {101, 0}, false},  {{0, 100}, {2, 50}, true},     {{0, 100}, {4, 50}, false},
      {{100, 100}, {50, 53}, true}, {{100, 100}, {50, 56}, false},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(TgbLineControl({}, c.end, {}).HitTest(c.point), c.hits) << c.point.x << ", " << c.point.y;
  }

  TgbLineControl line({}, Point{30, 0}, {});
  line.SetTolerance(10);
  // Refused, as 15 is half the length. The 10 set before must still hold, so a point 10 away hits
  // and one 11 away doesn't.
  line.SetTolerance(15);
  EXPECT_TRUE(line.HitTest({15, 10}));
  EXPECT_FALSE(line.HitTest({15, 11}));
}

TEST(LineControl, HoldsFarPointsToSixteenBits) {
  EXPECT_EQ(TgbLineControl({}, {}, Point{-40000, 70000}).GetCenter(), (Point{-32768, 32767}));
}

TEST(Marks, AreDrawnAroundTheirPlace) {
  const auto expect = [](std::string_view picture, auto draw) {
    TgbShapes shapes;
    shapes.SetRect({0, 0, 9, 9});
    draw(shapes, platform::Pen{platform::kRed});
    EXPECT_EQ(pictures::Drawn(picture, [&](const platform::Canvas& canvas) { shapes.Draw(canvas); }),
              picture);
  };
  // The line at x = 3 gets parallels at 1 and 5. It ends at y = 3, and that last pixel isn't
  // drawn.
  expect(".r...r/.r...r/.r...r", [](iSHAPES& shapes, const platform::Pen& pen) {
    TgbLineControl(Point{3, 0}, Point{3, 3}, {}).DrawSlab(shapes, pen, 2);
  });
  expect("...r../...r../....../rr..rr/...r../...r..", [](iSHAPES& shapes, const platform::Pen& pen) {
    TgbTargetControl{.centre = Point{3, 3}, .size = 6, .opening = 2}.Draw(shapes, pen);
  });
}

}  // namespace
}  // namespace NUV_image
