/*
 * Turns presses and drags over the MPR views into requests to the engine's MPR object. `Press`
 * picks the view or grips a line, and `Move` works on what it has left, so the tool has to be set
 * before the press. Zoom, window and slabs are first changed and limited in the handler's own
 * copies, and what comes out goes to the engine. A fitting zoom arrives later: until then the
 * handler works with the zoom it has, and `TakeFittingZoom` corrects it.
 */
#include "listener/mpr/mouse_handler.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace NUV_image {
namespace {

using platform::Point;
using platform::RealPoint;
using platform::ToReal;

constexpr double kDegreesPerRadian = 180 / std::numbers::pi;
constexpr double kSameScale = 0.00001;

}  // namespace

TgbMPRMouseHandler::TgbMPRMouseHandler(TgbImageEngine& engine)
    : engine_(engine), views_(engine.mpr()), tracks_(engine.images()) {}

void TgbMPRMouseHandler::Press(Point point) {
  using enum MouseTool;
  last_ = point;
  if (tool_ != kMprThickness && tool_ != kMprPosition && tool_ != kMprTurnLine && tool_ != kMprPoint) return;
  const MprSight::View under = views_.sight().At(point);
  // Also when there is no line under the mouse, since this drops the grip of the press before.
  if (tool_ == kMprTurnLine) GripLine(under, point.MovedBy(press_offset_));
  // Turning a line acts on the slab of the view selected before, not on the view where the line is
  // seen. The oblique view is never selected here.
  SelectView(tool_ == kMprTurnLine || under.view == kObliqueView ? selected_ : under.view);
  if (tool_ == kMprPoint) views_.Pick(point);
}

void TgbMPRMouseHandler::Move(Point point) {
  const auto [step, right, down] = MouseStep(last_, point, engine_.GetRect());
  last_ = point;
  switch (tool_) {
    case MouseTool::kMprZoom:
      // A whole view changes the zoom times the partner's scale by 1. At scale 2, half a view
      // upwards adds 0.25 to the zoom.
      if (step.y != 0) SetZoom(GetZoom() - down * zoom_.DragPace(GetPartnerScale()) / GetPartnerScale());
      break;
    case MouseTool::kMprWindow:
      SetWindow({window_.width + right * limits_.width, window_.centre + down * limits_.width});
      break;
    case MouseTool::kMprPan:
      views_.PanBy(step);
      break;
    case MouseTool::kMprThickness:
      tracks_[selected_].Thicken(-step.y);
      // Sends the thickness that the track now holds, which need not have changed by the whole
      // step.
      views_.SetThickness(selected_, tracks_[selected_].slab().thickness);
      break;
    case MouseTool::kMprPosition:
      // A drag goes as far as there is room, one step of the track for each pixel; `MoveSlab` goes
      // the whole way or not at all.
      MoveSlabBy(tracks_[selected_].Room(-step.y * tracks_[selected_].step()));
      break;
    case MouseTool::kMprTurnLine:
      TurnLineTo(point.MovedBy(press_offset_));
      break;
    case MouseTool::kMprFusion:
      engine_.fusion().SetFusionValue(-down * kWeightPerView);
      break;
    case MouseTool::kMprPoint:
      views_.Pick(point);
      break;
    default:
      break;
  }
}

void TgbMPRMouseHandler::SelectView(MprView view) {
  selected_ = view;
  views_.SelectView(view, /*draw=*/tool_ != MouseTool::kMprPoint);
}

bool TgbMPRMouseHandler::MoveSlab(std::int32_t steps) {
  const double way = steps * tracks_[selected_].step();
  // An exact comparison: it relies on `Room` handing back the same number when the way fits.
  const bool has_room = tracks_[selected_].Room(way) == way;
  if (has_room) MoveSlabBy(way);
  return has_room;
}

void TgbMPRMouseHandler::MoveSlabBy(double way) {
  // Track and engine both move by a difference, so they must get the same one or they drift apart.
  tracks_[selected_].Move(way);
  views_.MoveSlab(selected_, way);
}

void TgbMPRMouseHandler::ApplyTriangulation(const TgbTriangulationPoint& point) {
  tracks_.MoveTo(point);
  PlaceSlabs(/*with_targets=*/true);
}

void TgbMPRMouseHandler::FollowPoint(const TgbTriangulationPoint& point) {
  // A copy, to compare with after the move. When no slab has changed its position, the engine is
  // asked for nothing.
  const auto before = tracks_.slabs();
  tracks_.MoveToward(point);
  if (!std::ranges::equal(tracks_.slabs(), before, {}, &components::Slab::position,
                          &components::Slab::position))
    PlaceSlabs();
}

void TgbMPRMouseHandler::PlaceSlabs(bool with_targets) {
  views_.PlaceSlabs(tracks_.slices(), tracks_.slabs(), with_targets);
}

void TgbMPRMouseHandler::GripLine(const MprSight::View& under, Point point) {
  grip_.reset();
  if (!under.line) return;
  const auto distance = [&](Point end) { return std::trunc((ToReal(end) - ToReal(point)).Length()); };
  // Compared in whole pixels, and a tie goes to end B: 40.2 from A and 40.9 from B count as equal.
  grip_ = {under.view, distance(under.line->GetEndA()) >= distance(under.line->GetEndB()),
           under.line->GetCenter()};
}

// End B of a line that isn't turned lies to the right of the pivot, or below it.
void TgbMPRMouseHandler::TurnLineTo(Point point) {
  // At the pivot there is no direction, and `atan2(0, 0)` would set the line back to 0 degrees.
  if (!grip_ || point == grip_->pivot) return;
  const RealPoint to_b = (ToReal(point) - ToReal(grip_->pivot)) * (grip_->at_end_b ? 1 : -1);
  const bool is_level = kViewAxes[selected_].normal == kViewAxes[grip_->view].vertical;
  // The angle is absolute, so steps don't add up errors. With y pointing down, (10, 10) gives 45
  // degrees for a level line, and (-10, 10) gives 45 for an upright one.
  const double radians = is_level ? std::atan2(to_b.y, to_b.x) : std::atan2(-to_b.x, to_b.y);
  views_.TurnLine(grip_->view, radians * kDegreesPerRadian);
}

void TgbMPRMouseHandler::SetZoom(double zoom, bool draw) {
  zoom_.Choose(zoom, GetPartnerScale());
  // Any zoom set this way counts as chosen, so whoever awaits a fitting one has to set `fits_`
  // again afterwards.
  fits_ = false;
  views_.SetZoom(GetZoom(), draw);
}

void TgbMPRMouseHandler::ZoomBy(double factor) {
  // Tried on a copy, so that a turn of the wheel at the limit, say 10 * 1.15 held at 10, doesn't
  // end a fitting zoom.
  UserZoom zoom = zoom_;
  zoom.Choose(GetZoom() * factor, GetPartnerScale());
  if (zoom.value() != GetZoom()) SetZoom(zoom.value());
}

void TgbMPRMouseHandler::TakeOver(const UserZoom& zoom) {
  zoom_ = zoom;
  // `Choose` alone would let the copied value stand. With value 10, taken 1 and scale 2 the limit
  // is 5, and only the `min` brings it down to that.
  SetZoom(std::min(zoom.value(), zoom.Greatest(GetPartnerScale())), /*draw=*/false);
}

void TgbMPRMouseHandler::AwaitPartnerZoom() {
  // Has to come before `AwaitZoom`, as it clears `fits_`.
  SetZoom(1 / GetPartnerScale());
  AwaitZoom();
}

void TgbMPRMouseHandler::AwaitZoom() {
  // Makes the present zoom the base from which later changes by the user are measured when the
  // answer comes.
  zoom_.Take(GetZoom());
  fits_ = true;
}

void TgbMPRMouseHandler::Fit() {
  AwaitZoom();
  if (std::abs(GetPartnerScale() - 1) < kSameScale) views_.Fit();
}

void TgbMPRMouseHandler::TakeFittingZoom(double zoom) {
  // At scale 2 a zoom of 3 becomes 1.5. If the base was 1 and the user has since gone to 2, the
  // result is 2 * 1.5 = 3.
  zoom_.TakeLate(zoom / GetPartnerScale());
  // A saved view that was fitting gets the new fit too, without the user's changes; otherwise
  // `RestoreState` would bring back the outdated one.
  if (saved_.fits) saved_.zoom.Take(zoom_.taken());
  fits_ ? views_.SetFittingZoom(GetZoom()) : views_.SetZoom(GetZoom(), /*draw=*/true);
}

GreyWindow TgbMPRMouseHandler::Normalised(GreyWindow window) const {
  window.width = std::max(window.width, GreyWindow::kNarrowest);
  if (!engine_.images().GetModule().GetUseWindowLevelMinMax()) return window;
  const double low = std::max(window.low(), limits_.low());
  const double high = std::min(std::max(window.high(), low + GreyWindow::kNarrowest), limits_.high());
  // Where the upper limit has cut `high`, `low` gives way to keep the least width. With limits 0
  // to 1000, a window from 1200 to 1500 ends at 1000 and starts `kNarrowest` below it.
  return GreyWindow::Between(std::min(low, high - GreyWindow::kNarrowest), high);
}

void TgbMPRMouseHandler::SetWindow(GreyWindow window, bool announce, bool draw) {
  // Kept as normalised, so the next step of a drag starts from the limit and not from beyond it.
  window_ = Normalised(window);
  views_.SetWindow(window_, announce, draw);
}

void TgbMPRMouseHandler::SaveState() {
  // There is one place for this: a second save replaces the first. The selected view isn't part of
  // it.
  saved_ = {zoom_, fits_, window_, tracks_.slabs()};
  views_.StoreView();
}

void TgbMPRMouseHandler::RestoreState() {
  zoom_ = saved_.zoom;
  fits_ = saved_.fits;
  window_ = saved_.window;
  for (const MprView view : kOrthogonalViews) tracks_[view].SetSlab(saved_.slabs[view]);
  // The engine goes back to its own stored view, so the values restored above aren't sent again.
  views_.RestoreView();
}

void TgbMPRMouseHandler::StartOver() {
  selected_ = kAxialView;
  AwaitZoom();
  // Before the request, which hands the engine the slabs that result from it.
  tracks_.StartOver();
  views_.StartOver(tracks_.slabs());
}

}  // namespace NUV_image
