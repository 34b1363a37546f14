/*
 * Checks which shapes are read from a data set, what a save leaves in its target, and which points
 * a shutter refuses. The reading cases share one full set of attributes and change only a few, so
 * each shows the effect of a single gap or odd value. The saving cases write over targets that
 * already name other shapes.
 */
#include "module/presentation/shutter.h"

#include <gtest/gtest.h>

#include "tests/data_sets.h"

namespace ndl_impl {
namespace {

using Vertices = std::vector<Tan2DPoint<int>>;

constexpr auto kModule = ndl::ModuleNumber::kShutter;
constexpr TanTag kRightEdge = 0x0018'1604;
constexpr TanTag kCentre = 0x0018'1610;
constexpr TanTag kRadius = 0x0018'1612;
constexpr TanTag kVertices = 0x0018'1620;
constexpr TanTag kGrey = 0x0018'1622;
constexpr TanTag kGroup = 0x0018'1623;
constexpr TanTag kColor = 0x0018'1624;

const Attributes kRectangle = {
    {0x0018'1602, "10"}, {kRightEdge, "500"}, {0x0018'1606, "20"}, {0x0018'1608, "400"}};
const Attributes kCircle = {{kCentre, "256\\300"}, {kRadius, "100"}};
const Attributes kTriangle = {{kVertices, "1\\2\\3\\4\\5\\6"}};
const Attributes kPlane = {{kGroup, std::to_string(0x6002)}};

Attributes Shapes(const char* shapes) { return {{tags::kShutterShape, shapes}}; }

TEST(Shutter, ReadsEachCompleteShapeOnceAndABitmapOnlyAlone) {
  // In `want`, each shutter is a letter, then its points as column,row, then the overlay index if
  // it has one. The centre "256\\300" therefore appears as 300,256.
  const struct {
    const char* shapes;
    Attributes changes;
    const char* want;
  } cases[] = {
      {"POLYGONAL\\ CIRCULAR \\RECTANGULAR", {}, "P 2,1 4,3 6,5;C 300,256 200,256;R 10,20 500,400;"},
      {"RECTANGULAR\\RECTANGULAR\\BITMAP\\circular", {}, "R 10,20 500,400;"},
      {"BITMAP\\RECTANGULAR", {}, "B 1;"},
      {"BITMAP\\RECTANGULAR", {{kGroup, std::to_string(0x6003)}}, "R 10,20 500,400;"},
      {"RECTANGULAR\\BITMAP", {{kRightEdge, ""}}, "B 1;"},
      {"CIRCULAR", {{kCentre, "7\\50"}}, "C 50,7 150,7;"},
      {"CIRCULAR", {{kCentre, "7\\2147483647"}, {kRadius, "-5"}}, "C 2147483647,7 2147483647,7;"},
      {"CIRCULAR\\POLYGONAL", {{kCentre, "1\\2\\3\\4"}, {kVertices, "1\\2\\3\\4"}}, ""},
      {"CIRCULAR\\POLYGONAL", {{kRadius, ""}, {kVertices, "1\\2\\3\\4\\5\\6\\7"}}, ""},
  };
  for (const auto& c : cases) {
    // The changes come last so that they override the shared attributes. An empty value makes its
    // shape incomplete.
    const auto set =
        Loaded<kModule>(Shapes(c.shapes) + kRectangle + kCircle + kTriangle + kPlane + c.changes);
    std::ostringstream read;
    for (const TanShutter& shutter : *set) {
      // The letters follow the order of the enumerators, from `kRectangular` at 0 to `kBitmap` at
      // 3.
      read << "RCPB"[static_cast<int>(shutter.GetShape())];
      for (const auto [x, y] : shutter.Vertices()) read << ' ' << x << ',' << y;
      if (shutter.GetOverlayIndex() != TanShutter::kNoOverlay) read << ' ' << shutter.GetOverlayIndex();
      read << ';';
    }
    EXPECT_EQ(read.str(), c.want) << c.shapes;
  }
}

TEST(Shutter, SavesItsOwnListOfShapes) {
  const Attributes three = Shapes("CIRCULAR\\RECTANGULAR\\POLYGONAL") + kRectangle + kCircle + kTriangle +
                           Attributes{{kGrey, "32768"}, {kColor, "0\\2\\0"}};
  const auto set = Loaded<kModule>(three);
  EXPECT_EQ(Saved(*set), Dumped(three));
  // The BITMAP already in the target must give way to the set's own three names.
  EXPECT_EQ(Saved(*set, Shapes("BITMAP")), Dumped(three));

  const Attributes bitmap = Shapes("BITMAP") + kPlane;
  // Two numbers are no color, so none is saved. The circle in the target disappears with its name,
  // since a bitmap replaces outlines.
  EXPECT_EQ(Saved(*Loaded<kModule>(bitmap + Attributes{{kColor, "1\\2"}}), Shapes("CIRCULAR") + kCircle),
            Dumped(bitmap));
}

TEST(Shutter, AFailedSaveLeavesNoListOfShapesBehind) {
  const auto set = Loaded<kModule>(Shapes("RECTANGULAR") + kRectangle);
  // One corner is left, so the item isn't empty, but its outline can't be written and the save
  // fails.
  set->Front().Vertices().Erase(ndl::kAtEnd);
  EXPECT_EQ(Saved(*set), "failed\n");
}

TEST(Shutter, RefusesPointsThatDoNotSuitTheShape) {
  const Vertices two = {{1, 2}, {3, 4}}, three = {{1, 2}, {3, 4}, {5, 6}};
  const TanShutter circle(ndl::ShutterShape::kCircular, {.grey = 9}, two);
  TanShutter shutter = circle;
  EXPECT_FALSE(shutter.SetPolygonal({}, two));
  EXPECT_FALSE(shutter.SetRectangular({}, three));
  EXPECT_FALSE(shutter.SetBitmap({}, -1));
  EXPECT_TRUE(shutter.Equals(circle));
  // The factory reports a refused combination with a null result instead of an exception. Points
  // never suit a bitmap.
  EXPECT_FALSE(ndl::TanShuttersFactory::Create(ndl::ShutterShape::kBitmap, ndl::ShutterPresentation(), two));

  // Two points are held, so index 2 is already past the end for access and erasing, and 3 is past
  // it for inserting.
  EXPECT_THROW(shutter.Vertices().At(2), std::out_of_range);
  EXPECT_THROW(shutter.Vertices().Erase(2), std::out_of_range);
  EXPECT_THROW(shutter.Vertices().Insert(3), std::out_of_range);
  shutter.Vertices().Clear();
  TanShutter target = circle;
  // The source has no points but is still circular, while the target is reset to no shape. The two
  // differ, hence false although the target was cleared.
  EXPECT_FALSE(target.SetFrom(shutter));
  EXPECT_EQ(target.GetShape(), ndl::ShutterShape::kNone);
}

}  // namespace
}  // namespace ndl_impl
