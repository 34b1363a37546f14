// The figures that point at a place, and show the text that they are given.
#include "components/visual_object/figure.h"

namespace visual_object {
namespace {

// A figure of one point can only be moved as a whole.
class SinglePoint : public Figure {
 public:
  SinglePoint(MeasurementKind kind, RealPoint at) : Figure(kind, {at}) {}

  // The stroke has no length and leaves no mark, but can be hit when there is no text.
  Sketch Draw() const override { return {{{{points_[0], points_[0]}}}, {}, {{points_[0], {}}}}; }
  std::vector<RealPoint> Handles() const final { return {}; }
};

// Open in the middle, so that the pixel itself can be seen.
class Crosshair final : public SinglePoint {
 public:
  explicit Crosshair(RealPoint at) : SinglePoint(MeasurementKind::kPoint, at) {}

  Sketch Draw() const override {
    constexpr double kGap = 3, kArm = 8;
    const RealPoint centre = points_[0];
    Sketch sketch;
    for (const RealPoint way : {RealPoint{1, 0}, {-1, 0}, {0, 1}, {0, -1}}) {
      sketch.strokes.push_back({{centre + way * kGap, centre + way * kArm}});
      sketch.spots.push_back({centre + way * kArm, way});
    }
    return sketch;
  }
};

// The tip and the tail. Its text stands behind the tail.
class Arrow final : public Figure {
 public:
  using Figure::Figure;

  Sketch Draw() const override {
    constexpr double kHeadLength = 12, kHalfHeadWidth = 4;
    const RealPoint tip = points_[0], tail = points_[1], back = Direction(tail - tip);
    const RealPoint neck = tip + back * kHeadLength, barb = Perpendicular(back) * kHalfHeadWidth;
    return {{{points_}, {{tip, neck + barb, neck - barb, tip}, Sketch::Stroke::kFilled}}, {}, {{tail, back}}};
  }
};

}  // namespace

std::unique_ptr<Figure> MakeCross(RealPoint at) { return std::make_unique<Crosshair>(at); }
std::unique_ptr<Figure> MakeText(RealPoint at) {
  return std::make_unique<SinglePoint>(MeasurementKind::kText, at);
}

std::unique_ptr<Figure> MakeArrow(MeasurementKind kind, RealPoint tip, RealPoint tail) {
  return std::make_unique<Arrow>(kind, std::vector{tip, tail});
}

}  // namespace visual_object
