#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "display/instance/frame_layout.h"
#include "display/instance/view_settings.h"
#include "pixel/samples.h"
#include "platform/drawing/canvas.h"

namespace NUV_image {

// Samples on their way out of the engine. Unlike a frame it has its top row first.
class Picture {
 public:
  // All zeros. Throws `std::length_error` for 2 GiB or more, which no record can hold.
  explicit Picture(const FrameLayout& layout);
  // From samples that fill `layout`, turned and mirrored.
  Picture(platform::Bytes samples, const FrameLayout& layout, platform::RowOrder order,
          const ViewOrientation& orientation);

  const FrameLayout& layout() const { return layout_; }
  platform::Size size() const { return layout_.size; }
  platform::Rect bounds() const { return platform::Rect::At({}, size()); }
  platform::Bytes bytes() const { return bytes_; }
  platform::MutableBytes bytes() { return bytes_; }

  // A planar picture is three grey ones behind each other.
  std::int32_t PlaneCount() const { return layout_.is_planar ? layout_.samples_per_pixel : 1; }
  std::int32_t SamplesPerPlanePixel() const { return layout_.samples_per_pixel / PlaneCount(); }

  // `Sample` is as wide as the layout says.
  template <typename Sample>
  std::span<Sample> Samples() {
    return {reinterpret_cast<Sample*>(bytes_.data()), layout_.SampleCount()};
  }
  // Calls `visit` with all samples, in a span of their own type.
  template <typename Visit>
  auto VisitSamples(Visit visit) {
    if (layout_.bits_allocated == 8) return visit(Samples<std::uint8_t>());
    return layout_.is_signed ? visit(Samples<std::int16_t>()) : visit(Samples<std::uint16_t>());
  }
  // The samples that stand for black and white: at first the ends of all that so many bits can hold.
  ValueRange greys() const { return greys_; }
  // Says how the same bytes are to be read.
  void SetGreys(ValueRange greys) {
    greys_ = greys;
    window_ = GreyWindow::Between(greys.minimum, greys.maximum);
    layout_.is_signed = greys.minimum < 0;
  }
  // The window through which the picture will be seen: at first all greys. Colours are burnt in for it.
  const GreyWindow& window() const { return window_; }
  void SetWindow(const GreyWindow& window) { window_ = window; }

  // The same kind of samples in another size, and all zeros.
  Picture Blank(platform::Size size) const;
  Picture Part(const platform::Rect& part) const;
  // Puts that part of a picture with the same kind of pixels at `corner`, as far as both reach.
  void Paste(const Picture& from, const platform::Rect& part, platform::Point corner);

 private:
  std::size_t PixelSize() const { return SamplesPerPlanePixel() * layout_.bits_allocated / 8; }
  std::size_t OffsetOf(std::int32_t plane, platform::Point p) const;

  FrameLayout layout_;
  ValueRange greys_;
  GreyWindow window_;
  std::vector<std::uint8_t> bytes_;
};

}  // namespace NUV_image
