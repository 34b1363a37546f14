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

void Resampler::Axis::Plan(const Stretch& stretch, std::int32_t source_count) {
  taps.resize(stretch.count);
  for (std::int32_t i = 0; i < stretch.count; ++i) {
    const double centres = std::min<double>(source_count - 1, std::max(0.0, stretch.SourceOf(i) - 0.5));
    const auto steps = static_cast<std::int64_t>(centres * kWhole + 0.5);
    taps[i] = {static_cast<std::int32_t>(steps / kWhole), static_cast<std::uint16_t>(steps % kWhole)};
  }
}

void Resampler::Axis::Condense() {
  read.clear();
  for (Tap& tap : taps) {
    if (read.empty() || read.back() < tap.index) read.push_back(tap.index);
    if (tap.weight != 0 && read.back() == tap.index) read.push_back(tap.index + 1);
    tap.index = read.size() - (read.back() == tap.index ? 1 : 2);
  }
}

void Resampler::Resample(const Layout& layout, const std::uint8_t* source, Size source_size,
                         const Stretch& across, const Stretch& down, std::uint8_t* destination) {
  columns_.Plan(across, source_size.width);
  rows_.Plan(down, source_size.height);
  Interpolate(layout, source, source_size, destination);
}

void Resampler::WindowAndResample(const WindowTable& table, const Layout& layout, const std::uint8_t* source,
                                  Size source_size, const Stretch& across, const Stretch& down,
                                  std::uint8_t* destination) {
  columns_.Plan(across, source_size.width);
  columns_.Condense();
  rows_.Plan(down, source_size.height);
  rows_.Condense();
  picks_.clear();
  for (const std::int32_t column : columns_.read) {
    for (std::int32_t channel = 0; channel < layout.channels; ++channel)
      picks_.push_back(column * layout.channels + channel);
  }

  const Size condensed{platform::Saturate(columns_.read.size()), platform::Saturate(rows_.read.size())};
  windowed_.resize(layout.PictureSize(condensed));
  const std::size_t stride = layout.PlaneSize({source_size.width, 1}) * layout.source_bytes;
  const auto row = [&](std::int32_t y) { return source + (source_size.height - 1 - rows_.read[y]) * stride; };
  std::uint8_t* levels = windowed_.data();
  for (std::int32_t plane = 0; plane < layout.planes; ++plane, source += source_size.height * stride) {
    for (std::int32_t y = condensed.height - 1; y >= 0; --y, levels += picks_.size())
      table.Pick(row(y), row(std::max(y - 1, 0)), picks_, levels);
  }
  Interpolate(layout, windowed_.data(), condensed, destination);
}

void Resampler::SpreadColumnsOverChannels(std::int32_t channels) {
  indexes_.clear();
  weights_.clear();
  for (const Tap tap : columns_.taps) {
    for (std::int32_t channel = 0; channel < channels; ++channel) {
      indexes_.push_back(tap.index * channels + channel);
      weights_.push_back(tap.weight);
    }
  }
}

void Resampler::Interpolate(const Layout& layout, const std::uint8_t* source, Size source_size,
                            std::uint8_t* destination) {
  SpreadColumnsOverChannels(layout.channels);
  const std::size_t stride = layout.PlaneSize({source_size.width, 1});
  pairs_.resize(stride);
  blend_.resize(stride + layout.channels);  // the last pixel has a neighbour too, of weight 0
  const std::size_t first = indexes_.front(), count = indexes_.back() + 1 - first;
  const std::size_t with_neighbour = std::min(count + layout.channels, stride - first);
  const bool pixel_for_pixel =
      std::ranges::max(weights_) == 0 &&
      std::ranges::adjacent_find(indexes_, [](auto a, auto b) { return b != a + 1; }) == indexes_.end();

  for (std::int32_t plane = 0; plane < layout.planes; ++plane, source += layout.PlaneSize(source_size)) {
    for (std::int32_t y = rows_.taps.size() - 1; y >= 0; --y, destination += indexes_.size()) {
      const Tap tap = rows_.taps[y];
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
