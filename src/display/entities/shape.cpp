/*
 * Turns a figure into a box and points, places them in a rectangle, and paints or clips with the
 * result. `image_` stays as given: a change of transform or offset works out `display_` from the
 * original again, so rounding errors don't add up. A new rectangle instead keeps `display_` and
 * derives the offset from it.
 */
#include "display/entities/shape.h"

#include <cmath>

namespace NUV_image {
namespace {

using platform::Point;
using platform::Rect;
using platform::Saturate;
using platform::Size;

// `Apply` divides by the aspect, so it has to stay clear of zero.
constexpr double kMinAspect = 0.01;
constexpr double kMaxAspect = 100;

// Never the lowest number, which has no opposite.
std::int32_t Round(double number) {
  return std::max(platform::Truncate(std::round(number)), -std::numeric_limits<std::int32_t>::max());
}

// From the centre of one rectangle to that of another.
Point CentreToCentre(const Rect& from, const Rect& to) {
  // Two opposite edges add up to twice the centre. From 0..100 to 20..30 that gives (50 - 100) / 2
  // = -25. The sums can exceed 32 bits.
  return {Saturate((std::int64_t{to.left} + to.right - from.left - from.right) / 2),
          Saturate((std::int64_t{to.top} + to.bottom - from.top - from.bottom) / 2)};
}

template <typename... Cases>
struct OneOf : Cases... {
  using Cases::operator()...;
};
template <typename... Cases>
OneOf(Cases...) -> OneOf<Cases...>;

}  // namespace

// Scale and aspect come first, then the rotation, then the flips, which so act on the axes of the
// display. At scale 2 and aspect 1 a step of (10, 5) becomes (20, 10), turned by 90 degrees (10,
// -20), and flipped horizontally (-10, -20). Angles other than 90, 180 and 270 turn nothing.
Point TgbImageShape::Transform::Apply(Point from, Point to) const {
  Point step{Round((1.0 * to.x - from.x) * scale / aspect), Round((1.0 * to.y - from.y) * scale)};
  if (rotation == 90) step = {step.y, -step.x};
  if (rotation == 180) step = {-step.x, -step.y};
  if (rotation == 270) step = {-step.y, step.x};
  return {horizontal_flip ? -step.x : step.x, vertical_flip ? -step.y : step.y};
}

Size TgbImageShape::Transform::Apply(Size size) const {
  // At 90 degrees, 30 by 20 gives the step (20, -30), and without signs the size 20 by 30.
  const Point step = Apply({}, {size.width, size.height});
  return {std::abs(step.x), std::abs(step.y)};
}

TgbImageShape::Geometry TgbImageShape::GeometryOf(Figure figure) {
  const auto through = [](std::vector<Point> points) {
    return Geometry{platform::BoundingRect(points), std::move(points)};
  };
  // A box may be given by any two opposite corners.
  const auto in = [](const Rect& box, std::vector<Point> points = {}) {
    const Point corners[] = {{box.left, box.top}, {box.right, box.bottom}};
    return Geometry{platform::BoundingRect(corners), std::move(points)};
  };
  return std::visit(
      OneOf{[&](figure::Line& line) {
              return through({line.from, line.to});
            },
            [&](figure::Polyline& polyline) { return through(std::move(polyline.points)); },
            [&](figure::Circle& circle) { return in(Rect::At(circle.centre, {}).Inflated(circle.radius)); },
            [&](figure::Arc& arc) {
              return in(arc.box, {arc.start, arc.end});
            },
            [&](auto& boxed) { return in(boxed.box); }},
      figure);
}

// The kind has to be read before the figure is moved from, so `kind_` must stay declared before
// `image_`. The cast needs `ShapeKind` in the order of the alternatives of `Figure`.
TgbImageShape::TgbImageShape(const platform::Pen& pen, Figure figure)
    : kind_(static_cast<ShapeKind>(figure.index())), image_(GeometryOf(std::move(figure))), pen_(pen) {
  if (kind_ == ShapeKind::kArc) segment_ = {image_.points[0], image_.points[1]};
  ResetToImage();
}

void TgbImageShape::SetAspect(double aspect) {
  // Outside the limits, or when it is not a number, the old aspect stays.
  if (aspect >= kMinAspect && aspect <= kMaxAspect) Change(transform_.aspect, aspect);
}

void TgbImageShape::ResetToImage() {
  display_ = image_;
  UpdatePlacement();
}

void TgbImageShape::UpdatePlacement() {
  if (kind_ == ShapeKind::kLine) segment_ = {display_.points[0], display_.points[1]};
  transform_ = {};
  // The figure stays where it is; its distance from the centre of the rectangle becomes the
  // offset.
  offset_ = CentreToCentre(GetRect(), display_.box);
  SetSize(display_.box.size());
}

void TgbImageShape::SetSize(Size size) {
  // At least 1 each way, so that a level or upright line isn't empty to `PaintAlone`, which would
  // report failure.
  size_ = kind_ == ShapeKind::kLine ? Size{std::max(size.width, 1), std::max(size.height, 1)} : size;
}

void TgbImageShape::UpdateDisplayCoordinates() {
  const bool is_line = kind_ == ShapeKind::kLine, is_polyline = kind_ == ShapeKind::kPolyline;
  // Points go first, as the box of a line or polyline is taken from them.
  if (is_line || kind_ == ShapeKind::kArc) PlaceSegment();
  if (is_polyline) PlacePolyline();
  const Size size = transform_.Apply(image_.box.size());
  display_.box = is_line || is_polyline ? platform::BoundingRect(display_.points)
                                        : Rect::At(CornerAt(GetRect(), size, offset_), size);
  SetSize(is_line ? display_.box.size() : size);
}

void TgbImageShape::PlaceSegment() {
  const Point step = transform_.Apply(segment_[0], segment_[1]);
  const Point first = CornerAt(GetRect(), {step.x, step.y}, offset_);
  display_.points = {first, first.MovedBy(step)};
}

void TgbImageShape::PlacePolyline() {
  const Point pivot = image_.box.centre();
  const Point centre = pivot.MovedBy(CentreToCentre(image_.box, GetRect())).MovedBy(offset_);
  // `display_` began as a copy of `image_`, so it already has as many points.
  std::ranges::transform(image_.points, display_.points.begin(),
                         [&](Point point) { return centre.MovedBy(transform_.Apply(pivot, point)); });
}

bool TgbImageShape::Confine(platform::Region& region) const {
  // These enclose no area, so the region is left as it was.
  if (kind_ == ShapeKind::kLine || kind_ == ShapeKind::kArc) return false;
  if (kind_ == ShapeKind::kRectangle) {
    region.IntersectRect(display_.box);
  } else if (kind_ == ShapeKind::kPolyline) {
    region.IntersectPolygon(display_.points);
  } else {
    region.IntersectEllipse(display_.box);
  }
  return true;
}

bool TgbImageShape::PaintWithin(const Canvas& canvas, const Rect& clip, RasterOp) {
  PaintGeometry(canvas.Within(clip), display_);
  return true;
}

bool TgbImageShape::PaintAlone(const Canvas& canvas, RasterOp) {
  // Brings the corner of the box to the origin. In 64 bits, as the lowest number can't be negated
  // in 32.
  const Point step{Saturate(-std::int64_t{display_.box.left}), Saturate(-std::int64_t{display_.box.top})};
  Geometry moved{display_.box.MovedBy(step), display_.points};
  for (Point& point : moved.points) point = point.MovedBy(step);
  PaintGeometry(canvas, moved);
  return !size_.IsEmpty();
}

void TgbImageShape::PaintGeometry(const Canvas& canvas, const Geometry& geometry) const {
  const auto& [box, points] = geometry;
  switch (kind_) {
    case ShapeKind::kLine:
      return DrawLine(canvas, points[0], points[1], pen_, OpaqueBackground());
    case ShapeKind::kRectangle:
      return DrawRectangle(canvas, box, pen_, OpaqueBackground());
    case ShapeKind::kCircle:
    case ShapeKind::kEllipse:
      return DrawEllipse(canvas, box, pen_, OpaqueBackground());
    case ShapeKind::kPolyline:
      return DrawPolyline(canvas, points, pen_, OpaqueBackground());
    case ShapeKind::kArc:
      return DrawArc(canvas, box, points[0], points[1], pen_, OpaqueBackground());
  }
}

}  // namespace NUV_image
