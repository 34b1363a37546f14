// Surfaces of 24-bit pixels. A pixel is three bytes: blue, green, red. Rows are padded to four bytes.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "platform/bytes.h"
#include "platform/geometry.h"

namespace platform {

class Region;

// Which row comes first in memory. Coordinates count from the top in either case.
enum class RowOrder { kBottomUp, kTopDown };

// How the bytes of a picture meet those that are there already.
enum class RasterOp { kCopy, kAnd, kOr };

using Pixel = std::array<std::uint8_t, 3>;

constexpr Pixel PixelOf(Color color) {
  return {static_cast<std::uint8_t>(color >> 16), static_cast<std::uint8_t>(color >> 8),
          static_cast<std::uint8_t>(color)};
}

// A view of borrowed pixels, as cheap to copy as a span. Nothing is ever written outside its clip, and the
// high byte of a colour doesn't count. It takes no lock.
class Canvas {
 public:
  static constexpr std::int32_t kPixelSize = sizeof(Pixel);
  static constexpr std::uint64_t Stride(std::int32_t width) {
    return (std::uint64_t{kPixelSize} * std::max(width, 0) + 3) / 4 * 4;
  }
  static constexpr std::uint64_t ByteCount(Size size) {
    return Stride(size.width) * std::max(size.height, 0);
  }

  Canvas() = default;
  // Empty when `pixels` are too few for `size`.
  Canvas(MutableBytes pixels, Size size, RowOrder order = RowOrder::kBottomUp);

  Size size() const { return size_; }
  Rect bounds() const { return Rect::At({}, size_); }
  MutableBytes bytes() const { return pixels_; }
  // Without the padding. The row or the point lies inside `bounds`.
  MutableBytes Row(std::int32_t y) const { return {Address({0, y}), std::size_t{kPixelSize} * size_.width}; }
  Color At(Point p) const;

  // The same pixels, with the clip narrowed to a rectangle.
  Canvas Within(const Rect& rect) const;
  // ... or to a region, which takes the place of an earlier one and must outlive the result.
  Canvas Within(const Region& region) const;
  // Holds all that can be written.
  const Rect& clip() const { return clip_; }

  void Fill(const Rect& rect, Color color) const;
  void Plot(Point p, Color color) const {
    if (region_) return Fill(Rect::At(p, {1, 1}), color);
    if (clip_.Contains(p)) std::memcpy(Address(p), PixelOf(color).data(), kPixelSize);
  }
  // Plots `dots`, which all lie in `extent`, moved by `origin`.
  void Stamp(Point origin, std::span<const Point> dots, const Rect& extent, Color color) const;
  // Puts the top left pixel of `picture`, which shares no memory with this, at `corner`. Where the outcome of
  // `op` would be the `key` colour, the pixel stays as it is.
  void Draw(const Canvas& picture, Point corner = {}, RasterOp op = RasterOp::kCopy,
            std::optional<Color> key = std::nullopt) const;

 private:
  std::uint8_t* Address(Point p) const {
    return top_row_ + p.y * row_step_ + p.x * std::ptrdiff_t{kPixelSize};
  }
  template <typename Visit>
  void ForEachRun(const Rect& rect, Visit visit) const;

  MutableBytes pixels_;
  Size size_;
  std::uint8_t* top_row_ = nullptr;
  std::ptrdiff_t row_step_ = 0;
  Rect clip_;
  const Region* region_ = nullptr;
};

// Pixels of its own, black at first.
class Bitmap {
 public:
  Bitmap() = default;
  explicit Bitmap(Size size, RowOrder order = RowOrder::kBottomUp)
      : pixels_(Canvas::ByteCount(size)), size_(size), order_(order) {}

  Size size() const { return size_; }
  Bytes bytes() const { return pixels_; }
  Canvas canvas() { return {pixels_, size_, order_}; }

 private:
  std::vector<std::uint8_t> pixels_;
  Size size_;
  RowOrder order_ = RowOrder::kBottomUp;
};

}  // namespace platform
