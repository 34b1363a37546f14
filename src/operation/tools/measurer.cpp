/*
 * Carries out one measurement command on the views it was given and tells the host what came of
 * it. RunCommand picks the overload of Run for the command, and only an answer of true leads on to
 * colouring, attaching and painting. The selection is not stored here: ViewOfSelected looks it up
 * in the sets each time, so at most one of them may have an active measurement. What a gesture
 * needs from one command to the next is in gesture_.
 */
#include "operation/tools/measurer.h"

#include <algorithm>
#include <cmath>

namespace NUV_image {

using namespace measuring;
using platform::RealPoint;
using platform::ToReal;

bool Measurer::RunCommand(const MeasurementCommand& command) {
  if (!std::visit([this](const auto& one) { return Run(one); }, command)) return true;
  ColourAll();
  for (const MeasuredCell& view : views_) view.Redraw();
  return PaintWindow();
}

// An open polygon takes the press first, but only one with a type and in its own view. Otherwise a
// press on an existing measurement selects it even when a type is given, so that nothing new is
// made on top of it.
bool Measurer::Run(const Press& press) {
  const RealPoint at = ToReal(press.at);
  if (!ViewAt(press.at)) {
    gesture_.cursor = at;  // so that a drag from there moves nothing
    return false;
  }
  const MeasuredCell& view = *ViewAt(press.at);
  if (IsPolylineOpen() && press.type != MeasurementType::kNone && ViewOfSelected() == &view)
    return AddPolylinePoint(at);

  const bool selects = press.type == MeasurementType::kNone || view.set().IsHit(view.OnDesk(at));
  const bool has_changed = selects ? SelectAt(view, at) : CreateMeasurement(view, press.type, at);
  if (!selects) NotifyCount();
  NotifySelection();
  return has_changed;
}

// The earlier selection is looked up before the set changes. When the hit is in another view, the
// old one must be deactivated here, or two sets would have an active measurement. Losing a
// selection needs painting too, hence true without a hit.
bool Measurer::SelectAt(const MeasuredCell& view, RealPoint at) {
  const MeasuredCell* before = ViewOfSelected();
  Measurement* hit = view.set().SelectAt(view.OnDesk(at));
  if (before && (!hit || before != &view)) before->set().DeactivateActive();
  if (hit) hit->SetAnchor(at);
  // This also sets is_new to null, so that a polygon still open counts as finished.
  gesture_ = {at};
  if (hit || before) NotifyOffers();
  return hit || before;
}

bool Measurer::CreateMeasurement(const MeasuredCell& view, MeasurementType type, RealPoint at) {
  using enum MeasurementType;
  if (const MeasuredCell* before = ViewOfSelected()) before->set().DeactivateActive();
  Measurement* made = view.view.AddMeasurement(view.cell, type, at);
  gesture_ = {at, made};
  // The earlier selection may be gone even though nothing was made, and that has to be painted.
  if (!made) return true;
  if (IsTextSelected()) {
    made->SetText(u"Text");
  } else {
    setting_.Notify(Notice::kOverMeasurement, 0, true);
    NotifyCalibration();
  }

  // The mouse jumps to the handle that the drag will move.
  if (type == kEllipse || type == kRectangle) gesture_.cursor.x += made->GetExtentX() / 2;
  if (type == kCallout) gesture_.cursor = made->GetPoints().back();
  if (gesture_.cursor != at)
    platform::SetCursorPosition(platform::ClientToScreen(setting_.window, gesture_.cursor.Rounded()));
  return true;
}

// Selecting comes first, so one press can both select a finished polygon and give it a corner.
// With no view and no selection both pointers are null and equal, but AddPolylinePoint then finds
// no polygon.
bool Measurer::Run(const ControlPress& press) {
  if (IsPolylineOpen()) return Run(ClosePolygon{press.at});
  const MeasuredCell* view = ViewAt(press.at);
  const bool has_selected = view && !Selected() && SelectAt(*view, ToReal(press.at));
  return (view == ViewOfSelected() && AddPolylinePoint(ToReal(press.at))) || has_selected;
}

bool Measurer::AddPolylinePoint(RealPoint at) {
  gesture_.cursor = at;
  return IsSelected(MeasurementKind::kPolygon) && Selected()->AddPolygonPoint(at);
}

bool Measurer::Run(const ClosePolygon& close) {
  if (!IsPolylineOpen()) return false;
  // A corner in another view would have no meaning in this one.
  gesture_.cursor = ViewAt(close.at) == ViewOfSelected() ? ToReal(close.at) : Selected()->GetPoints().front();
  Selected()->ClosePolygon(gesture_.cursor);
  Finish();
  return true;
}

bool Measurer::Run(const Move& move) {
  if (move.is_drag || IsPolylineOpen())
    return ViewAt(move.to) == ViewOfSelected() && DragSelected(ToReal(move.to));
  if (const MeasuredCell* view = ViewAt(move.to); view && view->set().Desk().HasExtent())
    setting_.Notify(Notice::kOverMeasurement, 0, view->set().IsHit(view->OnDesk(ToReal(move.to))));
  return false;
}

bool Measurer::DragSelected(RealPoint to) {
  const MeasuredCell* view = ViewOfSelected();
  // Over no view and with nothing selected, Run compares two nulls and still comes here.
  if (!view) return false;
  // The image may have been zoomed or panned between two corners.
  if (IsPolylineOpen()) gesture_.cursor = Selected()->GetPoints().back();
  RealPoint step = to - gesture_.cursor;
  // A refused step leaves the cursor where it was: held at x = 10, with a move to 14 refused, the
  // next one to 16 tries a step of 6.
  if (!Selected()->HitTest(gesture_.cursor) || !Selected()->ResizeAt(gesture_.cursor, step)) return false;
  gesture_.cursor = gesture_.cursor + step;
  view->view.UpdatePixelValueMeasurement();
  return true;
}

bool Measurer::Run(Release) {
  // An open polygon outlasts the release, because its corners come from separate presses.
  if (Selected() && !IsPolylineOpen()) Finish();
  return false;
}

// The offers go out before is_new is cleared, since NotifyOffers compares with it: a text just
// made is told with 1, one selected later with 0.
void Measurer::Finish() {
  NotifyOffers();
  gesture_.is_new = nullptr;
}

bool Measurer::Run(Clear) {
  if (Count() == 0) return false;
  for (const MeasuredCell& view : views_) view.set().Clear();
  return AfterRemoval();
}

bool Measurer::Run(Delete) {
  const MeasuredCell* view = ViewOfSelected();
  if (!view) return false;
  view->set().Erase(view->set().GetActiveIndex());
  return AfterRemoval();
}

bool Measurer::AfterRemoval() {
  Run(Report{});
  Finish();
  return true;
}

bool Measurer::Run(Deselect) {
  if (Count() == 0) return false;
  // All sets are asked, because ViewOfSelected passes over a hidden one and would miss its active
  // measurement.
  for (const MeasuredCell& view : views_) view.set().DeactivateActive();
  NotifySelection();
  Finish();
  return true;
}

bool Measurer::Run(Show show) {
  setting_.matrix().ShowMeasurements(show.on);
  Run(Report{});
  if (Count() > 0) NotifyOffers();
  return Count() > 0;
}

bool Measurer::Run(Report) {
  NotifySelection();
  NotifyCount();
  return false;
}

bool Measurer::Run(SendText send) {
  if (!IsTextSelected()) return false;
  platform::SendCopyData(send.target, Record::kMeasurementText, platform::BytesOfAll(Selected()->GetText()),
                         ViewOfSelected()->set().GetActiveIndex());
  return false;
}

bool Measurer::Run(const SetText& change) {
  if (IsTextSelected()) Selected()->SetText(change.text);
  return IsTextSelected();
}

// A calibration holds for all frames of a file, and so none may keep a number from the one before.
bool Measurer::Run(const Calibrate& reference) {
  // The MPR views come without an image, and so they can't be calibrated.
  if (!IsSelected(MeasurementKind::kLine) || !ViewOfSelected()->image) return false;
  ViewOfSelected()->image->CalibrateFrom(*Selected(), std::isfinite(reference.length) ? reference.length : 0,
                                         reference.unit);
  for (TgbImageInstance* image : setting_.AllImages()) {
    image->UpdateLengthMeasurementTexts();
    image->UpdateAreaMeasurementTexts();
  }
  return true;
}

void Measurer::ColourAll() const {
  const TgbImageInstanceModule& module = setting_.module();
  for (const MeasuredCell& view : views_) {
    for (const auto& one : view.set()) {
      const platform::Color color =
          one->IsActive() ? module.GetActiveMeasurementColor() : module.GetMeasurementColor();
      if (one->GetColor() != color) one->SetColor(color);
    }
  }
}

// The pointers go into views_, which is const, so they stay valid and comparing them tells whether
// two are the same view.
const MeasuredCell* Measurer::ViewAt(platform::Point point) const {
  const auto found = std::ranges::find_if(views_, [&](const MeasuredCell& view) {
    return (views_.size() == 1 || view.cell.GetRect().Contains(point)) && !view.cell.HidesMeasurements();
  });
  return found != views_.end() ? &*found : nullptr;
}

const MeasuredCell* Measurer::ViewOfSelected() const {
  const auto found = std::ranges::find_if(
      views_, [](const MeasuredCell& view) { return view.set().Active() && !view.cell.HidesMeasurements(); });
  return found != views_.end() ? &*found : nullptr;
}

std::int32_t Measurer::Count() const {
  std::int32_t count = 0;
  for (const MeasuredCell& view : views_) count += view.set().Count();
  return count;
}

void Measurer::NotifyCalibration() const {
  const TgbImageInstance* image = views_.empty() ? nullptr : views_.front().image;
  if (!image || image->HasSpacing()) return;
  const bool can = Selected() && image->NeedsCalibration(*Selected());
  // The host gets twice the whole part: a value of 12.7 becomes 12 and is sent as 24.
  const std::uint32_t length = can ? platform::Truncate(Selected()->GetValue()) : 0;
  setting_.Notify(Notice::kCanCalibrate, platform::PackWords(0, 2 * length), can);
}

void Measurer::NotifyOffers() const {
  NotifyCalibration();
  const bool has_text = IsTextSelected();
  setting_.Notify(Notice::kTextSelected, has_text && Selected() == gesture_.is_new, has_text);
}

}  // namespace NUV_image
