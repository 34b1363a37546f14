#pragma once

#include <optional>

#include "platform/windows/message.h"
#include "platform/windows/x11/connection.h"

namespace platform::x11 {

// Turns the events of mouse and keyboard into messages. Nothing for a button or key that we have no use for.
class Input {
 public:
  explicit Input(const Connection& connection) : connection_(connection) { ReadKeyboard(); }

  // To be called again when the server says that the keys have new meanings.
  void ReadKeyboard();

  Message Moved(const xcb_button_press_event_t& event) const;
  std::optional<Message> Pressed(const xcb_button_press_event_t& event);
  std::optional<Message> Released(const xcb_button_release_event_t& event) const;
  std::optional<Message> Typed(const xcb_key_press_event_t& event) const;

 private:
  bool CompletesDoubleClick(const xcb_button_press_event_t& event);

  const Connection& connection_;
  Owned<xcb_get_keyboard_mapping_reply_t> keyboard_;
  xcb_keycode_t first_key_ = 0;
  std::optional<xcb_button_press_event_t> first_click_;
};

}  // namespace platform::x11
