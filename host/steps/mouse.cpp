// The tools of the mouse, and steps that do what a hand would.
#include "host/steps/table.h"

namespace host {
namespace {

using namespace platform;

// The listener passes over a move that comes sooner after the one before, or after the press.
constexpr std::chrono::milliseconds kMoveInterval{41};
// And it looks for a line under the mouse no more often than this.
constexpr std::chrono::milliseconds kHoverInterval{101};

// Moves the real cursor as well as posting the message, so that both agree if the engine asks for
// the cursor. The cursor is set in screen coordinates, while the message carries those of the
// window.
void MouseAt(Session& session, std::uint32_t number, WParam keys, Point point) {
  SetCursorPosition(ClientToScreen(session.viewer().window().handle(), point));
  session.viewer().Post(number, keys, PackPoint(point));
}

std::uint32_t ControlKey(Arguments& words) { return words.Take("ctrl") ? kControlKey : 0; }

// The engine may read the cursor, or set it: nothing more happens until it has.
void Press(Session& session, Arguments& words) {
  // Read before the call below, as the order of a call's arguments isn't fixed and "ctrl" comes
  // after the coordinates.
  const Point point = words.Point();
  MouseAt(session, WM_LBUTTONDOWN, kLeftButton | ControlKey(words), point);
  session.Settle();
}

void MoveTo(Session& session, Point point) {
  // The condition is never true, so this is a pause that goes on pumping messages. It stands
  // before the move to keep the distance from the press or move that came last.
  PumpUntil([] { return false; }, kMoveInterval);
  MouseAt(session, WM_MOUSEMOVE, kLeftButton, point);
  session.Settle();
}

void Move(Session& session, Arguments& words) { MoveTo(session, words.Point()); }

void Hover(Session& session, Arguments& words) {
  PumpUntil([] { return false; }, kHoverInterval);
  MouseAt(session, WM_MOUSEMOVE, 0, words.Point());
}

void Release(Session& session, Arguments& words) { MouseAt(session, WM_LBUTTONUP, 0, words.Point()); }

void Click(Session& session, Arguments& words) {
  // Press() uses up the words, so Release() takes the point from a copy. A "ctrl" stays unread in
  // that copy.
  Arguments place = words;
  Press(session, words);
  Release(session, place);
}

void Drag(Session& session, Arguments& words) {
  Press(session, words);
  const Point end = words.Point();
  // The whole way is a single move, and the button is released at the same point.
  MoveTo(session, end);
  MouseAt(session, WM_LBUTTONUP, 0, end);
}

void DoubleClick(Session& session, Arguments& words) {
  // The double-click message goes alone, with no press or release around it.
  MouseAt(session, WM_LBUTTONDBLCLK, kLeftButton, words.Point());
}

void TurnWheel(Session& session, Arguments& words) {
  const std::int64_t notches = words.Integer();
  // The low word carries the keys and the high word the turn. Positive notches give a negative
  // turn, which is toward the user: 3 posts three messages of -kWheelStep, and 0 posts none.
  const WParam turn = PackWords(ControlKey(words), notches > 0 ? -kWheelStep : kWheelStep);
  for (std::int64_t i = 0; i < std::abs(notches); ++i) session.viewer().Post(WM_MOUSEWHEEL, turn);
}

Action Takes(MouseTool tool) {
  return [=](Session& session, Arguments&) {
    session.viewer().GiveMouseToView();
    session.viewer().Post(Command::kSetMouseTool, 0, static_cast<LParam>(tool));
  };
}

}  // namespace

Steps MouseSteps() {
  using enum MouseTool;
  // The first four tools have a counterpart for MPR mode; sharpen and mask post the same command
  // in either mode. A key brings its argument along, so 'z' runs "tool zoom".
  return {
      {"tool",
       "NAME",
       "what a drag changes",
       Chooses({{"zoom", ByMode(Takes(kZoom), TakesMprTool(Command::kMprZoomTool))},
                {"window", ByMode(Takes(kWindow), TakesMprTool(Command::kMprWindowTool))},
                {"pan", ByMode(Takes(kPan), TakesMprTool(Command::kMprPanTool))},
                {"page", ByMode(Takes(kPage), TakesMprTool(Command::kMprPositionTool))},
                {"sharpen", Takes(kSharpen)},
                {"mask", Takes(kMaskWeight)}}),
       {{'z', "zoom"}, {'w', "window"}, {'p', "pan"}, {'g', "page"}, {'e', "sharpen"}, {'b', "mask"}}},
      {"wheel", "NOTCHES [ctrl]", "toward the user: pages on, or with ctrl zooms out", TurnWheel},
      {"drag", "X1 Y1 X2 Y2", "with the left button", Drag},
      {"click", "X Y [ctrl]", "presses and releases it", Click},
      {"double-click", "X Y", "enlarges that cell, or goes back to the grid", DoubleClick},
      {"press", "X Y [ctrl]", "the beginning of a drag", Press},
      {"move", "X Y", "a step of it", Move},
      {"release", "X Y", "its end", Release},
      {"hover", "X Y", "a move without a button", Hover},
  };
}

}  // namespace host
