/*
 * Translates X events into window messages, with Windows numbers and packed words. The caller
 * passes in presses, releases, motions and keys as they come; a message comes back, or nothing
 * where the event has no meaning here. Keys are looked up in a copy of the server's keyboard
 * table, which holds until ReadKeyboard fetches it anew. Between events only the last left press
 * is remembered, for the double click.
 */
#include "platform/windows/x11/input.h"

#include <algorithm>
#include <span>
#include <utility>

#include "platform/windows/window_messages.h"

namespace platform::x11 {
namespace {

constexpr xcb_timestamp_t kDoubleClickMilliseconds = 400;
constexpr int kDoubleClickPixels = 4;

constexpr xcb_button_t kWheelAway = XCB_BUTTON_INDEX_4;
constexpr xcb_button_t kWheelToward = XCB_BUTTON_INDEX_5;

struct Button {
  xcb_button_t index;
  std::uint32_t state_bit;
  std::uint32_t down;
  std::uint32_t up;
};
// The state bit is kept beside the messages because Pressed has to add it and Released has to take
// it away.
constexpr Button kButtons[] = {{XCB_BUTTON_INDEX_1, kLeftButton, WM_LBUTTONDOWN, WM_LBUTTONUP},
                               {XCB_BUTTON_INDEX_2, kMiddleButton, WM_MBUTTONDOWN, WM_MBUTTONUP},
                               {XCB_BUTTON_INDEX_3, kRightButton, WM_RBUTTONDOWN, WM_RBUTTONUP}};

const Button* FindButton(xcb_button_t index) {
  const auto found = std::ranges::find(kButtons, index, &Button::index);
  return found == std::end(kButtons) ? nullptr : found;
}

// The server tells the state before the event.
std::uint32_t KeyState(std::uint16_t server_state) {
  constexpr std::pair<std::uint16_t, std::uint32_t> kBits[] = {{XCB_KEY_BUT_MASK_BUTTON_1, kLeftButton},
                                                               {XCB_KEY_BUT_MASK_BUTTON_2, kMiddleButton},
                                                               {XCB_KEY_BUT_MASK_BUTTON_3, kRightButton},
                                                               {XCB_KEY_BUT_MASK_SHIFT, kShiftKey},
                                                               {XCB_KEY_BUT_MASK_CONTROL, kControlKey}};
  std::uint32_t state = 0;
  for (const auto& [theirs, ours] : kBits) state |= server_state & theirs ? ours : 0;
  return state;
}

template <typename Event>
Message MouseMessage(std::uint32_t number, WParam wparam, const Event& event) {
  return {.number = number, .wparam = wparam, .lparam = PackPoint({event.event_x, event.event_y})};
}

bool IsModifier(xcb_keysym_t symbol) {
  constexpr xcb_keysym_t kFirstModifier = 0xFFE1, kLastModifier = 0xFFEE, kAltGr = 0xFE03;
  return (symbol >= kFirstModifier && symbol <= kLastModifier) || symbol == kAltGr;
}

// A key's symbols stand in pairs, plain and shifted: two for the first two layouts, and then one for AltGr.
// Where one is missing, the plainer one holds.
xcb_keysym_t SymbolOf(std::span<const xcb_keysym_t> key, std::uint16_t server_state) {
  // Take a key with the symbols 8 ( 8 ( [ and no sixth. Plain gives place 0, Shift place 1, AltGr
  // place 4. AltGr with Shift would want place 5, finds none and falls back to 4. A key with two
  // symbols ignores AltGr. The key must have at least one place, which Typed makes sure of.
  constexpr std::size_t kAltGrPair = 4;
  const auto has = [&](std::size_t place) { return place < key.size() && key[place] != XCB_NO_SYMBOL; };
  const std::size_t pair = (server_state & XCB_MOD_MASK_5) && has(kAltGrPair) ? kAltGrPair : 0;
  return key[(server_state & XCB_MOD_MASK_SHIFT) && has(pair + 1) ? pair + 1 : pair];
}

}  // namespace

void Input::ReadKeyboard() {
  const xcb_setup_t* setup = xcb_get_setup(connection_);
  if (!setup) return;
  // Both ends count: key codes 8 to 255 make 248 keys.
  const int count = setup->max_keycode - setup->min_keycode + 1;
  // If no reply comes, the old table is gone too, and Typed then reports nothing.
  keyboard_ = connection_.Await(xcb_get_keyboard_mapping_reply,
                                xcb_get_keyboard_mapping(connection_, setup->min_keycode, count));
  first_key_ = setup->min_keycode;
}

Message Input::Moved(const xcb_button_press_event_t& event) const {
  return MouseMessage(WM_MOUSEMOVE, KeyState(event.state), event);
}

std::optional<Message> Input::Pressed(const xcb_button_press_event_t& event) {
  const std::uint32_t state = KeyState(event.state);
  // This has to see every press, also of the wheel and the other buttons, since each of them ends
  // a pair that has begun. The second press yields the double click in place of a button-down
  // message, not besides it.
  if (CompletesDoubleClick(event)) return MouseMessage(WM_LBUTTONDBLCLK, state | kLeftButton, event);
  if (event.detail == kWheelAway || event.detail == kWheelToward) {
    // The turn goes into the high word and the key state into the low one: a step away with
    // Control held gives 0x00780008, a step toward without keys 0xFF880000.
    const std::int32_t turn = event.detail == kWheelAway ? kWheelStep : -kWheelStep;
    return MouseMessage(WM_MOUSEWHEEL, PackWords(state, turn), event);
  }
  const Button* button = FindButton(event.detail);
  return button ? std::optional(MouseMessage(button->down, state | button->state_bit, event)) : std::nullopt;
}

std::optional<Message> Input::Released(const xcb_button_release_event_t& event) const {
  const Button* button = FindButton(event.detail);
  if (!button) return std::nullopt;
  // The state from before the release still holds the button. With left and right down, letting go
  // of left must leave just the right one.
  return MouseMessage(button->up, KeyState(event.state) & ~button->state_bit, event);
}

std::optional<Message> Input::Typed(const xcb_key_press_event_t& event) const {
  if (!keyboard_) return std::nullopt;
  // A reply's length counts units of four bytes, and a symbol takes four, so it is the number of
  // symbols as well.
  const std::span symbols(xcb_get_keyboard_mapping_keysyms(keyboard_.get()), keyboard_->length);
  // With 8 as the first key and 7 symbols to a key, key 38 starts at (38 - 8) * 7 = 210. A code
  // below the first key turns negative and, as an unsigned number, so large that the next test
  // rejects it.
  const std::size_t first = (event.detail - first_key_) * keyboard_->keysyms_per_keycode;
  if (first >= symbols.size()) return std::nullopt;
  const xcb_keysym_t symbol = SymbolOf(symbols.subspan(first, keyboard_->keysyms_per_keycode), event.state);
  if (symbol == XCB_NO_SYMBOL || IsModifier(symbol)) return std::nullopt;
  return Message{.number = WM_KEYDOWN, .wparam = symbol, .lparam = KeyState(event.state)};
}

bool Input::CompletesDoubleClick(const xcb_button_press_event_t& event) {
  // The remembered press is taken out first, so a completed pair leaves nothing behind and a third
  // quick press counts as a new first one.
  const auto first = std::exchange(first_click_, std::nullopt);
  if (event.detail != XCB_BUTTON_INDEX_1) return false;
  // The times are unsigned, so the difference holds when the server's clock wraps: from 4294967200
  // to 104 it is 200. Places are compared on the screen, so a window that moves in between doesn't
  // matter.
  const bool completes = first && event.time - first->time <= kDoubleClickMilliseconds &&
                         std::abs(event.root_x - first->root_x) <= kDoubleClickPixels &&
                         std::abs(event.root_y - first->root_y) <= kDoubleClickPixels;
  if (!completes) first_click_ = event;
  return completes;
}

}  // namespace platform::x11
