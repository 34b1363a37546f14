#pragma once

#include <atomic>

#include "listener/image/image_listener.h"
#include "listener/mpr/mpr_listener.h"

namespace NUV_image {

// Whether the cells show the images or the MPR views, and the way from the one to the other. For the listener
// thread, but for `IsMPRMode`.
class ViewModes {
 public:
  // Borrows both, and begins in image mode.
  ViewModes(TgbImageEngine& engine, TgbImageOperationListener& image_view)
      : engine_(engine), module_(engine.images().GetModule()), image_view_(image_view), mpr_view_(engine) {}

  bool IsMPRMode() const { return is_mpr_; }

  // Changes to the mode that the command belongs to, if it belongs to one. Entering MPR mode waits until all
  // images are loaded.
  void Select(const Input& input);
  // Hands it to the listener of the mode.
  void Dispatch(const Input& input);
  // The planes are then as they would be without one.
  void ForgetPartner();
  // Image mode with one cell, for a view that begins anew: nothing is drawn, and nothing carried over.
  void AbandonMpr();

 private:
  void KeepLines(const Input& input);
  void EnterMpr();
  void LeaveMpr();
  // Lens and measurements; null for the images.
  void PointToolsAt(TgbDrawMPRControl* views);

  TgbImageEngine& engine_;
  TgbImageInstanceModule& module_;
  TgbImageOperationListener& image_view_;
  TgbMPROperationListener mpr_view_;
  std::atomic<bool> is_mpr_ = false;
  bool was_mpr_before_ = false;
  // The last command in MPR mode that changes the lines of the images, until those come back.
  std::optional<Input> missed_lines_;
  // The images have other values than the planes, and so a window of the one doesn't suit the other.
  bool values_differ_ = false;
  // Those of the planes, until the user chooses others.
  GreyWindow first_window_;
  double first_zoom_ = 1;
};

}  // namespace NUV_image
