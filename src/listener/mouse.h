// What the mouse means in every view.
#pragma once

#include <algorithm>
#include <chrono>
#include <optional>

#include "listener/input.h"

namespace NUV_image {

// The user makes a picture no smaller, and no larger.
inline constexpr double kLeastZoom = 0.1;
inline constexpr double kGreatestZoom = 10;

// A zoom with those limits, which hold for its product with a `scale`. What else sets it, a cell that it fits
// or a partner, may go beyond them: the user then gets back to there, but no farther.
class UserZoom {
 public:
  double value() const { return value_; }
  // As something else than the user has last set it.
  double taken() const { return taken_; }
  void Take(double zoom) { value_ = taken_ = zoom; }
  // It was due before the user's last changes, which now count from there.
  void TakeLate(double zoom) {
    value_ = value_ == taken_ ? zoom : value_ * (zoom / taken_);
    taken_ = zoom;
  }
  // Where a grid has changed the scale, it may lie beyond them too. It never goes the other way for that.
  void Choose(double zoom, double scale) {
    const double least = std::min({kLeastZoom / scale, taken_, value_});
    value_ = std::clamp(zoom, least, std::max(Greatest(scale), value_));
  }

  double Greatest(double scale) const { return std::max(kGreatestZoom / scale, taken_); }
  // Drags are made for the usual limit. Where it is greater they go so much faster.
  double DragPace(double scale = 1) const { return std::max(taken_ * scale / kGreatestZoom, 1.0); }

 private:
  double value_ = 1;
  double taken_ = 1;
};

// A drag across the whole view changes the weight of a mask, or of a fusion, by so much.
inline constexpr double kWeightPerView = 2;

// The way from one place of the mouse to the next.
struct MouseStep {
  MouseStep(platform::Point from, platform::Point to, const platform::Rect& view)
      : pixels{to.x - from.x, to.y - from.y},
        right(1.0 * pixels.x / std::max(view.width(), 1)),
        down(1.0 * pixels.y / std::max(view.height(), 1)) {}

  platform::Point pixels;
  double right, down;  // as fractions of the view
};

// Thins out the moves of the mouse.
class MovePace {
 public:
  static constexpr std::chrono::milliseconds kUsualInterval{20};

  void Restart() { last_ = Clock::now(); }
  // Whether a move counts: more than `interval` must have passed since the last that did, or the restart.
  bool Admits(std::chrono::milliseconds interval = kUsualInterval) {
    if (Clock::now() - last_ <= interval) return false;
    Restart();
    return true;
  }

 private:
  using Clock = std::chrono::steady_clock;

  Clock::time_point last_;
};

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
