// What the mouse means in every view.
#pragma once

#include <optional>

#include "listener/input.h"

namespace NUV_image {

// All buttons that are down with the one that this message presses; 0 when it presses none.
inline std::uint32_t ButtonsOfPress(const Input& input) {
  using namespace platform;
  const std::uint32_t pressed = input.number == WM_LBUTTONDOWN   ? kLeftButton
                                : input.number == WM_RBUTTONDOWN ? kRightButton
                                : input.number == WM_MBUTTONDOWN ? kMiddleButton
                                                                 : 0;
  return pressed ? pressed | (input.keys() & (kLeftButton | kRightButton | kMiddleButton)) : 0;
}

// The middle button reaches three tools without a change of the chosen one.
struct ButtonTools {
  MouseTool chosen, window, pan, zoom;
};

inline std::optional<MouseTool> ToolOfButtons(std::uint32_t buttons, const ButtonTools& tools) {
  switch (buttons) {
    case platform::kLeftButton:
      return tools.chosen;
    case platform::kMiddleButton:
      return tools.window;
    case platform::kMiddleButton | platform::kLeftButton:
      return tools.pan;
    case platform::kMiddleButton | platform::kRightButton:
      return tools.zoom;
    default:
      return std::nullopt;
  }
}

inline bool IsRelease(const Input& input) {
  using namespace platform;
  return input.number == WM_LBUTTONUP || input.number == WM_RBUTTONUP || input.number == WM_MBUTTONUP;
}

inline double WheelZoomFactor(const Input& input) {
  return input.wheel_turn() > 0 ? 1.15 : input.wheel_turn() < 0 ? 0.85 : 1;
}

}  // namespace NUV_image
