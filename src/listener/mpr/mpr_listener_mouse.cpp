// The mouse over the MPR views.
#include "listener/mpr/mpr_listener.h"

namespace NUV_image {

using enum MouseTool;

namespace {

// The least time between two hovers that find the same pivot with the same tool. A change of
// either is let through without waiting.
constexpr std::chrono::milliseconds kHoverInterval{100};

bool ChangesSlab(MouseTool tool) { return tool == kMprThickness || tool == kMprPosition; }

}  // namespace

void TgbMPROperationListener::HandleMouse(const Input& input) {
  if (const std::uint32_t buttons = ButtonsOfPress(input)) return Press(buttons, input.point());
  if (IsRelease(input)) return Release(input.point());
  if (input.number == platform::WM_MOUSEMOVE) return dragging_ ? Drag(input.point()) : Hover(input.point());
  if (input.number == platform::WM_MOUSEWHEEL) return TurnWheel(input);
  if (input.number == platform::WM_LBUTTONDBLCLK) views_.ToggleLargeView(last_point_ = input.point());
}

// Buttons that stand for no tool start no drag. The tool holds for this drag only, as CancelDrag
// puts chosen_tool_ back, and it must be set before the mouse handler sees the press.
void TgbMPROperationListener::Press(std::uint32_t buttons, platform::Point point) {
  const auto tool = ToolOfButtons(buttons, {mouse_.tool(), kMprWindow, kMprPan, kMprZoom});
  if (!tool) return;
  dragging_ = true;
  moved_ = false;
  drag_pace_.Restart();
  mouse_.SetTool(*tool);
  mouse_.Press(last_point_ = point);
}

void TgbMPROperationListener::Drag(platform::Point point) {
  // A point that comes too soon is dropped. Once the drag has moved at all, Release still takes it
  // to the final point.
  if (!drag_pace_.Admits()) return;
  mouse_.Move(last_point_ = point);
  moved_ = true;
  if (ChangesSlab(mouse_.tool())) FinishSlabChange();
  lines_invite_ = mouse_.tool() == kMprTurnLine;
}

void TgbMPROperationListener::Release(platform::Point point) {
  if (!dragging_) return;
  last_point_ = point;
  // A click without a move changes nothing, except with the point tool, where the click itself is
  // the pick. This must precede CancelDrag, which changes the tool.
  if (moved_ || mouse_.tool() == kMprPoint) mouse_.Move(point);
  CancelDrag();
  // Works only after CancelDrag, since FinishSlabChange does no more than take a note while
  // dragging_ is set.
  if (slab_waits_) FinishSlabChange();
}

// Leaves slab_waits_ as it is, so that Release can still see that the oblique view is due.
void TgbMPROperationListener::CancelDrag() {
  dragging_ = false;
  mouse_.SetTool(chosen_tool_);
}

void TgbMPROperationListener::TurnWheel(const Input& input) {
  if (dragging_) return;
  if (input.keys() == 0) {
    lines_invite_ = true;
    // Whole notches only: two and a half steps of the wheel count as 2.
    const std::int32_t notches = input.wheel_turn() / platform::kWheelStep;
    if (!mouse_.MoveSlab(notches))
      platform::PostToWindow(engine_.GetWindow(), Notice::kMprSlabAtEnd, 0, notches > 0 ? 1 : -1);
    FinishSlabChange();
    mouse_.SetTool(chosen_tool_);
  } else if (input.keys() & platform::kControlKey) {
    lines_invite_ = false;
    mouse_.ZoomBy(WheelZoomFactor(input));
  }
}

// During a drag this only notes that the oblique view is behind, which spares refreshing it at
// every step. Release calls again once the drag is over.
void TgbMPROperationListener::FinishSlabChange() {
  slab_waits_ = dragging_;
  if (dragging_) return;
  views_.RefreshOblique();
}

// The current tool counts too: once a hover has set line turning, hovering must go on, or leaving
// the line wouldn't bring the chosen tool back.
bool TgbMPROperationListener::MayHover() const {
  const bool is_coupled = module_.IsFusionEnabled() || module_.GetCellRecordsWindow();
  if (chosen_tool_ == kMprWindow && is_coupled) return false;
  return ChangesSlab(chosen_tool_) || mouse_.tool() == kMprTurnLine || lines_invite_;
}

// Over a line the next drag turns it; with a partner, only when that will turn its own too.
void TgbMPROperationListener::Hover(platform::Point point) {
  if (!MayHover()) return;
  const auto line = views_.sight().At(point).line;
  bool hit = line && line->HitTest(point);
  // A pivot of 0 stands for no line.
  const HoverRecord hover{hit ? platform::PackPoint(line->GetCenter()) : 0, platform::PackPoint(point)};
  // The mouse may come to rest where it has just reached a line, or left one.
  if (last_hover_ == std::pair(hover.pivot, mouse_.tool()) && !hover_pace_.Admits(kHoverInterval)) return;
  hover_pace_.Restart();
  last_point_ = point;

  const platform::WindowHandle partner = module_.GetCellRecordsWindow();
  if (hit && partner) {
    // A record overtakes what is posted, which would then undo it.
    platform::TakeBackFromWindow(partner, Notice::kMprRestoreTool);
    // The partner has the last word: if it doesn't take the record, this counts as no hit and
    // neither side turns a line.
    hit = platform::SendCopyData(partner, Record::kMprHover, platform::BytesOf(hover));
  }

  mouse_.SetTool(hit ? kMprTurnLine : chosen_tool_);
  // Kept with the tool as it is now, so that a tool changed by something else lets the next hover
  // through at once.
  last_hover_ = {hover.pivot, mouse_.tool()};
  if (hit) {
    mouse_.SetPressOffset({});
  } else {
    platform::PostToWindow(partner, Notice::kMprRestoreTool);
  }
  platform::PostToWindow(engine_.GetWindow(), Notice::kMprHover, hover.pivot, hit);
}

// The point in wparam counts only if the first value isn't 0; otherwise our own last point serves.
// The offset runs from the sent point to the centre of our line: a centre at (200, 150) and a
// point at (190, 145) give (10, 5).
void TgbMPROperationListener::FollowPartnerHover(const Input& input) {
  if (input.first_value() != 0) last_point_ = platform::UnpackPoint(input.wparam);
  const auto line = views_.sight().At(last_point_).line;
  if (!line) return;
  mouse_.SetTool(kMprTurnLine);
  mouse_.SetPressOffset(line->GetCenter().MovedBy({-input.point().x, -input.point().y}));
  lines_invite_ = true;
}

}  // namespace NUV_image
