// A row of the result is made in three passes that the compiler vectorises, which is three times as fast as
// one that does it all: look at bench_rendering after a change.
#include "components/dynamic_operations/resampler.h"

#include <algorithm>
#include <span>

#include "platform/wide_vectors.h"

namespace dynamic_operations {
namespace {

constexpr std::uint32_t kWhole = 256;

WITH_WIDE_VECTORS void BlendRows(const std::uint8_t* upper, const std::uint8_t* lower, std::uint16_t weight,
                                 std::span<std::uint16_t> blend) {
  for (std::size_t i = 0; i < blend.size(); ++i) blend[i] = upper[i] * (kWhole - weight) + lower[i] * weight;
}

// Each sample, and above it the same one of the next pixel.
WITH_WIDE_VECTORS void PairUp(const std::uint16_t* blend, std::size_t channels,
                              std::span<std::uint32_t> pairs) {
  for (std::size_t i = 0; i < pairs.size(); ++i)
    pairs[i] = blend[i] | std::uint32_t{blend[i + channels]} << 16;
}

WITH_WIDE_VECTORS void BlendPairs(const std::uint32_t* pairs, const std::int32_t* indexes,
                                  std::span<const std::uint16_t> weights, std::uint8_t* __restrict out) {
  for (std::size_t i = 0; i < weights.size(); ++i) {
    const std::uint32_t pair = pairs[indexes[i]], left = pair & 0xFFFF, right = pair >> 16;
    out[i] = (left * kWhole + (right - left) * weights[i] + kWhole * kWhole / 2) / (kWhole * kWhole);
  }
}

}  // namespace

Resampler::Tap Resampler::TapAt(double position, std::int32_t source_count) {
  const double centres = std::min<double>(source_count - 1, std::max(0.0, position - 0.5));
  const auto steps = static_cast<std::int64_t>(centres * kWhole + 0.5);
  return {static_cast<std::int32_t>(steps / kWhole), static_cast<std::uint16_t>(steps % kWhole)};
}

void Resampler::PlanColumns(const Stretch& across, std::int32_t source_width, std::int32_t channels) {
  indexes_.clear();
  weights_.clear();
  for (std::int32_t x = 0; x < across.count; ++x) {
    const Tap tap = TapAt(across.SourceOf(x), source_width);
    for (std::int32_t channel = 0; channel < channels; ++channel) {
      indexes_.push_back(tap.index * channels + channel);
      weights_.push_back(tap.weight);
    }
  }
}

void Resampler::Resample(const Layout& layout, const std::uint8_t* source, Size source_size,
                         const Stretch& across, const Stretch& down, std::uint8_t* destination) {
  PlanColumns(across, source_size.width, layout.channels);
  const std::size_t stride = layout.PlaneSize({source_size.width, 1});
  pairs_.resize(stride);
  blend_.resize(stride + layout.channels);  // the last pixel has a neighbour too, of weight 0
  const std::size_t first = indexes_.front(), count = indexes_.back() + 1 - first;
  const std::size_t with_neighbour = std::min(count + layout.channels, stride - first);
  const bool pixel_for_pixel =
      across.factor == 1 && count == indexes_.size() && std::ranges::max(weights_) == 0;

  for (std::int32_t plane = 0; plane < layout.planes; ++plane, source += layout.PlaneSize(source_size)) {
    for (std::int32_t y = down.count - 1; y >= 0; --y, destination += indexes_.size()) {
      const Tap tap = TapAt(down.SourceOf(y), source_size.height);
      const std::uint8_t* upper = source + (source_size.height - 1 - tap.index) * stride + first;
      if (pixel_for_pixel && tap.weight == 0) {
        std::copy_n(upper, count, destination);
        continue;
      }
      BlendRows(upper, tap.weight ? upper - stride : upper, tap.weight, {&blend_[first], with_neighbour});
      PairUp(&blend_[first], layout.channels, {&pairs_[first], count});
      BlendPairs(pairs_.data(), indexes_.data(), weights_, destination);
    }
  }
}

}  // namespace dynamic_operations
