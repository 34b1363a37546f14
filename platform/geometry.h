// Places, sizes and colours on a surface of pixels: x runs to the right, y down.
#pragma once

#include <algorithm>
#include <array>
#include <concepts>
#include <cstdint>
#include <limits>
#include <span>

namespace platform {

// `number` cut toward zero and held to what a `T` can be. What is not a number gives 0.
template <std::integral T = std::int32_t>
constexpr T Truncate(double number) {
  using Limits = std::numeric_limits<T>;
  if (number != number) return 0;
  if (number <= static_cast<double>(Limits::min())) return Limits::min();
  if (number >= static_cast<double>(Limits::max())) return Limits::max();
  return static_cast<T>(number);
}

// A sum or difference of coordinates, formed in 64 bits, as the nearest coordinate.
constexpr std::int32_t Saturate(std::int64_t number) {
  using Limits = std::numeric_limits<std::int32_t>;
  return static_cast<std::int32_t>(std::clamp<std::int64_t>(number, Limits::min(), Limits::max()));
}

struct Point {
  std::int32_t x = 0;
  std::int32_t y = 0;

  constexpr Point MovedBy(Point step) const {
    return {Saturate(std::int64_t{x} + step.x), Saturate(std::int64_t{y} + step.y)};
  }

  friend bool operator==(const Point&, const Point&) = default;
};

struct Size {
  std::int32_t width = 0;
  std::int32_t height = 0;

  constexpr bool IsEmpty() const { return width <= 0 || height <= 0; }
  constexpr std::int64_t Area() const { return IsEmpty() ? 0 : std::int64_t{width} * height; }

  friend bool operator==(const Size&, const Size&) = default;
};

// Holds its left and top edge, but not its right and bottom one. Nothing here overflows.
struct Rect {
  std::int32_t left = 0;
  std::int32_t top = 0;
  std::int32_t right = 0;
  std::int32_t bottom = 0;

  static constexpr Rect At(Point corner, Size size) {
    return Rect{0, 0, size.width, size.height}.MovedBy(corner);
  }

  constexpr std::int32_t width() const { return Saturate(std::int64_t{right} - left); }
  constexpr std::int32_t height() const { return Saturate(std::int64_t{bottom} - top); }
  constexpr Size size() const { return {width(), height()}; }
  // Halves are cut toward zero.
  constexpr Point centre() const {
    return {Saturate((std::int64_t{left} + right) / 2), Saturate((std::int64_t{top} + bottom) / 2)};
  }
  constexpr bool IsEmpty() const { return right <= left || bottom <= top; }
  constexpr bool Contains(Point p) const { return p.x >= left && p.x < right && p.y >= top && p.y < bottom; }

  constexpr Rect MovedBy(Point step) const {
    const std::int64_t dx = step.x, dy = step.y;
    return {Saturate(left + dx), Saturate(top + dy), Saturate(right + dx), Saturate(bottom + dy)};
  }
  // Wider by `margin` on every side.
  constexpr Rect Inflated(std::int64_t margin) const {
    return {Saturate(left - margin), Saturate(top - margin), Saturate(right + margin),
            Saturate(bottom + margin)};
  }
  // All zeros when the two have no pixel in common.
  constexpr Rect Intersection(const Rect& other) const {
    const Rect common{std::max(left, other.left), std::max(top, other.top), std::min(right, other.right),
                      std::min(bottom, other.bottom)};
    return common.IsEmpty() ? Rect{} : common;
  }
  // What is left above, to the left, to the right and below `hole`. Any of the four may be empty.
  constexpr std::array<Rect, 4> Without(const Rect& hole) const {
    const Rect cut = Intersection(hole);
    if (cut.IsEmpty()) return {*this};
    return {{{left, top, right, cut.top},
             {left, cut.top, cut.left, cut.bottom},
             {cut.right, cut.top, right, cut.bottom},
             {left, cut.bottom, right, bottom}}};
  }

  friend bool operator==(const Rect&, const Rect&) = default;
};

// From the least to the greatest coordinates of the points; all zeros without any.
constexpr Rect BoundingRect(std::span<const Point> points) {
  if (points.empty()) return {};
  const auto [leftmost, rightmost] = std::ranges::minmax(points, {}, &Point::x);
  const auto [highest, lowest] = std::ranges::minmax(points, {}, &Point::y);
  return {leftmost.x, highest.y, rightmost.x, lowest.y};
}

// 0x00BBGGRR: red is the low byte.
using Color = std::uint32_t;

constexpr Color MakeColor(std::uint8_t red, std::uint8_t green, std::uint8_t blue) {
  return red | Color{green} << 8 | Color{blue} << 16;
}

inline constexpr Color kBlack = 0x000000;
inline constexpr Color kWhite = 0xFFFFFF;
inline constexpr Color kRed = 0x0000FF;

}  // namespace platform
