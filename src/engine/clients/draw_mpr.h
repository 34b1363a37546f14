#pragma once

#include <memory>

#include "engine/clients/client.h"
#include "operation/mpr/views.h"

namespace NUV_image {

// The listener's requests for the views of MPR mode. The first one after `Release` has the views take over
// the cells. Points are the window's, lengths are in mm, and a view is one of the orthogonal ones.
class TgbEngineDrawMPRObject : public TgbEngineObjectBasis {
 public:
  using TgbEngineObjectBasis::TgbEngineObjectBasis;

  // Only to be handed to an operation. Null before the first request; then it stays.
  TgbDrawMPRControl* control() const { return control_.get(); }
  const MprSight& sight() const { return sight_; }
  // The cells go back to the images. The views keep their settings.
  void Release() { prepared_ = announced_ = false; }

  bool Redraw() { return Request(mpr_change::Refresh{}); }
  bool SetZoom(double zoom, bool draw) { return Request(mpr_change::Zoom{zoom}, draw); }
  bool PanBy(platform::Point step) { return Request(mpr_change::Pan{step}); }
  bool SetInverted(bool on) { return Request(mpr_change::Inversion{on}); }
  // With `announce`, the window of `SetSlabMode` hears of it too.
  bool SetWindow(GreyWindow window, bool announce, bool draw) {
    return Request(mpr_step::Window{window, announce}, draw);
  }
  // The listener is told the zoom as `Command::kFittingZoom`, now and after each change of the cells.
  bool Fit() { return Request<EngineMessage::kMprScale>(mpr_step::Fit{}); }
  bool SetFittingZoom(double zoom) { return Request<EngineMessage::kMprScale>(mpr_step::FittingZoom{zoom}); }
  bool StoreView() { return Request<EngineMessage::kMprStoredView>(mpr_step::Store{}); }
  bool RestoreView() { return Request<EngineMessage::kMprStoredView>(mpr_step::Restore{}); }

  bool StartOver(const ByOrthogonalView<components::Slab>& slabs) {
    return Request(mpr_step::StartOver{slabs});
  }

  bool Resize(const platform::Rect& rect) { return Request(mpr_step::Resize{rect}) && Redraw(); }
  // The oblique view stands for the grid.
  bool SetLayout(MprView large) { return Request(mpr_step::Layout{large}); }
  bool ToggleLargeView(platform::Point point) { return Request(mpr_step::ToggleLarge{point}); }

  // The first `notify_window` since the views took over is told the range of values.
  bool SetSlabMode(components::SlabMode mode, platform::WindowHandle notify_window);
  // After these three the oblique view is behind, until `RefreshOblique`.
  bool SetThickness(MprView view, double thickness) {
    return Request(mpr_change::Thickness{view, thickness});
  }
  bool MoveSlab(MprView view, double step) { return Request(mpr_change::Move{view, step}); }
  bool PlaceSlabs(SliceRange slices, const ByOrthogonalView<components::Slab>& slabs, bool with_targets) {
    return Request<EngineMessage::kMprOblique>(mpr_step::PlaceSlabs{slices, slabs, with_targets});
  }
  bool RefreshOblique() { return Request<EngineMessage::kMprOblique>(mpr_change::RefreshOblique{}); }
  // The listener is told as `Command::kTriangulationPoint`.
  bool Pick(platform::Point point) { return Request(mpr_step::Pick{point}); }
  // The listener gets it back in the same way.
  bool FollowPicks(const PointExchange& exchange) {
    return Request<EngineMessage::kMprStoredView>(mpr_step::FollowPicks{exchange});
  }

  // Shows the lines of that view's plane in the other two; turning one makes the oblique view.
  bool SelectView(MprView view, bool draw) { return Request(mpr_change::ObliqueBase{view}, draw); }
  bool TurnLine(MprView in_view, double degrees) {
    return Request<EngineMessage::kMprOblique>(mpr_change::Turn{in_view, degrees});
  }
  bool HideLines() { return Request(mpr_step::HideLines{}); }

 private:
  template <EngineMessage kMessage = EngineMessage::kMprView>
  bool Request(const MprStep& step, bool draw = true) {
    return EnsureControl() && Post<kMessage>({{*control_, sight_, step}}, draw, SubKindOf(step));
  }
  bool EnsureControl();

  std::unique_ptr<TgbDrawMPRControl> control_;
  MprSight sight_;
  bool prepared_ = false;
  bool announced_ = false;
};

}  // namespace NUV_image
