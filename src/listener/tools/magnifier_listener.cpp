/*
 * Turns drags with the left button, and commands, into settings of the lens. A press sets last_,
 * without which moves and releases are ignored; each step is then measured from it, and tool_
 * decides what the step changes. Zooms from drags and commands share the limits in SetZoom.
 */
#include "listener/tools/magnifier_listener.h"

#include <algorithm>

namespace NUV_image {
namespace {

// The command gives the zoom in per cent: 150 is 1.5.
constexpr double kPerCent = 0.01;
// Of those that a drag gives it.
constexpr std::int64_t kSmallestSize = 16;
constexpr std::int64_t kLargestSize = 512;

}  // namespace

void TgbMagnifierOperationListener::HandleMouse(const Input& input) {
  if (input.number == platform::WM_LBUTTONDOWN) {
    last_ = input.point();
    pace_.Restart();
    lens_.PlaceAt(input.point());
  } else if (last_ && input.number == platform::WM_LBUTTONUP) {
    // Not held back by the pace, so the last stretch of the drag isn't lost.
    Move(input.point());
    EndDrag();
  } else if (last_ && input.number == platform::WM_MOUSEMOVE && pace_.Admits()) {
    Move(input.point());
  }
}

void TgbMagnifierOperationListener::Move(platform::Point point) {
  const auto [step, right, down] = MouseStep(*last_, point, engine_.GetRect());
  last_ = point;
  if (step == platform::Point{}) return;
  if (tool_ == MouseTool::kLensMove) lens_.MoveBy(step);
  if (tool_ == MouseTool::kLensWindow) lens_.ShiftWindow(step);
  // Zoom and size follow only the vertical way of the mouse.
  if (step.y == 0) return;
  if (tool_ == MouseTool::kLensZoom) SetZoom(lens_.asked().zoom - down);
  // Dragging down shrinks the lens: 100 and a step of 10 give 90, while 20 and the same step stop
  // at 16.
  if (tool_ == MouseTool::kLensSize)
    lens_.SetSize(std::clamp(std::int64_t{lens_.asked().size} - step.y, kSmallestSize, kLargestSize));
}

void TgbMagnifierOperationListener::SetZoom(double zoom) {
  // A command for 50 per cent ends up at 1, as the lens doesn't reduce.
  lens_.SetZoom(std::clamp(zoom, 1.0, kGreatestZoom));
}

bool TgbMagnifierOperationListener::HandleCommand(const Input& input) {
  switch (input.command()) {
    case Command::kSetMouseTool:
      tool_ = input.tool();
      return true;
    case Command::kLensZoom:
      SetZoom(input.value() * kPerCent);
      return true;
    case Command::kLensWindow:
      lens_.SetWindow({.width = 1.0 * input.point().x, .centre = 1.0 * input.point().y});
      return true;
    case Command::kLensSize:
      lens_.SetSize(input.value());
      return true;
    case Command::kLensShape:
      lens_.SetShape(input.value());
      return true;
    case Command::kLensFollows:
      lens_.SetFollowsImage(input.on());
      return true;
    default:
      return false;
  }
}

}  // namespace NUV_image
