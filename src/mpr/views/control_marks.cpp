// The control's lines and targets.
#include <cmath>
#include <numbers>
#include <utility>

#include "include/engine/commands.h"
#include "mpr/views/control.h"
#include "platform/windows/messages.h"

namespace NUV_image {
namespace {

using platform::Point;
using platform::RealPoint;
using platform::Rect;
using platform::Truncate;

constexpr double kHalfTurn = 180;

// Where the slabs of the other planes lie in a cell that shows one view, in pixels.
class ViewFrame {
 public:
  // Uses the placement of the picture itself, so lines and planes agree at any zoom. A column of
  // 0.5 mm drawn 2 pixels wide gives 4 pixels per mm.
  ViewFrame(const TgbDrawMPRControlBasis& control, MprView view, const TgbImageMatrixCell& cell)
      : control_(control), view_(view) {
    const TgbMPRBuffer& buffer = control.GetBuffer(view);
    centre_ = platform::ToReal(cell.GetRect().centre()) + control.view().pan * buffer.GetDisplayScale();
    pixels_per_mm_ = buffer.PlacementIn(cell, control.view()).factors().x / buffer.geometry().pixel_spacing;
  }

  // Of the volume.
  RealPoint centre() const { return centre_; }
  // A slab appears as a level band when its normal is the vertical axis of the view, else as an
  // upright one.
  bool IsLevel(MprView plane) const { return kViewAxes[plane].normal == kViewAxes[view_].vertical; }
  double ThicknessOf(MprView plane) const { return Pixels(control_.planes().slabs[plane].thickness); }
  // The point of the plane's middle that is nearest to the centre.
  RealPoint MiddleOf(MprView plane) const { return centre_ + OffsetOf(plane); }
  RealPoint OffsetOf(MprView plane) const {
    // Counted from the middle of the volume, like `centre_`. At 4 pixels per mm, a level slab at 6
    // mm along z lies 24 pixels above the centre, as the window's y grows downwards.
    const double way = Pixels(control_.GetSlabInVolume(plane).position);
    if (!IsLevel(plane)) return {way, 0};
    return {0, kViewAxes[plane].normal == kAxisZ ? -way : way};
  }

 private:
  double Pixels(double millimetres) const { return millimetres * pixels_per_mm_; }

  const TgbDrawMPRControlBasis& control_;
  const MprView view_;
  RealPoint centre_;
  double pixels_per_mm_;
};

Point Truncated(RealPoint point) { return {Truncate(point.x), Truncate(point.y)}; }

// From side to side of the cell, through `point`.
figure::Line Across(const Rect& cell, Point point, bool level) {
  return level ? figure::Line{{cell.left, point.y}, {cell.right, point.y}}
               : figure::Line{{point.x, cell.top}, {point.x, cell.bottom}};
}

// Long enough to cross the cell, wherever the pivot lies.
figure::Line Turned(const Rect& cell, Point pivot, bool level, double degrees) {
  // No point of the cell is farther from the pivot than half the diagonal and the pivot's distance
  // from the centre, so this reach passes the edges both ways. A cell of 300 by 400 with the pivot
  // 100 off centre gets 500 + 100 = 600.
  const RealPoint off_centre = platform::ToReal(pivot) - platform::ToReal(cell.centre());
  const double reach = std::hypot(cell.width(), cell.height()) + off_centre.Length();
  const double radians = degrees * std::numbers::pi / kHalfTurn;
  const RealPoint run{reach * std::cos(radians), reach * std::sin(radians)};
  // An upright line is the level one turned on by a quarter, so the same angle turns both the same
  // way on the screen.
  const Point step = Truncated(level ? run : RealPoint{-run.y, run.x});
  return {pivot.MovedBy({-step.x, -step.y}), pivot.MovedBy(step)};
}

TgbShapes& ShapesOf(TgbImageMatrixCell& cell) { return cell.EnsureLayer(kImageLayer).Shapes(); }

}  // namespace

void TgbDrawMPRControl::DrawMarks() {
  RefreshViewCells();
  for (const MprView view : kOrthogonalViews) {
    TgbImageMatrixCell* cell = GetViewCell(view);
    if (!cell) continue;
    const bool has_line = last_plane_ && view != last_plane_ && !IsBusy();
    // Views without a line get an empty one, so that `GetLine` doesn't answer with a line that was
    // cleared. `DrawTarget` does nothing unless busy, so a cell shows lines or a target, not both.
    lines_[view] = has_line ? DrawPlaneLine(*last_plane_, view, *cell) : TgbLineControl();
    DrawTarget(view, *cell);
  }
}

void TgbDrawMPRControl::DrawReferenceLine(MprView plane, MprView view, TgbImageMatrixCell& cell) const {
  // Drawn but not kept: `GetLine` still answers for the view's own cell.
  if (!IsBusy() && plane != view) DrawPlaneLine(plane, view, cell);
}

// The solid borders show the slab of the orthogonal view; the dashed lines turn with the oblique one.
TgbLineControl TgbDrawMPRControl::DrawPlaneLine(MprView plane, MprView view, TgbImageMatrixCell& cell) const {
  const Rect& rect = cell.GetRect();
  const ViewFrame frame(*this, view, cell);
  const bool level = frame.IsLevel(plane);
  const RealPoint thickness = (level ? RealPoint{0, 1} : RealPoint{1, 0}) * frame.ThicknessOf(plane);
  const Point first = Truncated(frame.MiddleOf(plane) - thickness * 0.5);
  // Starts from the truncated first border, so that the fraction of the position doesn't change
  // the width. A middle of 100.7 and a thickness of 5.5 give 97 and 102; truncating both ends by
  // themselves would give 97 and 103.
  const Point second = Truncated(platform::ToReal(first) + thickness);
  const Rect between{first.x, first.y, second.x, second.y};

  // The turn belongs to the view in which the line is seen turning, not to the plane that the line
  // stands for.
  const double degrees = planes().turns[view];
  const Point pivot = between.centre();
  const auto [a, b] = degrees == 0 ? Across(rect, pivot, level) : Turned(rect, pivot, level, degrees);
  const TgbLineControl line(a, b, pivot);

  TgbShapes& shapes = ShapesOf(cell);
  line.Draw(shapes, plane_pen_);
  // At 0 and 180 degrees the slab's dashed edges would fall on the solid borders.
  if (degrees != 0 && degrees != kHalfTurn) {
    line.DrawSlab(shapes, plane_pen_, (level ? between.height() : between.width()) / 2);
  }
  for (const Point border : {first, second}) shapes.AddShape(border_pen_, Across(rect, border, level));
  return line;
}

void TgbDrawMPRControl::DrawTarget(MprView view, TgbImageMatrixCell& cell) const {
  if (!IsBusy()) return;
  const ViewFrame frame(*this, view, cell);
  RealPoint crossing = frame.centre();
  for (const MprView plane : kOrthogonalViews) {
    // One of the other planes moves the point sideways and the other up or down, which together
    // give the place where all three meet. The view's own slab would be taken for an upright one
    // and push the target aside.
    if (plane != view) crossing = crossing + frame.OffsetOf(plane);
  }
  TgbTargetControl{Truncated(crossing)}.Draw(ShapesOf(cell), target_pen_);
}

// Clears the shapes only; the thickness texts are notes of the same layer and stay.
void TgbDrawMPRControl::RefreshViewCells() {
  // The oblique view may have got the cell of one that had them.
  for (const MprView view : kAllViews) {
    if (TgbImageMatrixCell* cell = GetViewCell(view)) ShapesOf(*cell).Clear();
  }
}

void TgbDrawMPRControl::SetBusy(bool shows_targets) {
  // Posts only when targets were showing and now end; a repeated false stays silent. The new state
  // is stored before the message goes out.
  if (std::exchange(shows_targets_, shows_targets) && !shows_targets) {
    platform::PostToThread(notify_thread_, Command::kNavigationTarget);
  }
}

}  // namespace NUV_image
