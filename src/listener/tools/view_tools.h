#pragma once

#include "engine/engine.h"
#include "listener/tools/magnifier_listener.h"
#include "listener/tools/measurement_listener.h"

namespace NUV_image {

// The lens and the measuring, which work over either view. While one of them is on it has the mouse, but for
// the wheel and for a drag that begins with the middle button. For the listener thread.
class ViewTools {
 public:
  // Borrows the engine.
  explicit ViewTools(TgbImageEngine& engine)
      : engine_(engine), magnifier_(engine), measurement_(engine.measurement()) {}

  // False leaves the input to the view, after which `AfterView` puts the lens over it again.
  bool Handle(const Input& input);
  void AfterView(const Input& input);

 private:
  bool HasLens() const { return engine_.magnifier().IsEnabled(); }
  bool HandleMouse(const Input& input);
  void SwitchLens(bool on);
  void SwitchMeasuring(bool on, bool keep_type);

  TgbImageEngine& engine_;
  TgbMagnifierOperationListener magnifier_;
  TgbMeasurementOperationListener measurement_;
  bool is_measuring_ = false;
  bool view_drags_ = false;
};

}  // namespace NUV_image
