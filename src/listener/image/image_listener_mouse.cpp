// The mouse over the image view.
#include <algorithm>
#include <cmath>

#include "listener/image/image_listener.h"

namespace NUV_image {
namespace {

constexpr std::chrono::milliseconds kPanInterval{40};
// Zooms closer than this count as unchanged.
constexpr double kSameZoom = 0.001;

}  // namespace

void TgbImageOperationListener::HandleMouse(const Input& input) {
  if (const std::uint32_t buttons = ButtonsOfPress(input)) return Press(buttons, input.point());
  if (IsRelease(input)) return Release(input.point());
  if (input.number == platform::WM_MOUSEMOVE) return Drag(input.point());
  if (input.number == platform::WM_LBUTTONDBLCLK) return ToggleSingleCell(input.point());
  if (input.number == platform::WM_MOUSEWHEEL) return TurnWheel(input);
}

void TgbImageOperationListener::Press(std::uint32_t buttons, platform::Point point) {
  const auto tool =
      ToolOfButtons(buttons, {chosen_tool_, MouseTool::kWindow, MouseTool::kPan, MouseTool::kZoom});
  // Without a tool no drag begins, and one already under way goes on.
  if (!tool) return;
  dragging_ = true;
  sent_back_.reset();
  pace_.Restart();
  module_.SetReportMaskState(tool != MouseTool::kPage);
  mouse_.BeginDrag(*tool, point, MappedIndex(current_index_));
  // They would lag behind the image. The release brings them back.
  if (annotations_shown_) engine_.presentation().PostAnnotation({0}, true);
  RefreshReferenceLines(/*shown=*/false, true);
}

void TgbImageOperationListener::Drag(platform::Point point) {
  const auto interval = mouse_.tool() == MouseTool::kPan ? kPanInterval : MovePace::kUsualInterval;
  // A move that comes too soon can be dropped, since Release passes on the final point.
  if (!dragging_ || !pace_.Admits(interval)) return;
  mouse_.Move(point);
  if (mouse_.tool() == MouseTool::kPage) current_index_ = mouse_.GetIndex();
}

void TgbImageOperationListener::Release(platform::Point point) {
  if (!dragging_) return;
  // Must come before FollowAgain, which does nothing during a drag.
  CancelDrag();
  if (!mouse_.Move(point)) engine_.navigator().ShowImage(mouse_.GetIndex(), true);
  Refresh();
  if (mouse_.tool() == MouseTool::kPage) {
    current_index_ = mouse_.GetIndex();
    // After paging there is no search left for the FollowAgain below. With other tools it takes up
    // what waited during the drag.
    following_.reset();
    ReportShownImage();
  }
  if (mouse_.tool() == MouseTool::kWindow) mouse_.Reload();
  // If the partner was told of 7 and sent back 5, a release at 7 goes to 5, but one at 9 stays
  // there.
  if (sent_back_ && sent_back_->from == current_index_) ShowImage(sent_back_->to);
  FollowAgain();
}

void TgbImageOperationListener::CancelDrag() {
  dragging_ = false;
  module_.SetReportMaskState(true);
}

void TgbImageOperationListener::ToggleSingleCell(platform::Point point) {
  // Compared before the double click changes the grid. With a wanted zoom of 6 and a limit of 4,
  // the enlarged cell shows 4. The next double click brings 6 back, unless the user has zoomed
  // meanwhile.
  const bool zoom_comes_back = held_zoom_ && std::abs(held_zoom_->shown - mouse_.GetZoom()) <= kSameZoom;
  engine_.cells().PostCellDoubleClick(point);
  ReloadCurrentIndex();
  mouse_.Reload();
  if (zoom_comes_back) mouse_.SetZoom(held_zoom_->wanted);
  held_zoom_.reset();
  if (mouse_.HasTooLargeZoom()) {
    held_zoom_ = {mouse_.GetZoom(), mouse_.MaxZoom()};
    mouse_.SetZoom(mouse_.MaxZoom());
  }
  Refresh();
  ReportShownImage();
}

void TgbImageOperationListener::TurnWheel(const Input& input) {
  if (dragging_) return;
  if (input.keys() == 0) {
    // Two steps forward at index 5 lead to 3, and the ends hold. The clamp needs at least one
    // image, which Handle has checked.
    ShowImage(std::clamp(mouse_.GetIndex() - input.wheel_turn() / platform::kWheelStep, 0, image_count_ - 1));
  } else if (input.keys() & platform::kControlKey) {
    mouse_.SetZoom(mouse_.GetZoom() * WheelZoomFactor(input));
    Refresh();
  }
}

}  // namespace NUV_image
