/*
 * Holds samples with the top row first, and copies them in from frames of either row order and any
 * quarter turn or mirroring. Construction reduces the orientation to two steps through the source,
 * one for a pixel to the right and one for a pixel down. Cropping is a paste into a blank picture,
 * and both find their bytes through the same offset calculation.
 */
#include "export/pixels/picture.h"

#include <stdexcept>

namespace NUV_image {
namespace {

using platform::Point;
using platform::Rect;
using platform::Size;

FrameLayout Resized(FrameLayout layout, Size size) {
  layout.size = size;
  return layout;
}

// Takes every `step`th pixel.
template <std::ptrdiff_t kPixelSize>
void GatherRow(const std::uint8_t* from, std::ptrdiff_t step, std::ptrdiff_t count, std::uint8_t* to) {
  if (step == 1) return void(std::memcpy(to, from, count * kPixelSize));
  for (std::ptrdiff_t x = 0; x < count; ++x)
    std::memcpy(to + x * kPixelSize, from + x * step * kPixelSize, kPixelSize);
}

// Indexed by the bytes of a pixel less one. `at` throws for a pixel wider than three bytes.
constexpr std::array kGatherers = {GatherRow<1>, GatherRow<2>, GatherRow<3>};

}  // namespace

Picture::Picture(const FrameLayout& layout)
    : layout_(layout),
      greys_{0, (1 << layout.bits_allocated) - 1},
      window_(GreyWindow::Between(greys_.minimum, greys_.maximum)) {
  constexpr std::int32_t kMostBytes = std::numeric_limits<std::int32_t>::max();
  // Checked before the memory is taken. The limit is 2^31 - 1, so exactly 2 GiB is refused.
  if (layout.size.Area() > kMostBytes || layout.ByteCount() > kMostBytes) throw std::length_error("picture");
  bytes_.resize(layout.ByteCount());
}

Picture::Picture(platform::Bytes samples, const FrameLayout& layout, platform::RowOrder order,
                 const ViewOrientation& orientation)
    : Picture(orientation.IsSideways() ? Resized(layout, {layout.size.height, layout.size.width}) : layout) {
  // In a frame stored from the bottom up, one row down in the image is one row back in memory.
  const std::ptrdiff_t next_row =
      order == platform::RowOrder::kTopDown ? layout.size.width : -layout.size.width;
  const auto step_in_source = [&](TgbRealValuePoint step) {
    const Point in_image = orientation.ToImage(step).Rounded();
    return in_image.x + in_image.y * next_row;
  };
  const std::ptrdiff_t right = step_in_source({1, 0}), down = step_in_source({0, 1});
  const auto [width, height] = size();
  // A negative step has to start at the far end. For an upright 3 x 2 frame stored bottom up,
  // right is 1 and down is -3, so the corner is 3, the start of the last stored row.
  const std::ptrdiff_t corner =
      (right < 0 ? -right * (width - 1) : 0) + (down < 0 ? -down * (height - 1) : 0);

  const auto gather = kGatherers.at(PixelSize() - 1);
  for (std::int32_t plane = 0; plane < PlaneCount(); ++plane) {
    for (std::int32_t y = 0; y < height; ++y) {
      gather(samples.data() + OffsetOf(plane, {}) + (corner + y * down) * PixelSize(), right, width,
             bytes_.data() + OffsetOf(plane, {0, y}));
    }
  }
}

Picture Picture::Blank(Size size) const {
  Picture blank(Resized(layout_, size));
  // The constructor has set the full range of the bits, so the narrower greys and the window are
  // carried over.
  blank.greys_ = greys_;
  blank.window_ = window_;
  return blank;
}

Picture Picture::Part(const Rect& part) const {
  Picture copy = Blank(part.size());
  copy.Paste(*this, part, {});
  return copy;
}

void Picture::Paste(const Picture& from, const Rect& part, Point corner) {
  const Point shift = corner.MovedBy({-part.left, -part.top});
  // Clipped first to the source and then, once moved, to this picture, so that neither is left.
  // What lies outside keeps its old samples.
  const Rect target = part.Intersection(from.bounds()).MovedBy(shift).Intersection(bounds());
  for (std::int32_t plane = 0; plane < PlaneCount(); ++plane) {
    for (std::int32_t y = target.top; y < target.bottom; ++y) {
      std::memcpy(&bytes_[OffsetOf(plane, {target.left, y})],
                  &from.bytes_[from.OffsetOf(plane, {target.left - shift.x, y - shift.y})],
                  target.width() * PixelSize());
    }
  }
}

std::size_t Picture::OffsetOf(std::int32_t plane, Point p) const {
  // Planes lie a whole area apart: in a planar 4 x 2 picture of bytes, (1, 1) of plane 1 is at 8 +
  // 4 + 1 = 13.
  return (plane * size().Area() + std::int64_t{p.y} * size().width + p.x) * PixelSize();
}

}  // namespace NUV_image
