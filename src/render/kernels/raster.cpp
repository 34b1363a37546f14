// These run on every drawing. They are plain and branchless, so that the compiler vectorises them: look at
// bench_rendering after a change.
#include "render/kernels/raster.h"

#include <algorithm>
#include <cstring>

#include "platform/drawing/canvas.h"
#include "platform/wide_vectors.h"

namespace NUV_image {
namespace {

using platform::Bytes;
using platform::Canvas;
using platform::MutableBytes;
using platform::Size;

// With 128 parts a weighted sum of two samples stays within 16 bits: 255 * 128 is 32640.
constexpr std::int32_t kWhole = 128;
constexpr std::int32_t kWhite = 255;

// Writes every pixel of 24-bit rows. In the source a pixel's red, green and blue are `colour_step` apart.
template <std::size_t kPixelStep>
void ToRows(const std::uint8_t* source, std::size_t colour_step, MutableBytes rows, Size size) {
  const std::size_t width = size.width;
  for (std::int32_t y = 0; y < size.height; ++y, source += width * kPixelStep) {
    // `__restrict` promises that the rows don't overlap the source, so a picture can't be
    // converted in place. The padding at the end of a row keeps its old bytes.
    std::uint8_t* __restrict row = rows.data() + y * Canvas::Stride(size.width);
    for (std::size_t x = 0; x < width; ++x) {
      const std::uint8_t* red = source + x * kPixelStep;
      // A step of 0 reads the same grey sample three times, 1 reads neighbours in a packed pixel,
      // and the area of the picture reads the same place in the next plane.
      const std::uint8_t r = *red, g = red[colour_step], b = red[2 * colour_step];
      row[3 * x] = b;
      row[3 * x + 1] = g;
      row[3 * x + 2] = r;
    }
  }
}

}  // namespace

WITH_WIDE_VECTORS void InvertPixels8(MutableBytes pixels) {
  for (std::uint8_t& pixel : pixels) pixel = ~pixel;
}

WITH_WIDE_VECTORS void BlendPixels8(Bytes a, Bytes b, MutableBytes output, double weight) {
  // Weights outside 0 to 1 count as the nearer end. At 0.5 the share is 64, so 100 and 201 give
  // 19264 / 128, cut to 150.
  const std::uint16_t share = std::clamp(platform::Truncate(weight * kWhole), 0, kWhole);
  for (std::size_t i = 0; i < output.size(); ++i) {
    output[i] = static_cast<std::uint16_t>(a[i] * (kWhole - share) + b[i] * share) / kWhole;
  }
}

WITH_WIDE_VECTORS std::uint8_t ThresholdedDifference8(Bytes a, Bytes b, MutableBytes output,
                                                      std::int32_t threshold) {
  // A negative threshold acts as 0, and from 255 on nothing passes, as no two samples are further
  // apart.
  const std::uint8_t ignored = std::clamp(threshold, 0, kWhite);
  std::uint8_t largest = 0;
  for (std::size_t i = 0; i < output.size(); ++i) {
    // Larger minus smaller can't wrap round in unsigned bytes.
    const std::uint8_t apart = std::max(a[i], b[i]) - std::min(a[i], b[i]);
    const std::uint8_t difference = apart > ignored ? apart : 0;
    output[i] = difference;
    largest = std::max(largest, difference);
  }
  return largest;
}

WITH_WIDE_VECTORS void ScalePixels8(MutableBytes pixels, double factor) {
  // At a factor of 255 a sample of 1 is already white, so a higher limit would change nothing,
  // while this one keeps the products within 32 bits. A factor of 1.5 makes 192 parts: 100 becomes
  // 150, and 200 would be 300 but stops at 255.
  const std::int32_t parts = std::clamp(platform::Truncate(factor * kWhole), 0, kWhite * kWhole);
  for (std::uint8_t& pixel : pixels) pixel = std::min(pixel * parts / kWhole, kWhite);
}

WITH_WIDE_VECTORS void AccumulatePixels8(Bytes pixels, std::uint32_t times, std::span<std::uint32_t> sums) {
  // `sums` needs an entry for each sample. Starting from 0, an entry can't wrap until its `times`
  // add up to more than 16843009.
  for (std::size_t i = 0; i < pixels.size(); ++i) sums[i] += times * pixels[i];
}

WITH_WIDE_VECTORS void WidenPixels8(Bytes pixels, MutableBytes words) {
  for (std::size_t i = 0; i < pixels.size(); ++i) {
    const std::uint16_t word = pixels[i];
    // A word covers two bytes, so `words` must not be the buffer of `pixels`: the first write
    // would destroy the second sample before it is read. Copying bytes asks for no alignment.
    std::memcpy(&words[i * sizeof(word)], &word, sizeof(word));
  }
}

WITH_WIDE_VECTORS void GreyToRgb24Rows(Bytes grey, MutableBytes rows, Size size) {
  ToRows<1>(grey.data(), 0, rows, size);
}

WITH_WIDE_VECTORS void PlanarToBgr24Rows(Bytes planes, MutableBytes rows, Size size) {
  ToRows<1>(planes.data(), size.Area(), rows, size);
}

WITH_WIDE_VECTORS void RgbToBgr24Rows(Bytes rgb, MutableBytes rows, Size size) {
  ToRows<3>(rgb.data(), 1, rows, size);
}

void ConvertToCellPixels(Bytes picture, MutableBytes rows, const FrameLayout& layout) {
  // Anything but one sample per pixel is read as three, planar or packed.
  if (layout.samples_per_pixel == 1) return GreyToRgb24Rows(picture, rows, layout.size);
  (layout.is_planar ? PlanarToBgr24Rows : RgbToBgr24Rows)(picture, rows, layout.size);
}

void ExtractChannelFromRgb24(Bytes rows, MutableBytes grey_rows, Size size) {
  // A grey row of 5 pixels takes 8 bytes. Grey rows are no longer than the 24-bit ones, so in
  // place each write lands at or before the byte just read, and no unread pixel is lost.
  const std::size_t stride = Canvas::Stride(size.width), grey_stride = (size.width + std::size_t{3}) / 4 * 4;
  for (std::int64_t y = 0; y < size.height; ++y) {
    for (std::int64_t x = 0; x < size.width; ++x) grey_rows[y * grey_stride + x] = rows[y * stride + 3 * x];
  }
}

void ApplyPaletteToRgb24(Bytes rows, MutableBytes output, Size size, const PaletteTable& palette) {
  const std::size_t stride = Canvas::Stride(size.width);
  for (std::int64_t y = 0; y < size.height; ++y) {
    for (std::int64_t x = 0; x < size.width; ++x) {
      const std::size_t pixel = y * stride + 3 * x;
      // A first byte of 10 picks the palette bytes 30 to 32, copied in their order. The index is
      // read before the copy overwrites it, which is what allows working in place.
      std::memcpy(&output[pixel], &palette[3 * rows[pixel]], 3);
    }
  }
}

}  // namespace NUV_image
