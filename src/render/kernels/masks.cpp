/*
 * Paints overlays into byte masks, grows them, and draws their set, clear or edge pixels over a
 * picture in one colour. The mask is all that passes between the calls: PaintMask8 ORs bits into
 * it, ThickenMask widens what is set by then, and PaintMaskOnRgb24 reads the result. Mask rows lie
 * bottom row first, in the same order as the 24-bit rows.
 */
#include "render/kernels/masks.h"

#include <algorithm>

#include "platform/drawing/canvas.h"
#include "platform/wide_vectors.h"

namespace NUV_image {
namespace {

using platform::Rect;

constexpr std::uint8_t kSet = 255;

// The first sample of a pixel stands for all three.
std::ptrdiff_t PixelStep(const FrameLayout& layout) {
  return layout.is_planar ? 1 : layout.samples_per_pixel;
}

bool IsSet(std::uint8_t sample) { return sample > kSet / 2; }

// Each sample takes in those of the `count` - 1 steps after it. Their number doubles from pass to pass.
WITH_WIDE_VECTORS void Gather(platform::MutableBytes samples, std::size_t step, std::int32_t count) {
  for (std::int64_t held = 1; held < count; held *= 2) {
    // With a `count` of 5 the passes look 1, 2 and 1 steps ahead, so a sample covers 2, 4 and then
    // 5 steps; the min stops the last pass at `count`. Since `i` rises, samples[i + ahead] still
    // holds the value of the pass before.
    const std::size_t ahead = std::min(held, count - held) * step;
    for (std::size_t i = 0; i + ahead < samples.size(); ++i) samples[i] |= samples[i + ahead];
  }
}

}  // namespace

void PaintMask8(platform::Bytes bits, const Rect& place, platform::MutableBytes mask,
                const FrameLayout& layout) {
  const Rect inside = place.Intersection(Rect::At({}, layout.size));
  const std::ptrdiff_t step = PixelStep(layout), width = inside.width();
  for (std::ptrdiff_t y = inside.top; y < inside.bottom; ++y) {
    const std::uint8_t* from = &bits[(y - place.top) * place.width() + inside.left - place.left];
    // `place` counts rows from the top, the mask from the bottom: in a height of 100, y = 0 lands
    // in row 99.
    std::uint8_t* to = &mask[((layout.size.height - 1 - y) * layout.size.width + inside.left) * step];
    for (std::ptrdiff_t x = 0; x < width; ++x) to[x * step] |= from[x] ? kSet : 0;
  }
}

void ThickenMask(platform::MutableBytes mask, const FrameLayout& layout, platform::Size block) {
  const std::size_t step = PixelStep(layout), stride = layout.size.width * step;
  for (std::int32_t y = 0; y < layout.size.height; ++y)
    Gather(mask.subspan(y * stride, stride), step, block.width);
  // Rows further on in memory lie higher in the picture, so gathering from them makes pixels grow
  // downwards.
  Gather(mask.first(layout.size.height * stride), stride, block.height);
}

void PaintMaskOnRgb24(platform::Bytes mask, const FrameLayout& layout, MaskPart part, platform::Color color,
                      platform::MutableBytes rows) {
  const std::ptrdiff_t step = PixelStep(layout), stride = layout.size.width * step;
  const auto paint_where = [&](std::ptrdiff_t border, auto belongs) {
    // `color` has red in its lowest byte and blue in its third.
    const std::uint8_t bgr[] = {std::uint8_t(color >> 16), std::uint8_t(color >> 8), std::uint8_t(color)};
    const std::ptrdiff_t right = layout.size.width - border;
    for (std::ptrdiff_t y = border; y < layout.size.height - border; ++y) {
      std::uint8_t* row = &rows[y * platform::Canvas::Stride(layout.size.width)];
      for (std::ptrdiff_t x = border; x < right; ++x) {
        if (belongs(&mask[y * stride + x * step])) std::ranges::copy(bgr, row + x * sizeof(bgr));
      }
    }
  };
  if (part != MaskPart::kOutline) {
    return paint_where(0, [part](const std::uint8_t* at) { return IsSet(*at) == (part == MaskPart::kSet); });
  }
  // The border of 1 keeps all eight neighbours inside the mask.
  paint_where(1, [=](const std::uint8_t* at) {
    std::uint8_t differing_bits = 0;
    for (const std::uint8_t* middle : {at - stride, at, at + stride}) {
      // The top bit of an XOR is 1 just when one sample is set and the other clear: 200 ^ 100 is
      // 172, but 200 ^ 130 is 74.
      differing_bits |= (middle[-step] ^ *at) | (*middle ^ *at) | (middle[step] ^ *at);
    }
    return IsSet(differing_bits);
  });
}

}  // namespace NUV_image
