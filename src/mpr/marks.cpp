/*
 * Draws the lines and crosses that mark planes, and tells whether a point touches a line. Ends are
 * kept as whole pixels, while lengths and slopes are worked out in real numbers from the run
 * between the two ends.
 */
#include "mpr/marks.h"

#include <cmath>

#include "platform/real_geometry.h"

namespace NUV_image {
namespace {

using platform::Point;
using platform::RealPoint;
using platform::ToReal;
using platform::Truncate;

// The cosine of the angle up to which a line counts as level.
constexpr double kLevel = 0.5;

RealPoint RunOf(const TgbLineControl& line) { return ToReal(line.GetEndB()) - ToReal(line.GetEndA()); }

}  // namespace

TgbPointControl::TgbPointControl(Point position)
    : position_{Truncate<std::int16_t>(position.x), Truncate<std::int16_t>(position.y)} {}

void TgbLineControl::SetTolerance(std::int32_t tolerance) {
  const double half = RunOf(*this).Length() / 2;
  if (half > 0 && tolerance < half) tolerance_ = tolerance;
}

bool TgbLineControl::HitTest(Point point) const {
  const RealPoint from_a = ToReal(point) - ToReal(GetEndA()), from_b = ToReal(point) - ToReal(GetEndB());
  const double reach = 1.0 * tolerance_ * tolerance_;
  // The product is positive only where the point is beyond both ends on that axis. With a
  // tolerance of 3 and a line from 0 to 100, x = 101 gives 101 * 1, which is over 9.
  if (from_a.x * from_b.x > reach || from_a.y * from_b.y > reach) return false;
  const RealPoint run = RunOf(*this);
  // For a level line the y test above has already measured the distance. It also keeps the next
  // line from dividing by zero.
  if (run.y == 0) return true;
  // How far the line is from the point along the point's own row; the sine of the slope then makes
  // that the distance at right angles. From (0, 0) to (100, 100), the point (50, 53) is 3 aside
  // and 2.1 away, cut to 2.
  const double aside = std::trunc(from_a.y * run.x / run.y + GetEndA().x) - point.x;
  return std::abs(std::trunc(aside * run.y / run.Length())) <= tolerance_;
}

void TgbLineControl::Draw(iSHAPES& shapes, const platform::Pen& pen) const {
  shapes.AddShape(pen, figure::Line{GetEndA(), GetEndB()});
}

void TgbLineControl::DrawSlab(iSHAPES& shapes, const platform::Pen& pen, double distance) const {
  const RealPoint run = RunOf(*this);
  if (run.Length() == 0) return;
  const double cosine = std::abs(run.x) / run.Length(), sine = std::abs(run.y) / run.Length();
  // Moves flat lines up and down and steep ones sideways, so the divisor is never near zero. A run
  // of (4, 3) has the cosine 0.8: for a distance of 2 it moves by 2.5.
  const RealPoint shift = cosine > kLevel ? RealPoint{0, distance / cosine} : RealPoint{distance / sine, 0};
  for (const RealPoint step : {shift, shift * -1}) {
    const auto moved = [&](Point end) { return Point{Truncate(end.x + step.x), Truncate(end.y + step.y)}; };
    shapes.AddShape(pen, figure::Line{moved(GetEndA()), moved(GetEndB())});
  }
}

void TgbTargetControl::Draw(iSHAPES& shapes, const platform::Pen& pen) const {
  // With size 40 and opening 8 an arm is 16 long: the strokes run from -20 to -4 and from 4 to 20.
  const std::int32_t arm = (size - opening) / 2;
  for (const Point direction : {Point{1, 0}, Point{0, 1}}) {
    const auto at = [&](std::int32_t way) {
      return centre.GetPosition().MovedBy({direction.x * way, direction.y * way});
    };
    for (const std::int32_t start : {-size / 2, -size / 2 + arm + opening}) {
      shapes.AddShape(pen, figure::Line{at(start), at(start + arm)});
    }
  }
}

}  // namespace NUV_image
