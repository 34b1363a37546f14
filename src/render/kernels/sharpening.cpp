/*
 * Sharpens or blurs a frame by moving each inner sample away from or towards the mean of its 3 x 3
 * neighbourhood. Convolve3x3 copies the frame, turns the strength into a whole-number weight and
 * picks the sample type; SharpenPlane then overwrites the inner samples, one plane at a time. It
 * reads from the source alone, so results already written don't feed into their neighbours.
 */
#include "render/kernels/sharpening.h"

#include <algorithm>
#include <cstring>
#include <type_traits>

#include "platform/wide_vectors.h"

namespace NUV_image {
namespace {

constexpr double kWeakest = -1;
// With more, the weighted sum of words would leave 32 bits.
constexpr double kStrongest = 143;
constexpr std::int32_t kWhole = 256;

// The limits apply before the result is cut to the sample type, so they must lie within that
// type's range.
struct Filter {
  std::int32_t weight;  // of each neighbour, in 256ths
  std::int32_t low;
  std::int32_t high;
};

template <typename T>
void SharpenPlane(const std::uint8_t* source, std::uint8_t* __restrict destination, platform::Size size,
                  std::ptrdiff_t channels, Filter filter) {
  // Unsigned words are weighted at half their value, to stay within 32 bits too.
  constexpr int kShift = std::is_same_v<T, std::uint16_t>;
  const auto at = [source](std::ptrdiff_t index) -> std::int32_t {
    T sample;
    std::memcpy(&sample, source + index * sizeof(T), sizeof(T));
    return sample;
  };
  const auto three_around = [&](std::ptrdiff_t i) {
    return (at(i - channels) >> kShift) + (at(i) >> kShift) + (at(i + channels) >> kShift);
  };
  const std::ptrdiff_t stride = size.width * channels;
  for (std::ptrdiff_t y = 1; y + 1 < size.height; ++y) {
    // `i` counts samples, not bytes. The first and last pixel of a row are left out, and a picture
    // under 3 pixels wide or high stays a plain copy.
    for (std::ptrdiff_t i = y * stride + channels; i < (y + 1) * stride - channels; ++i) {
      const std::int32_t nine = three_around(i - stride) + three_around(i) + three_around(i + stride);
      // Nine times the sample less the sum of the nine is nine times its distance from the mean.
      // At strength 1 the weight is 28: 109 among eight samples of 100 gives 72 * 28 / 256, cut to
      // 7, and becomes 116. Halved words are divided by 128 instead, which restores the scale.
      const std::int32_t gain = (9 * (at(i) >> kShift) - nine) * filter.weight / (kWhole >> kShift);
      const T result = std::min(std::max(at(i) + gain, filter.low), filter.high);
      std::memcpy(destination + i * sizeof(T), &result, sizeof(T));
    }
  }
}

}  // namespace

WITH_WIDE_VECTORS void Convolve3x3(const FrameLayout& layout, platform::Bytes source,
                                   platform::MutableBytes destination, double strength, std::int32_t low,
                                   std::int32_t high) {
  // This supplies the border, which the filter skips and `low` and `high` therefore don't limit.
  std::ranges::copy(source.first(layout.ByteCount()), destination.begin());
  const Filter filter{platform::Truncate(std::clamp(strength, kWeakest, kStrongest) * kWhole / 9), low, high};
  const std::int32_t planes = layout.is_planar ? layout.samples_per_pixel : 1;
  for (std::int32_t plane = 0; plane < planes; ++plane) {
    const std::size_t first = layout.ByteCount() / planes * plane;
    // The argument serves only to name the sample type.
    const auto sharpen = [&]<typename T>(T) {
      SharpenPlane<T>(source.data() + first, destination.data() + first, layout.size,
                      layout.samples_per_pixel / planes, filter);
    };
    if (layout.bits_allocated == 8) {
      sharpen(std::uint8_t{});
    } else {
      layout.is_signed ? sharpen(std::int16_t{}) : sharpen(std::uint16_t{});
    }
  }
}

}  // namespace NUV_image
