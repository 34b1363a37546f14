/*
 * Shrinks a frame by averaging the source area under each new sample. ShrinkFrame has AreaMeans
 * work out one row of float means at a time, and ToSamples rounds them into the destination.
 * Planes are handled one after another, packed channels together, and the output is written
 * without gaps.
 */
#include "render/kernels/shrinking.h"

#include <cstring>

#include "platform/drawing/area_means.h"
#include "platform/wide_vectors.h"

namespace NUV_image {
namespace {

WITH_WIDE_VECTORS void ToSamples(platform::SampleType type, std::span<const float> means,
                                 std::uint8_t* __restrict samples) {
  constexpr std::int32_t kLift = 1 << 15;  // above zero, where cutting rounds
  platform::WithType(type, [=]<typename T>(T) {
    for (std::size_t i = 0; i < means.size(); ++i) {
      // A cast to integer cuts towards zero, so the lift makes the value positive first: -2.6
      // becomes 32765.9, is cut to 32765 and ends as -3. Without it, adding 0.5 and cutting would
      // give -2.
      const T sample = static_cast<std::int32_t>(means[i] + (kLift + 0.5f)) - kLift;
      std::memcpy(samples + i * sizeof(T), &sample, sizeof(T));
    }
  });
}

}  // namespace

void ShrinkFrame(const FrameLayout& layout, platform::Bytes source, platform::Size size,
                 platform::MutableBytes destination) {
  using platform::SampleType;
  const SampleType type = layout.bits_allocated == 8 ? SampleType::kByte
                          : layout.is_signed         ? SampleType::kSignedWord
                                                     : SampleType::kWord;
  const auto [columns, rows] = layout.size;
  const std::int32_t planes = layout.is_planar ? layout.samples_per_pixel : 1,
                     channels = layout.samples_per_pixel / planes;
  const platform::AreaMeans means(layout.size, channels, {1.0 * size.width / columns, 0, size.width},
                                  {1.0 * size.height / rows, 0, size.height});
  // Starting with a std::size_t makes the whole product one, so it can't overflow 32 bits.
  const std::size_t stride = std::size_t{1} * columns * channels * platform::SizeOf(type);
  // One working memory serves all rows and planes.
  auto memory = means.NewMemory();
  std::uint8_t* samples = destination.data();
  for (std::int32_t plane = 0; plane < planes; ++plane) {
    for (std::int32_t y = 0; y < size.height; ++y) {
      ToSamples(type, means.Row(y, type, &source[plane * rows * stride], stride, memory), samples);
      samples += means.RowLength() * platform::SizeOf(type);
    }
  }
}

}  // namespace NUV_image
