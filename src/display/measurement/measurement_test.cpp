// The sets together with the real component, driven as the engine drives them.
#include <gmock/gmock.h>

#include <future>

#include "display/cells/layer.h"
#include "display/measurement/measurement_set.h"
#include "tests/pictures.h"

namespace NUV_image_impl {
namespace {

using namespace NUV_image;
using namespace platform;
using pictures::BoundsOf;
using pictures::kGreen;
using testing::ThrowsMessage;
using Type = MeasurementType;
using Set = TanMeasurementObjectSetImpl;
using Points = std::vector<RealPoint>;

constexpr Rect kCell{100, 50, 500, 350};

Points PointsOf(const Set::Measurement& measurement) {
  return {measurement.GetPoints().begin(), measurement.GetPoints().end()};
}

// The tests give points in the window, but the set counts from the desk's corner at (100, 50), so
// the helpers subtract that before they call the set. `cursor_` is where the mouse is now.
class Measuring : public testing::Test {
 protected:
  Measuring() {
    layer_->SetRect(kCell);
    set_.Desk().SetRect(kCell);
    set_.Attach(&layer_->Notes(), &layer_->Shapes());
  }

  Set::Measurement& Make(Type type, RealPoint at) {
    set_.DeactivateActive();
    Set::Measurement& made = set_.Insert(0);
    EXPECT_TRUE(made.Define(type, at));
    set_.ActivateFirst();
    made.SetColor(kGreen);
    made.Normalize();
    const bool is_box = type == Type::kEllipse || type == Type::kRectangle;
    // The handle that the next drag pulls. A new box reaches 30 pixels to each side of the press,
    // so for (200, 200) that is (230, 200), the middle of the right edge. A callout's is 50 pixels
    // below the press, and the other types have theirs on it.
    cursor_ = at + RealPoint{is_box ? made.GetExtentX() / 2 : 0, type == Type::kCallout ? 50.0 : 0};
    return made;
  }
  Set::Measurement& MakeLine(RealPoint from, RealPoint to) {
    Make(Type::kLength, from);
    DragTo(to);
    return set_.Front();
  }
  Set::Measurement& MakePolygon(const Points& corners) {
    Set::Measurement& polygon = Make(Type::kPolygon, corners.front());
    for (std::size_t i = 1; i < corners.size(); ++i) {
      DragTo(corners[i]);
      i + 1 < corners.size() ? polygon.AddPolygonPoint(corners[i]) : polygon.ClosePolygon(corners[i]);
    }
    return polygon;
  }

  // In several steps, as a mouse goes.
  void DragTo(RealPoint to) {
    const RealPoint from = cursor_;
    // Each step is counted from where the last one really ended, since `ResizeAt` cuts `step` to
    // what it applied. From (200, 200) to (260, 180) the cursor passes (206, 198) and (230, 190).
    for (const double part : {0.1, 0.5, 1.0}) {
      RealPoint step = ToReal((from + (to - from) * part).Rounded()) - cursor_;
      ASSERT_TRUE(set_.ResizeAt(cursor_ - set_.Desk().corner(), step));
      cursor_ = cursor_ + step;
    }
  }
  void Drag(RealPoint from, RealPoint to) {
    Set::Measurement* hit = set_.SelectAt(from - set_.Desk().corner());
    ASSERT_TRUE(hit);
    hit->SetAnchor(cursor_ = from);
    DragTo(to);
  }

  Rect Ink(iDISPLAY_ENTITY& entity) {
    Bitmap bitmap({600, 400});
    entity.DrawClipped(bitmap.canvas(), bitmap.canvas().bounds());
    return BoundsOf(bitmap.canvas(), kGreen);
  }

  // The units differ by axis, so that a mix-up of width and height shows: 60 by 20 pixels are 30
  // by 40 mm and 50 mm long, but about 120 mm if swapped.
  MeasurementFormat format_{{0.5, 2}, u"%.2fmm"};
  std::unique_ptr<TgbImageLayer> layer_ = std::make_unique<TgbImageLayer>();
  Set set_{[this](double width, double height) {
    EXPECT_EQ((RealPoint{width, height}), (RealPoint{set_.At(set_.GetActiveIndex()).GetExtentX(),
                                                     set_.At(set_.GetActiveIndex()).GetExtentY()}));
    return format_.text.empty() ? throw std::out_of_range("vector") : format_;
  }};
  RealPoint cursor_;
};

TEST_F(Measuring, EveryTypeIsMadeMeasuredMovedAndDeleted) {
  // The ellipse reaches as far as the cursor is from the press, the root of 60² + 20² or 63
  // pixels, which gives pi / 4 * 63 * 252 = 12468.98. The rectangle goes by the greater of 60 and
  // 20, which gives 60 * 240 = 14400. The angles are atan(40 / 30) = 53.1°.
  const struct {
    Type type;
    int kind;
    Points points;  // after a press at (200, 200) and a drag to (260, 180)
    std::u16string_view text;
    RealPoint body;
  } cases[] = {
      {Type::kLength, 14, {{200, 200}, {260, 180}}, u"50.00mm", {230, 190}},
      {Type::kEllipse, 15, {{137, 137}, {263, 263}}, u"12468.98mm", {245, 245}},
      {Type::kRectangle, 16, {{140, 140}, {260, 260}}, u"14400.00mm", {170, 140}},
      {Type::kAngle, 24, {{260, 200}, {200, 200}, {260, 180}}, u"53.1°", {240, 200}},
      {Type::kCobbAngle, 25, {{200, 260}, {260, 260}, {200, 200}, {260, 180}}, u"53.1°", {240, 260}},
      {Type::kPixelValue, 8, {{260, 180}}, u"", {260, 180}},
      {Type::kCallout, 20, {{200, 200}, {260, 180}}, u"", {230, 190}},
      {Type::kText, 7, {{260, 180}}, u"", {260, 180}},
      {Type::kArrow, 26, {{200, 200}, {260, 180}}, u"", {230, 190}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.kind);
    Set::Measurement& made = Make(c.type, {200, 200});
    DragTo({260, 180});
    EXPECT_EQ(static_cast<int>(made.GetKind()), c.kind);
    EXPECT_EQ(PointsOf(made), c.points);
    EXPECT_EQ(made.GetText(), c.text);

    const int shapes_with_handles = layer_->Shapes().GetCount();
    set_.DeactivateActive();
    EXPECT_LT(layer_->Shapes().GetCount(), shapes_with_handles);
    // `body` is on the outline but on no handle, so the drag moves the figure and leaves its value
    // alone. The ellipse's (245, 245) is 63.6 pixels from its centre.
    Drag(c.body, c.body + RealPoint{7, -30});
    EXPECT_EQ(PointsOf(made).back(), (c.points.back() + RealPoint{7, -30}));
    EXPECT_EQ(made.GetText(), c.text);
    set_.Erase(0);
    EXPECT_TRUE(layer_->IsEmpty());
  }
  EXPECT_FALSE(set_.Insert(0).Define(Type::kNone, {}));
}

TEST_F(Measuring, HandlesResizeABoxEvenAcrossItself) {
  Set::Measurement& box = Make(Type::kRectangle, {200, 200});
  Drag({230, 230}, {250, 240});
  EXPECT_EQ(box.GetBounds(), (RealRect{170, 170, 250, 240}));
  // Pulls the middle of the right edge, at y = (170 + 240) / 2, past the left edge at x = 170. The
  // y of the drag doesn't count, and 20 by 70 pixels give 10 * 140 = 1400.
  Drag({250, 205}, {150, 300});
  EXPECT_EQ(box.GetBounds(), (RealRect{150, 170, 170, 240}));
  EXPECT_EQ(box.GetText(), u"1400.00mm");
  EXPECT_FALSE(box.HitTest({160, 190})) << "inside";
}

TEST_F(Measuring, ADragKeepsItsHandleAndStaysInTheCell) {
  Set::Measurement& line = MakeLine({200, 200}, {210, 200});
  // The cell stops this end at x = 499, its last column. The next drag puts it right on the other
  // end, and the one after that must still pull the same end.
  Drag({200, 200}, {900, 200});
  DragTo({210, 200});
  DragTo({900, 200});
  EXPECT_EQ(PointsOf(line), (Points{{499, 200}, {210, 200}}));
}

TEST_F(Measuring, APolygonHasOneAreaEitherWayRound) {
  // A square of 100 by 100 pixels less a notch of 100 * 50 / 2 = 2500. With units of 0.5 and 2 a
  // pixel has an area of 1.
  Points corners{{200, 100}, {300, 100}, {300, 200}, {250, 150}, {200, 200}};
  EXPECT_EQ(MakePolygon(corners).GetText(), u"7500.00mm");
  std::ranges::reverse(corners);
  Points back_to_start = corners;
  back_to_start.push_back(corners.front() + RealPoint{2, 1});
  Set::Measurement& polygon = MakePolygon(back_to_start);
  EXPECT_EQ(PointsOf(polygon), corners);
  EXPECT_EQ(polygon.GetText(), u"7500.00mm");
  // The point goes into the top edge and not behind the last corner, so it adds a triangle of 100
  // * 10 / 2 = 500.
  polygon.AddPolygonPoint({250, 90});
  EXPECT_EQ(polygon.GetText(), u"8000.00mm");
}

TEST_F(Measuring, AnUnfinishedPolygonKeepsTheCornersThatWereSet) {
  Set::Measurement& polygon = Make(Type::kPolygon, {200, 100});
  for (const RealPoint corner : {RealPoint{300, 100}, {300, 200}}) polygon.AddPolygonPoint(cursor_ = corner);
  // While the polygon is active, the loose corner at the cursor counts and completes a square.
  // Deactivation drops it, which leaves the triangle of the three corners that were set.
  DragTo({200, 200});
  EXPECT_EQ(polygon.GetText(), u"10000.00mm");
  set_.DeactivateActive();
  EXPECT_EQ(polygon.GetText(), u"5000.00mm");
}

TEST_F(Measuring, ACobbAngleDoesNotDependOnHowItsLinesWereDrawn) {
  format_.unit_per_pixel = {1, 1};
  const struct {
    RealPoint from, to;  // the other line runs from (200, 260) to (260, 260)
    std::u16string_view want;
  } cases[] = {{{200, 200}, {260, 140}, u"45.0°"},
               {{260, 140}, {200, 200}, u"45.0°"},
               {{280, 200}, {220, 200}, u"0.0°"},
               {{170, 240}, {130, 200}, u"135.0°"}};
  // The angle is the one at the point where the two lines, prolonged, meet. In the first case that
  // is (140, 260), with both lines to the right of it: 45°. In the last it is (190, 260), with one
  // line to the right and the other up to the left: 135°.
  for (const auto& c : cases) {
    Set::Measurement& angle = Make(Type::kCobbAngle, {200, 200});
    DragTo(c.to);
    Drag({200, 200}, c.from);
    EXPECT_EQ(angle.GetText(), c.want);
    set_.Erase(0);
  }
}

TEST_F(Measuring, OnlyTheFirstPlaceOfAFormatIsFilled) {
  Set::Measurement& line = MakeLine({200, 200}, {260, 180});
  const std::pair<std::u16string, std::u16string> cases[] = {
      {u"%s%n %.1f %.2f%", u"%s%n 50.0 %.2f%"}, {u"Δx: 3.00 cm; ", u"Δx: 3.00 cm; "}, {u"%.f %.", u"%.f %."}};
  for (const auto& [format, want] : cases) {
    format_.text = format;
    line.Normalize();
    EXPECT_EQ(line.GetText(), want);
  }
}

TEST_F(Measuring, AnOldValueIsNotShownForANewFigure) {
  Set::Measurement& line = MakeLine({200, 200}, {260, 180});
  // An empty text makes the formatter throw. The measurement turns that into a false result, keeps
  // the message as its error text and takes its note off the layer.
  format_.text.clear();
  RealPoint step{5, 5};
  EXPECT_FALSE(line.ResizeAt({260, 180}, step));
  EXPECT_EQ(line.GetLastErrorText(), "vector");
  EXPECT_TRUE(layer_->Notes().IsEmpty());
}

TEST_F(Measuring, FollowsTheViewAndKeepsItsValue) {
  const struct {
    std::function<bool(Set&)> change;
    Points want;  // from the centre of the desk
  } cases[] = {
      {&Set::RotateLeft, {{0, -10}, {-20, -70}}},
      {&Set::RotateRight, {{0, 10}, {20, 70}}},
      {&Set::FlipHorizontal, {{-10, 0}, {-70, -20}}},
      {&Set::FlipVertical, {{10, 0}, {70, 20}}},
      {[](Set& set) { return set.Scale(-2); }, {{20, 0}, {140, -40}}},
      {[](Set& set) { return set.ScaleHorizontally(2) && set.ScaleVertically(0.5); }, {{20, 0}, {140, -10}}},
      {[](Set& set) { return !set.Scale(0) && !set.Scale(NAN); }, {{10, 0}, {70, -20}}},
      {[](Set& set) {
         return set.MoveEditable({-10, 0.5});
       },
       {{0, 0.5}, {60, -19.5}}},
  };
  const RealPoint centre = set_.Desk().centre();
  for (const auto& c : cases) {
    Set::Measurement& line = MakeLine(centre + RealPoint{10, 0}, centre + RealPoint{70, -20});
    // A map lists where the axes go. For `RotateLeft`, x goes to (0, -1) and y to (1, 0), so (70,
    // -20) becomes (-20, -70).
    EXPECT_TRUE(c.change(set_));
    EXPECT_EQ(PointsOf(line), (Points{centre + c.want[0], centre + c.want[1]}));
    // The text from before the change is kept. Measured anew with the same units, the line turned
    // to the left would be about 120 mm long.
    EXPECT_EQ(line.GetText(), u"50.00mm");
    set_.Erase(kAtEnd);
  }
}

TEST_F(Measuring, SelectionBringsToTheFront) {
  for (int row = 3; row >= 0; --row)
    MakeLine({200, 100.0 + 40 * row}, {300, 100.0 + 40 * row}).SetNumber(row);
  const auto order = [&] {
    std::string text;
    for (const auto& one : set_) text += std::to_string(one->GetNumber()) + (one->IsActive() ? "*" : "");
    return text;
  };
  // In the window this is (250, 160), 20 pixels from both row 1 and row 2. The next point, (250,
  // 182), is 2 pixels from row 2.
  EXPECT_FALSE(set_.SelectAt({150, 110}));
  EXPECT_TRUE(set_.SelectAt({150, 132}));
  EXPECT_EQ(order(), "2*013");

  MakeLine({250, 160}, {250, 200}).SetEditable(false);
  EXPECT_FALSE(set_.IsHit({150, 130})) << "under one that can't be edited";
  EXPECT_EQ(set_.GetActiveIndex(), -1);
  EXPECT_THAT([&] { set_.Erase(5); }, ThrowsMessage<std::out_of_range>("deque"));
  EXPECT_THROW(set_.Insert(6), std::out_of_range);
}

TEST_F(Measuring, IsDrawnWhereItLiesWithItsTextBesideItInTheCell) {
  format_.text = u"Area:%.2fmm²,\nMean: 12.5\nStd.Dev.: 3.5";
  for (const RealPoint at : {RealPoint{300, 200}, {135, 85}, {465, 85}, {465, 315}}) {
    Make(Type::kEllipse, at);
    set_.DeactivateActive();
    const Rect figure = Rect::At(at.Rounded(), {}).Inflated(30), text = Ink(layer_->Notes());
    EXPECT_EQ(Ink(layer_->Shapes()), figure);
    EXPECT_EQ(text.Intersection(kCell), text);
    EXPECT_TRUE(text.Intersection(figure).IsEmpty());
    EXPECT_FALSE(text.Intersection(figure.Inflated(16)).IsEmpty());
    set_.MoveEditable({0, 1000});
    EXPECT_EQ(Ink(*layer_), Rect());
    set_.Erase(0);
  }
}

TEST_F(Measuring, ItsTextAvoidsThatOfAnother) {
  MakeLine({200, 200}, {260, 200});
  EXPECT_GT(Ink(layer_->Notes()).left, 260);
  // This line is only 8 pixels lower, so its text finds the place on the right taken and goes to
  // the left. The ink spans both notes.
  MakeLine({200, 208}, {260, 208});
  EXPECT_LT(Ink(layer_->Notes()).left, 200);
}

TEST_F(Measuring, SharesItsLayerAndOutlivesIt) {
  MakeLine({200, 200}, {260, 180});
  // The set's own note and shapes go without its doing. It must neither use them again nor take
  // the foreign note for one of its own.
  layer_->Clear();
  const iNOTE* foreign = layer_->Notes().AddNote(Font({"Arial"}), u"foreign");
  set_.SetAllVisible(false);
  EXPECT_EQ(layer_->Notes().GetEntity(0), foreign);
  EXPECT_TRUE(layer_->Shapes().IsEmpty());
  set_.SetAllVisible(true);
  set_.Detach();
  EXPECT_EQ(layer_->Notes().GetCount(), 1);

  set_.Attach(&layer_->Notes(), &layer_->Shapes());
  EXPECT_FALSE(layer_->Shapes().IsEmpty());
  layer_.reset();
  EXPECT_TRUE(set_.RotateLeft());
  MakeLine({300, 300}, {310, 310});
}

TEST_F(Measuring, WritesWellFormedXml) {
  Set::Measurement& line = MakeLine({200, 200}, {260, 180});
  line.SetText(u"<a & b>\n\x01\xD800 \U0001F600");
  // The argument holds a scale and an offset for each axis: 200 * 0.5 + 1 = 101 and 200 * 2 - 0.25
  // = 399.75.
  EXPECT_EQ(line.GetXmlText({{0.5, 2}, {1, -0.25}}),
            u"<Measurement Kind=\"Line\"><Point X=\"101.00\" Y=\"399.75\"/><Point X=\"131.00\" Y=\"359.75\"/>"
            u"<Text>&#60;a &#38; b&#62;&#10;\uFFFD\uFFFD \U0001F600</Text></Measurement>\n");
}

TEST(Measurement, DoesNothingWithoutItsComponent) {
  // With this class id the client is left without an object. Calls that answer with a bool then
  // say false, while `GetKind` has no value for a failure and throws.
  Set::Measurement lost(nullptr, components::CLSID_DataBroker);
  EXPECT_FALSE(lost.Define(Type::kLength, {}) || lost.IsVisible() || lost.Normalize() ||
               lost.GetLastErrorText().empty());
  EXPECT_THAT([&] { lost.GetKind(); }, ThrowsMessage<std::runtime_error>("COM-is-not-initialized"));
}

TEST(Measurement, CanBeMadeByTwoViewersAtOnce) {
  const auto make = [] { return Set().Insert(0).Define(Type::kLength, {}); };
  // Without this policy the call could be put off until `get` and run on this thread, after the
  // other one.
  auto other = std::async(std::launch::async, make);
  EXPECT_TRUE(make() && other.get());
}

}  // namespace
}  // namespace NUV_image_impl
