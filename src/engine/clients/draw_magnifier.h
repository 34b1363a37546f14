#pragma once

#include "engine/clients/client.h"
#include "include/engine/records.h"
#include "operation/layout.h"
#include "operation/tools/magnifying.h"

namespace NUV_image {

// Requests for the lens, which it owns. Each shows it; none is posted while it is switched off. For the
// listener thread.
class TgbEngineDrawMagnifierObject : public TgbEngineObjectBasis {
 public:
  using TgbEngineObjectBasis::TgbEngineObjectBasis;

  bool IsEnabled() const { return enabled_; }
  // Switching it off paints the window without it.
  void SetEnabled(bool on) {
    enabled_ = on;
    on ? Change(lens_change::Appear{}) : Post<EngineMessage::kRepaint>();
  }
  // Borrows them while the viewer is in MPR mode; otherwise null.
  void SetSource(TgbDrawMPRControl* views) { views_ = views; }

  bool Refresh() { return Change(lens_change::Refresh{}); }
  bool PlaceAt(platform::Point point) { return Change(lens_change::Place{point}); }
  bool MoveBy(platform::Point step) { return Change(lens_change::Move{step}); }
  bool SetWindow(GreyWindow window) { return Change(lens_change::Window{window}); }
  bool ShiftWindow(platform::Point step) { return Change(lens_change::WindowStep{step}); }

  bool SetZoom(double zoom) { return Change(lens_change::Zoom{asked_.zoom = zoom}); }
  bool SetSize(std::int32_t size) { return Change(lens_change::Size{asked_.size = size}); }
  // 1 is an ellipse.
  bool SetShape(std::int8_t shape) { return Change(lens_change::Shape{(asked_.shape = shape) == 1}); }
  // Whether it has the picture's window.
  bool SetFollowsImage(bool follows) {
    asked_.follows_image = follows;
    return Change(lens_change::Follow{follows});
  }
  // Other names of these two.
  bool SetOption64(std::int8_t shape) { return SetShape(shape); }
  bool SetOption65(bool follows) { return SetFollowsImage(follows); }
  // What size, zoom, shape and following were last given.
  const LensRecord& asked() const { return asked_; }

 private:
  bool Change(const LensChange& change) {
    return enabled_ && Post<EngineMessage::kMagnifier>({lens_, change, views_});
  }

  TgbImageMagnifier lens_;
  TgbDrawMPRControl* views_ = nullptr;
  bool enabled_ = false;
  LensRecord asked_{.size = lens_.settings.size, .shape = 0, .zoom = 1, .follows_image = true, .padding = {}};
};

}  // namespace NUV_image
