#pragma once

#include <vector>

#include "operation/basis.h"
#include "operation/tools/measuring.h"

namespace NUV_image {

struct MeasuredCell {
  MeasurementSet& set() const { return view.GetMeasurementObjects(); }
  // As the set counts it.
  platform::RealPoint OnDesk(platform::RealPoint at) const { return at - set().Desk().corner(); }

  // As the next picture will show them. Each change has placed only the text of its own measurement.
  void Redraw() const {
    TgbImageLayer& layer = cell.EnsureLayer(kMeasurementLayer);
    set().Attach(&layer.Notes(), &layer.Shapes());
  }

  TgbImageMatrixCell& cell;
  MeasuredView& view;
  TgbImageInstance* image = nullptr;  // the view, when it can be calibrated
};

// Carries out a `MeasurementCommand` in some views, of whose measurements at most one is selected, and tells
// the host. It lives within one `Execute`.
class Measurer : public TgbImageEngineOperarionBasis {
 public:
  Measurer(const OperationSetting& setting, MeasurementGesture& gesture, std::vector<MeasuredCell> views)
      : TgbImageEngineOperarionBasis(setting), gesture_(gesture), views_(std::move(views)) {}

  bool RunCommand(const MeasurementCommand& command);

 private:
  // Each answers whether there is something new to paint.
  bool Run(const measuring::Press& press);
  bool Run(const measuring::ControlPress& press);
  bool Run(const measuring::Move& move);
  bool Run(measuring::Release);
  bool Run(const measuring::ClosePolygon& close);
  bool Run(measuring::Clear);
  bool Run(measuring::Delete);
  bool Run(measuring::Deselect);
  bool Run(measuring::Show show);
  bool Run(measuring::Report);
  bool Run(measuring::SendText send);
  bool Run(const measuring::SetText& change);
  bool Run(const measuring::Calibrate& reference);

  bool SelectAt(const MeasuredCell& view, platform::RealPoint at);
  bool CreateMeasurement(const MeasuredCell& view, MeasurementType type, platform::RealPoint at);
  bool AddPolylinePoint(platform::RealPoint at);
  bool DragSelected(platform::RealPoint to);
  void Finish();
  bool AfterRemoval();
  void ColourAll() const;

  // What is hidden is neither hit nor selected, and nothing is added to it.

  // Null over a cell that isn't measured in; the only view also has what lies beside it.
  const MeasuredCell* ViewAt(platform::Point point) const;
  // Null when nothing is selected.
  const MeasuredCell* ViewOfSelected() const;
  Measurement* Selected() const { return ViewOfSelected() ? ViewOfSelected()->set().Active() : nullptr; }
  bool IsSelected(MeasurementKind kind) const { return Selected() && Selected()->GetKind() == kind; }
  bool IsTextSelected() const {
    return IsSelected(MeasurementKind::kText) || IsSelected(MeasurementKind::kCallout);
  }
  bool IsPolylineOpen() const {
    return IsSelected(MeasurementKind::kPolygon) && Selected() == gesture_.is_new;
  }
  std::int32_t Count() const;

  void NotifySelection() const { setting_.Notify(Notice::kMeasurementSelected, 0, Selected() != nullptr); }
  void NotifyCount() const { setting_.Notify(Notice::kMeasurementCount, 0, Count()); }
  // What the host may offer the user for the selected measurement.
  void NotifyCalibration() const;
  void NotifyOffers() const;

  MeasurementGesture& gesture_;
  const std::vector<MeasuredCell> views_;
};

}  // namespace NUV_image
