#pragma once

#include "engine/clients/client.h"
#include "include/engine/records.h"
#include "render/view_change.h"

namespace NUV_image {

// Requests that change how the images look, and questions about that.
class TgbEngineDrawImageObject : public TgbEngineObjectBasis {
 public:
  using TgbEngineObjectBasis::TgbEngineObjectBasis;

  bool Redraw(bool draw) { return Draw(view_change::Redraw{}, draw); }
  bool SetWindow(GreyWindow window, bool draw) { return Draw(view_change::Window{window}, draw); }
  bool SetInverted(bool on, bool draw) { return Draw(view_change::Inversion{on}, draw); }
  // The blend between a subtracted image and its frame.
  bool ShiftViewFraction(double step, bool draw) { return Draw(view_change::SubtractionBlend{step}, draw); }

  // These end the mode in which images are fitted to their cells. Turns and flips wait for the engine.
  bool SetZoom(double zoom, bool draw) { return Draw(view_change::Zoom{zoom}, draw); }
  bool PanBy(platform::Point step, bool draw) { return Draw(view_change::Pan{step}, draw); }
  bool RotateBy(double degrees, bool draw);
  bool ToggleFlip(bool draw);
  bool FlipVertical();
  // Clockwise and back, as seen on the screen.
  bool RotatePlusQuarter(bool draw);
  bool RotateMinusQuarter(bool draw);

  bool PostViewReset();
  bool PostViewStateReport();
  bool PostImageRecord(const ViewStateRecord& view);
  bool PostLutViewsOff(bool for_good);
  bool PostLutViewsBack();

  // Window, zoom, pan, turn, flips, inversion and fit, all in one. Nothing when no cell shows an image.
  std::optional<ViewSettings> QueryView() const;
  // The current angle and `degrees` together, in whole degrees from 0 to 359.
  double NormalizeAngle(double degrees) const;

 private:
  bool Draw(const ViewChange& change, bool draw);
  ViewOrientation QueryOrientation() const { return QueryView().value_or(ViewSettings{}).orientation; }
};

}  // namespace NUV_image
