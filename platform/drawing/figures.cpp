/*
 * Turns lines, polylines, rectangles, ellipses and arcs into fills and single pixels on a canvas.
 * The public functions paint the inside first, where there is one, and then send a Stroke along
 * the outline, so the pen lies on top. A Stroke picks the cheapest way for its pen: one fill for a
 * plain straight line, single pixels for other thin pens, a filled disc at each step for wide
 * ones. It also remembers how far it has gone, so a polyline must use one Stroke for all its sides
 * to keep the dashes running round the corners. Loops are cut to the clip beforehand, since
 * coordinates may span the whole 32-bit range.
 */
#include "platform/drawing/figures.h"

#include <cmath>
#include <numbers>
#include <utility>

#include "platform/drawing/ellipse.h"
#include "platform/real_geometry.h"

namespace platform {
namespace {

constexpr double kFullTurn = 2 * std::numbers::pi;

void FillEllipse(const Canvas& canvas, const Rect& box, Color color) {
  const Rect area = canvas.clip().Intersection(box);
  const EllipseRows rows(box);
  for (std::int32_t y = area.top; y < area.bottom; ++y) canvas.Fill(rows.At(y).rect(), color);
}

void FillPolygon(const Canvas& canvas, std::span<const Point> corners, Color color) {
  const Rect area = canvas.clip().Intersection(BoundingRect(corners));
  for (std::int32_t y = area.top; y < area.bottom; ++y) {
    for (const Span& span : PolygonSpans(corners, FillRule::kEvenOdd, y)) canvas.Fill(span.rect(), color);
  }
}

// How far the places of [low, high) are from the nearer end of [first, end): the least, and one past the
// most.
std::pair<std::int64_t, std::int64_t> Folded(std::int64_t first, std::int64_t end, std::int64_t low,
                                             std::int64_t high) {
  // For [0, 9) and the places [2, 5) this gives {2, 5}: the distances 2, 3 and 4. The half,
  // rounded up, caps the second value because no place is farther from both ends than the middle.
  return {std::min(low - first, end - high), std::min({high - first, end - low, (end - first + 1) / 2})};
}

// The pixels of an ellipse that have a neighbour outside it: at least those `within`, and some of them twice.
// Only the upper left quarter is worked out; the others are its mirror images.
template <typename Visit>
void ForEachRimPixel(const Rect& box, const Rect& within, Visit visit) {
  const Rect area = within.Intersection(box);
  if (area.IsEmpty()) return;
  const auto [first_row, end_row] = Folded(box.top, box.bottom, area.top, area.bottom);
  const auto [first_column, end_column] = Folded(box.left, box.right, area.left, area.right);
  const EllipseRows rows(box);
  const auto margin_of = [&](std::int64_t row) {
    return std::int64_t{rows.At(box.top + row).left} - box.left;
  };
  // Columns left of `above` have nothing over them. Nothing lies over the first row, so there all
  // columns up to the middle count as rim.
  std::int64_t above = first_row == 0 ? end_column : margin_of(first_row - 1);
  for (std::int64_t row = first_row; row < end_row; ++row) {
    // The rim of a row runs from its margin to the margin of the row above, but is at least one
    // pixel, or steep sides would have holes. In a 5 by 5 box the margins are 1, 0, 0: row 0 gives
    // columns 1 and 2, row 1 just column 0.
    const std::int64_t margin = margin_of(row), end = std::min(std::max(above, margin + 1), end_column);
    const std::int32_t top = box.top + row, bottom = box.bottom - 1 - row;
    for (std::int64_t column = std::max(margin, first_column); column < end; ++column) {
      const std::int32_t left = box.left + column, right = box.right - 1 - column;
      // In a middle row or column some of the four coincide, so `visit` must bear being called
      // twice for one pixel.
      visit(Point{left, top});
      visit(Point{right, top});
      visit(Point{left, bottom});
      visit(Point{right, bottom});
    }
    above = margin;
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
    // The distance between two 32-bit coordinates can need 33 bits.
    const std::int64_t dx = std::int64_t{to.x} - from.x, dy = std::int64_t{to.y} - from.y;
    const std::int64_t steps = std::max(std::abs(dx), std::abs(dy));
    // A line without length leaves no mark, even with a wide pen, and the divisions below need at
    // least one step.
    if (steps == 0) return;
    if (IsPlain() && (dx == 0 || dy == 0)) return StraightLine(from, to);
    // Only those steps along the longer axis are taken that can show.
    const auto [near, far] = std::abs(dx) == steps ? StepsTo(reach_.left, reach_.right, from.x, dx)
                                                   : StepsTo(reach_.top, reach_.bottom, from.y, dy);
    // A thin pen leaves the last point to the next line; a wide one puts its brush there too.
    const std::int64_t last = std::min(far, IsWide() ? steps : steps - 1);
    const double x_per_step = 1.0 * dx / steps, y_per_step = 1.0 * dy / steps;
    for (std::int64_t step = std::max<std::int64_t>(near, 0); step <= last; ++step) {
      Touch({Along(from.x, x_per_step * step), Along(from.y, y_per_step * step)}, travelled_ + step);
    }
    // Counts the whole line, including the steps that were skipped as out of sight, so that
    // clipping never shifts the pattern.
    travelled_ += steps;
  }

  // Between two rays from the centre of `box`.
  void Arc(const Rect& box, RealPoint start, RealPoint end) const {
    // With y pointing down, a positive product means that the way counter-clockwise from `start`
    // to `end` is less than half a turn. For {1, 0} to {0, -1}, right to up, it is 1.
    const bool is_short = Cross(end, start) > 0;
    // Rays in the same direction, or one without length, stand for the full ellipse; opposite rays
    // have a negative dot product and give half of it.
    const bool is_whole = Cross(end, start) == 0 && Dot(end, start) >= 0;
    if (is_whole && IsPlain())
      return ForEachRimPixel(box, reach_, [&](Point p) { canvas_.Plot(p, pen_.color); });
    // The mean of the two half axes turns an angle into a length: exact for a circle, approximate
    // for other ellipses.
    const double radius = (1.0 * box.width() + box.height()) / 4;
    ForEachRimPixel(box, reach_, [&](Point p) {
      const RealPoint ray = RayTo(box, p);
      const bool has_started = Cross(ray, start) >= 0, goes_on = Cross(end, ray) >= 0;
      // A short arc needs both tests to hold. Beyond half a turn each test covers just a part of
      // the arc, so either one is enough.
      if (!is_whole && !(is_short ? has_started && goes_on : has_started || goes_on)) return;
      if (IsPlain()) return canvas_.Plot(p, pen_.color);
      if (IsWide()) return Touch(p, 0);
      // The added full turn keeps a negative angle from giving a negative distance, which the
      // remainder in IsDown would take for a pixel that is on.
      Touch(p, Truncate<std::int64_t>(std::fmod(Turn(ray, start) + kFullTurn, kFullTurn) * radius));
    });
  }

 private:
  static std::pair<std::int64_t, std::int64_t> StepsTo(std::int64_t low, std::int64_t high, std::int64_t from,
                                                       std::int64_t way) {
    return way > 0 ? std::pair(low - from, high - from) : std::pair(from - high, from - low);
  }

  // Between the ends of a line, and so a coordinate itself.
  static std::int32_t Along(std::int32_t from, double way) {
    // Rounds halves away from zero, as the cast alone would cut towards it: 1.5 becomes 2 and -1.5
    // becomes -2.
    return static_cast<std::int32_t>(from + static_cast<std::int64_t>(way + std::copysign(0.5, way)));
  }

  // Along a row or a column, short of the last point.
  void StraightLine(Point from, Point to) const {
    const auto covered = [](std::int64_t first, std::int64_t last) {
      // From 0 to 3 covers [0, 3), from 3 to 0 covers [1, 4): the first point is in and the last
      // is out. Across the line both are equal, which gives the one row or column it lies in.
      return first < last ? std::pair(first, last) : std::pair(last + (last < first), first + 1);
    };
    const auto [left, right] = covered(from.x, to.x);
    const auto [top, bottom] = covered(from.y, to.y);
    // One past INT32_MAX is possible here, hence the 64-bit sums and the saturation.
    canvas_.Fill({Saturate(left), Saturate(top), Saturate(right), Saturate(bottom)}, pen_.color);
  }

  bool IsWide() const { return pen_.width > 1; }
  bool IsPlain() const { return !IsWide() && pen_.style == Pen::Style::kSolid; }

  bool IsDown(std::int64_t distance) const {
    const auto pattern = [&](int on, int off) { return distance % (on + off) < on; };
    if (pen_.style == Pen::Style::kDashed) return pattern(18, 6);
    return pen_.style != Pen::Style::kDotted || pattern(3, 3);
  }

  void Touch(Point p, std::int64_t distance) const {
    if (IsWide()) {
      // Width 5 starts at -2 and is centred on the point; width 2 starts at -1 and covers the
      // point and the pixel before it.
      const std::int32_t back = -pen_.width / 2;
      FillEllipse(canvas_, Rect::At({back, back}, {pen_.width, pen_.width}).MovedBy(p), pen_.color);
    } else if (const Background color = IsDown(distance) ? pen_.color : gaps_) {
      canvas_.Plot(p, *color);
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
  // Comes before the stroke, which would otherwise be painted over along the edges.
  if (background && points.front() == points.back()) FillPolygon(canvas, points, *background);
  Stroke stroke(canvas, pen, background);
  for (std::size_t i = 1; i < points.size(); ++i) stroke.Line(points[i - 1], points[i]);
}

void DrawRectangle(const Canvas& canvas, const Rect& box, const Pen& pen, Background background) {
  if (box.IsEmpty()) return;
  // A single pixel has no outline to walk along.
  if (const Background inside = box.size() == Size{1, 1} ? pen.color : background) canvas.Fill(box, *inside);
  // Rectangles end one past their last pixel, but a pen runs through pixels, so its corners lie
  // one further in.
  const std::int32_t left = box.left, top = box.top, right = box.right - 1, bottom = box.bottom - 1;
  const Point corners[] = {{left, top}, {right, top}, {right, bottom}, {left, bottom}, {left, top}};
  // Needs no background: the box is filled already, and that shows through the gaps of the pen.
  DrawPolyline(canvas, corners, pen);
}

void DrawEllipse(const Canvas& canvas, const Rect& box, const Pen& pen, Background background) {
  if (background) FillEllipse(canvas, box, *background);
  // Two equal rays ask Arc for the whole ellipse, with the pattern starting at the right.
  Stroke(canvas, pen, background).Arc(box, {1, 0}, {1, 0});
}

void DrawArc(const Canvas& canvas, const Rect& box, Point start, Point end, const Pen& pen,
             Background background) {
  // The inside isn't filled; the background reaches just the gaps of the pen.
  Stroke(canvas, pen, background).Arc(box, RayTo(box, start), RayTo(box, end));
}

}  // namespace platform
