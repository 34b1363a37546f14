/*
 * Works out the line that marks the oblique plane in the pictures of two orthogonal views.
 * `ChooseLineViews` picks the views and how far the line can move in each, `ComputeReduction`
 * tells how much smaller the image has to be, and a `FittedView` turns mm into pixels.
 * `PlaneLineIn` then asks the component for the line, puts it into the picture and clips it to the
 * edges. Ranges stay in mm until that last step.
 */
#include "export/snapshot/plane_lines.h"

#include <algorithm>

namespace NUV_image {
namespace {

using components::IImageSetsReconstruction;
using components::PlaneRange;
using platform::RealPoint;

constexpr double kBorder = 4;        // pixels, both sides together
constexpr double kNoSine = 1.75e-5;  // that of the least angle that counts

// For each base, the views that cross it.
constexpr ByOrthogonalView<std::array<MprView, 2>> kCrossingViews{
    {{kCoronalView, kSagittalView}, {kAxialView, kSagittalView}, {kCoronalView, kAxialView}}};

constexpr ByOrthogonalView<bool (IImageSetsReconstruction::*)(components::ViewLine&)> kLineQueries{
    &IImageSetsReconstruction::GetAxialLine, &IImageSetsReconstruction::GetCoronalLine,
    &IImageSetsReconstruction::GetSagittalLine};

// Which way the vertical axis of a view runs: 1 is down.
double DownSign(MprView view) { return kViewAxes[view].vertical == kAxisY ? 1 : -1; }
// Whether the line of `base` is horizontal in `view` before it is turned.
bool IsLevel(MprView base, MprView view) { return kViewAxes[view].vertical == kViewAxes[base].normal; }

PlaneRange Swapped(PlaneRange range, bool swap) {
  return swap ? PlaneRange{range.negative, range.positive} : range;
}
PlaneRange Divided(PlaneRange range, double by) { return {range.positive / by, range.negative / by}; }
// The face of the slab reaches the end before its middle does: 30 and 10 mm with a slab of 4 leave
// 28 and 8.
PlaneRange LessSlab(PlaneRange range, double thickness) {
  return {range.positive - thickness / 2, range.negative - thickness / 2};
}

// The third picture is of whichever remaining view the plane crosses more steeply. Its ranges are in the
// order of the second picture's, and negative when the line moves the other way there.
std::array<LineView, 2> ViewsOfTurnedPlane(const CurrentPlane& current, MprView turned, double thickness) {
  // The comparison is the index: it picks the crossing view that isn't the turned one.
  const MprView base = current.base(), other = kCrossingViews[base][kCrossingViews[base][0] == turned];
  const double own = current.plane().normal[kViewAxes[base].normal];
  const double across = current.plane().normal[kViewAxes[other].normal];
  const bool level = IsLevel(base, turned), near_base = std::abs(own) >= std::abs(across);
  const bool forward = own > kPlaneTolerance, downward = DownSign(turned) * across > kPlaneTolerance;
  // An upright line has the range of its upper side first. A level one keeps the side to which the
  // normal pointed before the turn, so it swaps past 90 degrees.
  const PlaneRange range = Swapped(current.range(), level ? own < -kPlaneTolerance : downward);

  bool swaps, negates;
  // A coronal plane turned by 60 degrees in the axial view has `own` 0.5 and `across` -0.87, so
  // both are set. At 30 degrees `near_base` holds and neither is.
  if (level) {
    swaps = negates = !near_base && DownSign(turned) * own * across < -kPlaneTolerance;
  } else {
    swaps = near_base ? forward : downward;
    negates = near_base && forward != downward;
  }
  // At 30 degrees a move of 10 mm along the normal shifts the crossing by 10 / 0.87 = 11.5 mm. The
  // larger part is at least 0.7, so nothing is divided by zero.
  const double slant = std::abs(near_base ? own : across) * (negates ? -1 : 1);
  return {{{turned, LessSlab(range, thickness)},
           {near_base ? other : base, Divided(Swapped(range, swaps), slant)}}};
}

RealPoint Transposed(RealPoint p, bool transpose) { return transpose ? RealPoint{p.y, p.x} : p; }

// The ends, left first, of the line through `point`. `direction` is of length 1.
std::optional<std::array<RealPoint, 2>> ClipPlaneLine(RealPoint point, RealPoint direction,
                                                      const FittedView& fit) {
  // Nearly upright and nearly level lines go first, since the divisions below need both parts of
  // the direction. In the margin beside the image they are dropped.
  for (const bool upright : {true, false}) {
    const RealPoint size = Transposed(fit.picture, upright);
    if (std::abs(Transposed(direction, upright).y) * 2 * size.Length() >= kPlaneTolerance) continue;
    const double place = Transposed(point, upright).y, margin = Transposed(fit.margin, upright).y;
    if (place < margin || place > size.y - margin) return std::nullopt;
    return {{Transposed({0, place}, upright), Transposed({size.x, place}, upright)}};
  }
  if (direction.x < 0) direction = direction * -1;
  // Distances along the line to the edges. From (50, 50) in a square of 100 with direction (0.6,
  // 0.8), top and bottom are at -62.5 and 62.5 and the sides at -83.3 and 83.3, so it runs from
  // (12.5, 0) to (87.5, 100).
  const auto [top, bottom] = std::minmax({-point.y / direction.y, (fit.picture.y - point.y) / direction.y});
  const double enter = std::max(top, -point.x / direction.x);
  const double leave = std::min(bottom, (fit.picture.x - point.x) / direction.x);
  if (!(enter <= leave)) return std::nullopt;
  return {{point + direction * enter, point + direction * leave}};
}

// In the widths of a column.
RealPoint SizeOf(const TgbMPRBuffer& buffer) {
  return {1.0 * buffer.plane().size().width, buffer.plane().size().height * buffer.geometry().aspect};
}

}  // namespace

FittedView FittedView::Filling(const TgbMPRBuffer& buffer, platform::Size picture, double reduction) {
  const RealPoint size = SizeOf(buffer);
  // The tighter side decides: 200 columns by 100 square rows in a picture of 400 by 400 get 2
  // pixels a column, which leaves a margin of 100 above and below.
  return {buffer, picture, reduction * std::min(picture.width / size.x, picture.height / size.y)};
}

FittedView::FittedView(const TgbMPRBuffer& buffer, platform::Size size, double pixels_per_column)
    : picture{1.0 * size.width, 1.0 * size.height},
      pixels_per_mm(pixels_per_column / buffer.geometry().pixel_spacing) {
  const RealPoint room = picture - SizeOf(buffer) * pixels_per_column;
  margin = {std::max(0.0, room.x / 2), std::max(0.0, room.y / 2)};
}

std::array<LineView, 2> ChooseLineViews(const CurrentPlane& current, double thickness) {
  if (const auto turned = current.turned_in()) return ViewsOfTurnedPlane(current, *turned, thickness);
  const auto [second, third] = kCrossingViews[current.base()];
  const PlaneRange range = LessSlab(current.range(), thickness);
  return {{{second, range}, {third, range}}};
}

double ComputeReduction(const CurrentPlane& current, const TgbDrawMPRControlBasis& control,
                        platform::Size picture) {
  const double usual = picture.height / (picture.height + kBorder);
  // Leaves before `turned_in()` is read, which is empty for a plane without a turn.
  if (std::abs(std::sin(current.radians())) < kNoSine) return usual;

  // From here on x runs along the line as it was before the turn.
  const MprView turned = *current.turned_in();
  const FittedView fit = FittedView::Filling(control.GetBuffer(turned), picture, 1);
  const bool upright = !IsLevel(current.base(), turned);
  const RealPoint size = Transposed(fit.picture, upright), margin = Transposed(fit.margin, upright);
  const RealPoint half = size * 0.5 - margin;
  const double shift = std::abs(control.GetSlabInVolume(current.base()).position) * fit.pixels_per_mm;
  const double slope = std::abs(std::tan(current.radians()));
  // In a square of 400 that the image fills, a slope of 0.5 lacks 200 * 0.5 = 100 pixels on each
  // side, which gives 400 / (400 + 200 + 4) = 0.66.
  const auto making_room = [&](double length, double lack) {
    return lack > 0 ? length / (length + 2 * lack + kBorder) : usual;
  };
  return slope <= 1 ? making_room(size.y, half.x * slope - margin.y)
                    : making_room(size.x, (half.y + shift) / slope - margin.x);
}

std::optional<SnapshotLine> PlaneLineIn(const CurrentPlane& current, const LineView& shown,
                                        const FittedView& fit) {
  components::ViewLine line;
  if (!(current.component().*kLineQueries[shown.view])(line)) return std::nullopt;
  const auto in_picture = [&, axes = kViewAxes[shown.view]](double u, double v) {
    // The middle of the views falls on the middle of the picture. Where z is vertical it runs up:
    // at 2 pixels per mm, 10 mm more z is 20 pixels higher.
    const RealPoint from_middle{u - current.middle()[axes.horizontal],
                                (v - current.middle()[axes.vertical]) * DownSign(shown.view)};
    return fit.picture * 0.5 + from_middle * fit.pixels_per_mm;
  };
  const RealPoint a = in_picture(line.u1, line.v1), b = in_picture(line.u2, line.v2);
  // Without a length there is no direction in which to extend the line to the edges.
  if (a == b) return std::nullopt;
  const auto ends = ClipPlaneLine((a + b) * 0.5, (b - a) * (1 / (b - a).Length()), fit);
  if (!ends) return std::nullopt;
  const auto [left, right] = *ends;
  return {{left.x, left.y, right.x, right.y, shown.range.positive * fit.pixels_per_mm,
           shown.range.negative * fit.pixels_per_mm}};
}

}  // namespace NUV_image
