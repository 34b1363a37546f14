#pragma once

#include <chrono>
#include <optional>

#include "engine/clients/draw_magnifier.h"
#include "listener/input.h"

namespace NUV_image {

// Turns the left button, and the commands for the lens, into requests. For the listener thread.
class TgbMagnifierOperationListener {
 public:
  // Borrows the client.
  TgbMagnifierOperationListener(TgbEngineDrawMagnifierObject& lens, platform::Size view_size)
      : lens_(lens), view_size_(view_size) {}

  void HandleMouse(const Input& input);
  // Whether the command is one of its own.
  bool HandleCommand(const Input& input);
  void SetViewSize(platform::Size size) { view_size_ = size; }
  void EndDrag() { last_.reset(); }

 private:
  using Clock = std::chrono::steady_clock;

  void Move(platform::Point point);
  void SetZoom(double zoom);

  TgbEngineDrawMagnifierObject& lens_;
  platform::Size view_size_;
  MouseTool tool_ = MouseTool::kLensMove;
  std::optional<platform::Point> last_;  // while the button is down
  Clock::time_point last_move_;
};

}  // namespace NUV_image
