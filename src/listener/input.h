/*
 * Holds one message from the listener's queue and reads its two raw parameters in whatever form
 * the message gives them. The same bits can be had as a number, a point, a size or a window, and
 * nothing checks that the form fits. So the receiver looks at the number first and then calls the
 * accessors that belong to it.
 */
#pragma once

#include <cstdint>

#include "include/engine/commands.h"
#include "platform/windows/window_messages.h"

namespace NUV_image {

// A mouse message or a `Command`, with the ways in which its parameters are read.
struct Input {
  static constexpr std::uint32_t kLastWindowMessage = 32768;

  // Not explicit, so that a braced list will do where an `Input` is expected. `carried` is only
  // borrowed and has to outlive the handling.
  Input(platform::MessageNumber message, platform::WParam first = 0, platform::LParam second = 0,
        const platform::MessageObject* carried = nullptr)
      : number(message.value), wparam(first), lparam(second), object(carried) {}

  bool IsWindowMessage() const { return number <= kLastWindowMessage; }
  // Not checked: a window message gives a value too, so a switch over it needs a default.
  Command command() const { return static_cast<Command>(number); }

  // lParam.
  std::int32_t value() const { return static_cast<std::int32_t>(lparam); }
  bool on() const { return value() != 0; }
  double fraction() const { return FromFixedPoint(lparam); }
  platform::Point point() const { return platform::UnpackPoint(lparam); }
  platform::Size size() const { return {platform::LowWord(lparam), platform::HighWord(lparam)}; }
  platform::WindowHandle window() const { return static_cast<platform::WindowHandle>(lparam); }
  // Only the lowest byte counts: 0x0203 gives tool 3.
  MouseTool tool() const { return static_cast<MouseTool>(lparam & 0xFF); }

  // wParam.
  std::int32_t first_value() const { return static_cast<std::int32_t>(wparam); }
  platform::WindowHandle first_window() const { return static_cast<platform::WindowHandle>(wparam); }
  platform::Size first_size() const { return {platform::LowWord(wparam), platform::HighWord(wparam)}; }
  std::uint32_t keys() const { return platform::LowWord(wparam); }
  // The cast to 16 bits brings back the sign: 0xFF88 is -120, a turn towards the user.
  std::int32_t wheel_turn() const { return static_cast<std::int16_t>(platform::HighWord(wparam)); }

  // Both, as `Command::kResize` has them.
  platform::Rect rect() const {
    using platform::HighWord, platform::LowWord;
    return {LowWord(lparam), HighWord(lparam), LowWord(wparam), HighWord(wparam)};
  }

  std::uint32_t number;
  platform::WParam wparam;
  platform::LParam lparam;
  const platform::MessageObject* object;  // what the engine's own commands carry
};

}  // namespace NUV_image
