#include "platform/drawing/figures.h"

#include <cmath>
#include <numbers>
#include <utility>

#include "platform/drawing/spans.h"
#include "platform/real_geometry.h"

namespace platform {
namespace {

constexpr double kFullTurn = 2 * std::numbers::pi;

void FillEllipse(const Canvas& canvas, const Rect& box, Color color) {
  const Rect area = canvas.clip().Intersection(box);
  for (std::int32_t y = area.top; y < area.bottom; ++y) canvas.Fill(EllipseSpan(box, y).rect(), color);
}

void FillPolygon(const Canvas& canvas, std::span<const Point> corners, Color color) {
  const Rect area = canvas.clip().Intersection(BoundingRect(corners));
  for (std::int32_t y = area.top; y < area.bottom; ++y) {
    for (const Span& span : PolygonSpans(corners, FillRule::kEvenOdd, y)) canvas.Fill(span.rect(), color);
  }
}

// From the centre of `box` to the centre of a pixel.
RealPoint RayTo(const Rect& box, Point p) {
  return ToReal(p) - RealPoint{1.0 * box.left + box.right - 1, 1.0 * box.top + box.bottom - 1} * 0.5;
}

// A pen on its way over a canvas.
class Stroke {
 public:
  Stroke(const Canvas& canvas, const Pen& pen, Background gaps)
      : canvas_(canvas), pen_(pen), gaps_(gaps), reach_(canvas.clip().Inflated(pen.width / 2)) {}

  // Carries on the pattern of the line before.
  void Line(Point from, Point to) {
    const std::int64_t dx = std::int64_t{to.x} - from.x, dy = std::int64_t{to.y} - from.y;
    const std::int64_t steps = std::max(std::abs(dx), std::abs(dy));
    if (steps == 0) return;
    // Only those steps along the longer axis are taken that can show.
    const auto [near, far] = std::abs(dx) == steps ? StepsTo(reach_.left, reach_.right, from.x, dx)
                                                   : StepsTo(reach_.top, reach_.bottom, from.y, dy);
    const std::int64_t last = std::min(far, IsWide() ? steps : steps - 1);
    const double x_per_step = 1.0 * dx / steps, y_per_step = 1.0 * dy / steps;
    for (std::int64_t step = std::max<std::int64_t>(near, 0); step <= last; ++step) {
      Touch({Along(from.x, x_per_step * step), Along(from.y, y_per_step * step)}, travelled_ + step);
    }
    travelled_ += steps;
  }

  // Between two rays from the centre of `box`.
  void Arc(const Rect& box, RealPoint start, RealPoint end) {
    const bool is_short = Cross(end, start) > 0;
    const bool is_whole = Cross(end, start) == 0 && Dot(end, start) >= 0;
    const double radius = (1.0 * box.width() + box.height()) / 4;
    ForEachRimPixel(box, [&](Point p) {
      const RealPoint ray = RayTo(box, p);
      const bool has_started = Cross(ray, start) >= 0, goes_on = Cross(end, ray) >= 0;
      if (!is_whole && !(is_short ? has_started && goes_on : has_started || goes_on)) return;
      const bool is_solid = pen_.style == Pen::Style::kSolid;
      Touch(p, is_solid
                   ? 0
                   : Truncate<std::int64_t>(std::fmod(Turn(ray, start) + kFullTurn, kFullTurn) * radius));
    });
  }

 private:
  static std::pair<std::int64_t, std::int64_t> StepsTo(std::int64_t low, std::int64_t high, std::int64_t from,
                                                       std::int64_t way) {
    return way > 0 ? std::pair(low - from, high - from) : std::pair(from - high, from - low);
  }

  // Between the ends of a line, and so a coordinate itself.
  static std::int32_t Along(std::int32_t from, double way) {
    return static_cast<std::int32_t>(from + static_cast<std::int64_t>(way + std::copysign(0.5, way)));
  }

  bool IsWide() const { return pen_.width > 1; }

  bool IsDown(std::int64_t distance) const {
    const auto pattern = [&](int on, int off) { return distance % (on + off) < on; };
    if (pen_.style == Pen::Style::kDashed) return pattern(18, 6);
    return pen_.style != Pen::Style::kDotted || pattern(3, 3);
  }

  void Touch(Point p, std::int64_t distance) const {
    if (IsWide()) {
      const std::int32_t back = -pen_.width / 2;
      FillEllipse(canvas_, Rect::At({back, back}, {pen_.width, pen_.width}).MovedBy(p), pen_.color);
    } else if (const Background color = IsDown(distance) ? pen_.color : gaps_) {
      canvas_.Plot(p, *color);
    }
  }

  // The pixels of an ellipse that have a neighbour outside it.
  template <typename Visit>
  void ForEachRimPixel(const Rect& box, Visit visit) const {
    const Rect area = reach_.Intersection(box);
    Span row = EllipseSpan(box, area.top - 1), below = EllipseSpan(box, area.top);
    for (std::int32_t y = area.top; y < area.bottom; ++y) {
      const Span above = std::exchange(row, std::exchange(below, EllipseSpan(box, y + 1)));
      const Span inner{y, std::max({row.left + 1, above.left, below.left}),
                       std::min({row.right - 1, above.right, below.right})};
      for (std::int32_t x = std::max(row.left, area.left); x < std::min(row.right, area.right);) {
        if (x >= inner.left && x < inner.right) {
          x = inner.right;
        } else {
          visit(Point{x++, y});
        }
      }
    }
  }

  const Canvas canvas_;
  const Pen pen_;
  const Background gaps_;
  const Rect reach_;  // where the pen can stand and still leave a mark
  std::int64_t travelled_ = 0;
};

}  // namespace

void DrawLine(const Canvas& canvas, Point from, Point to, const Pen& pen, Background background) {
  Stroke(canvas, pen, background).Line(from, to);
}

void DrawPolyline(const Canvas& canvas, std::span<const Point> points, const Pen& pen,
                  Background background) {
  if (points.empty()) return;
  if (background && points.front() == points.back()) FillPolygon(canvas, points, *background);
  Stroke stroke(canvas, pen, background);
  for (std::size_t i = 1; i < points.size(); ++i) stroke.Line(points[i - 1], points[i]);
}

void DrawRectangle(const Canvas& canvas, const Rect& box, const Pen& pen, Background background) {
  if (box.IsEmpty()) return;
  // A single pixel has no outline to walk along.
  if (const Background inside = box.size() == Size{1, 1} ? pen.color : background) canvas.Fill(box, *inside);
  const std::int32_t left = box.left, top = box.top, right = box.right - 1, bottom = box.bottom - 1;
  const Point corners[] = {{left, top}, {right, top}, {right, bottom}, {left, bottom}, {left, top}};
  DrawPolyline(canvas, corners, pen);
}

void DrawEllipse(const Canvas& canvas, const Rect& box, const Pen& pen, Background background) {
  if (background) FillEllipse(canvas, box, *background);
  Stroke(canvas, pen, background).Arc(box, {1, 0}, {1, 0});
}

void DrawArc(const Canvas& canvas, const Rect& box, Point start, Point end, const Pen& pen,
             Background background) {
  Stroke(canvas, pen, background).Arc(box, RayTo(box, start), RayTo(box, end));
}

}  // namespace platform
