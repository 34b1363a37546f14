// The figures that measure with straight lines: a length, and the angle between two of them.
#include <numbers>

#include "components/visual_object/figure.h"
#include "components/visual_object/texts.h"

namespace visual_object {
namespace {

using Stroke = Sketch::Stroke;

// With a tick across each end, which shows exactly where the line stops.
void AddCaliper(Sketch& sketch, RealPoint from, RealPoint to) {
  constexpr double kTick = 4;
  const RealPoint tick = Perpendicular(Direction(to - from)) * kTick;
  sketch.strokes.push_back({{from, to}});
  for (const RealPoint end : {from, to}) sketch.strokes.push_back({{end - tick, end + tick}});
}

// In the patient, not on the screen: the two differ where pixels aren't square.
std::u16string AngleText(RealPoint one, RealPoint other, const MeasurementFormat& format) {
  if (one == RealPoint{} || other == RealPoint{}) return {};
  const RealPoint unit = HasPlaceForValue(format.text) ? format.unit_per_pixel : RealPoint{1, 1};
  return WithValue(u"%.1f°",
                   std::abs(Turn(Stretched(one, unit), Stretched(other, unit))) * 180 / std::numbers::pi);
}

class Line final : public Figure {
 public:
  explicit Line(RealPoint at) : Figure(MeasurementKind::kLine, {at, at}) {}

  Sketch Draw() const override {
    const auto [left, right] = std::ranges::minmax(points_, {}, &RealPoint::x);
    const RealPoint way = Direction(right - left), middle = Middle(left, right), side = Perpendicular(way);
    Sketch sketch;
    AddCaliper(sketch, points_[0], points_[1]);
    sketch.spots = {{right, way}, {left, way * -1}, {middle, side}, {middle, side * -1}};
    return sketch;
  }

  bool HasValue() const override { return true; }
  std::u16string Describe(const MeasurementFormat& format) const override {
    return WithValue(format.text, Stretched(points_[1] - points_[0], format.unit_per_pixel).Length());
  }
};

// The end of one arm, the vertex, the end of the other.
class Angle final : public Figure {
 public:
  explicit Angle(RealPoint at) : Figure(MeasurementKind::kAngle, {at + RealPoint{kFirstSize, 0}, at, at}) {}

  Sketch Draw() const override {
    constexpr double kArcRadius = 18;
    constexpr int kArcPieces = 12;
    const RealPoint vertex = points_[1], one = points_[0] - vertex, other = points_[2] - vertex;
    const double start = Turn({1, 0}, one), sweep = Turn(one, other);
    const double radius = std::min({kArcRadius, one.Length() / 2, other.Length() / 2});
    Stroke arc;
    for (int i = 0; i <= kArcPieces; ++i)
      arc.points.push_back(vertex + Polar(start + sweep * i / kArcPieces) * radius);
    const RealPoint inward = Polar(start + sweep / 2);
    return {{{points_}, arc}, {}, {{vertex, inward * -1}, {points_[0], one}, {points_[2], other}}};
  }

  bool HasValue() const override { return true; }
  std::u16string Describe(const MeasurementFormat& format) const override {
    return AngleText(points_[0] - points_[1], points_[2] - points_[1], format);
  }
};

// The ends of one line, and those of another that needn't touch it.
class CobbAngle final : public Figure {
 public:
  explicit CobbAngle(RealPoint at)
      : Figure(MeasurementKind::kCobbAngle,
               {at + RealPoint{0, kFirstSize}, at + RealPoint{kFirstSize, kFirstSize}, at, at}) {}

  Sketch Draw() const override {
    const RealPoint first = Middle(points_[0], points_[1]), second = Middle(points_[2], points_[3]);
    const RealPoint middle = Middle(first, second), side = Perpendicular(second - first);
    Sketch sketch{{{{first, second}, Stroke::kDotted}}, {}, {{middle, side}, {middle, side * -1}}};
    AddCaliper(sketch, points_[0], points_[1]);
    AddCaliper(sketch, points_[2], points_[3]);
    return sketch;
  }

  bool HasValue() const override { return true; }
  // As it is seen from where the lines would meet, whichever way each was drawn.
  std::u16string Describe(const MeasurementFormat& format) const override {
    const RealPoint one = points_[1] - points_[0], other = points_[3] - points_[2];
    const RealPoint between = Middle(points_[2], points_[3]) - Middle(points_[0], points_[1]);
    const bool are_parallel = std::abs(Cross(Direction(one), Direction(other))) < 1e-9;
    const double agreement = are_parallel ? Dot(one, other) : Cross(between, one) * Cross(between, other);
    return AngleText(one, agreement < 0 ? other * -1 : other, format);
  }
};

}  // namespace

std::unique_ptr<Figure> MakeLine(RealPoint at) { return std::make_unique<Line>(at); }
std::unique_ptr<Figure> MakeAngle(RealPoint at) { return std::make_unique<Angle>(at); }
std::unique_ptr<Figure> MakeCobbAngle(RealPoint at) { return std::make_unique<CobbAngle>(at); }

}  // namespace visual_object
