#pragma once

#include <optional>

#include "engine/engine.h"
#include "listener/mouse.h"

namespace NUV_image {

// Turns the left button, and the commands for the lens, into requests. For the listener thread.
class TgbMagnifierOperationListener {
 public:
  // Borrows the engine.
  explicit TgbMagnifierOperationListener(TgbImageEngine& engine)
      : engine_(engine), lens_(engine.magnifier()) {}

  void HandleMouse(const Input& input);
  // Whether the command is one of its own.
  bool HandleCommand(const Input& input);
  void EndDrag() { last_.reset(); }

 private:
  void Move(platform::Point point);
  void SetZoom(double zoom);

  const TgbImageEngine& engine_;
  TgbEngineDrawMagnifierObject& lens_;
  MouseTool tool_ = MouseTool::kLensMove;
  std::optional<platform::Point> last_;  // while the button is down
  MovePace pace_;
};

}  // namespace NUV_image
