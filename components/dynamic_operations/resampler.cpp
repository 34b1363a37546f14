// A row of the result is made in three passes that the compiler vectorises, which is three times as fast as
// one that does it all: look at bench_rendering after a change.
#include "components/dynamic_operations/resampler.h"

#include <algorithm>
#include <span>

#include "platform/wide_vectors.h"

namespace dynamic_operations {
namespace {

// Weights are 256ths. A blend of two bytes is then at most 255 * 256 = 65280, which still fits
// into 16 bits.
constexpr std::uint32_t kWhole = 256;
constexpr float kWhite = 255;

WITH_WIDE_VECTORS void BlendRows(const std::uint8_t* upper, const std::uint8_t* lower, std::uint16_t weight,
                                 std::span<std::uint16_t> blend) {
  for (std::size_t i = 0; i < blend.size(); ++i) blend[i] = upper[i] * (kWhole - weight) + lower[i] * weight;
}

// Each sample, and above it the same one of the next pixel.
WITH_WIDE_VECTORS void PairUp(const std::uint16_t* blend, std::size_t channels,
                              std::span<std::uint32_t> pairs) {
  // Reads one pixel beyond the last pair, so blend has to be longer than pairs by `channels`.
  for (std::size_t i = 0; i < pairs.size(); ++i)
    pairs[i] = blend[i] | std::uint32_t{blend[i + channels]} << 16;
}

WITH_WIDE_VECTORS void BlendPairs(const std::uint32_t* pairs, const std::int32_t* indexes,
                                  std::span<const std::uint16_t> weights, std::uint8_t* __restrict out) {
  for (std::size_t i = 0; i < weights.size(); ++i) {
    // One indexed read brings both neighbours. When right is smaller than left the difference
    // wraps around, but so does the sum, and the total is correct again. For 160 and 240 at weight
    // 64 it comes to 180.
    const std::uint32_t pair = pairs[indexes[i]], left = pair & 0xFFFF, right = pair >> 16;
    out[i] = (left * kWhole + (right - left) * weights[i] + kWhole * kWhole / 2) / (kWhole * kWhole);
  }
}

WITH_WIDE_VECTORS void ToLevels(std::span<const float> means, const Window& window,
                                std::uint8_t* __restrict levels) {
  const float low = window.centre - window.width / 2, step = kWhite / window.width;
  // The clamp comes before the conversion, because a float that doesn't fit an integer has no
  // defined result. With centre 100 and width 150, low is 25 and step 1.7, so a mean of 45 gives
  // 34.5 and is cut to 34.
  for (std::size_t i = 0; i < means.size(); ++i)
    levels[i] = static_cast<std::int32_t>(std::min(kWhite, std::max(0.0f, (means[i] - low) * step + 0.5f)));
}

// The window is applied to the means.
void Shrink(const Window& window, SampleType type, const Layout& layout, const std::uint8_t* source,
            Size source_size, const Stretch& across, const Stretch& down, std::uint8_t* destination) {
  const platform::AreaMeans means(source_size, layout.channels, across, down);
  // In bytes, and signed because it is negated below to walk from the top row, which is stored
  // last, to the bottom one.
  const std::ptrdiff_t stride = layout.PlaneSize({source_size.width, 1}) * platform::SizeOf(type);
  auto memory = means.NewMemory();
  for (std::int32_t plane = 0; plane < layout.planes; ++plane) {
    // Now points to the end of this plane, which is where its top row ends and the next plane
    // begins.
    source += source_size.height * stride;
    for (std::int32_t y = down.count - 1; y >= 0; --y, destination += means.RowLength())
      ToLevels(means.Row(y, type, source - stride, -stride, memory), window, destination);
  }
}

}  // namespace

void Resampler::Axis::Plan(const Stretch& stretch, std::int32_t source_count) {
  taps.resize(stretch.count);
  for (std::int32_t i = 0; i < stretch.count; ++i) {
    // Pixel k has its centre at k + 0.5, hence the 0.5. Position 1.25 gives 0.75, which is 192
    // steps: index 0, weight 192. The limits make outside positions take the edge pixel, and the
    // last pixel gets weight 0, so that no neighbour beyond it is needed.
    const double centres = std::min<double>(source_count - 1, std::max(0.0, stretch.SourceOf(i) - 0.5));
    const auto steps = static_cast<std::int64_t>(centres * kWhole + 0.5);
    taps[i] = {static_cast<std::int32_t>(steps / kWhole), static_cast<std::uint16_t>(steps % kWhole)};
  }
}

Resampler::Range Resampler::Axis::Crop() {
  // The taps rise and must not be empty, so the first and the last bound what is read. Taps from 3
  // to 7 with a weight on the last need pixels 3 to 8: first 3, count 6.
  const std::int32_t first = taps.front().index, end = taps.back().index + (taps.back().weight ? 2 : 1);
  for (Tap& tap : taps) tap.index -= first;
  return {first, end - first};
}

void Resampler::Resample(const Layout& layout, const std::uint8_t* source, Size source_size,
                         const Stretch& across, const Stretch& down, std::uint8_t* destination) {
  // One factor below 1 is enough to send both axes through the means. The window of all levels
  // only rounds them.
  if (across.factor < 1 || down.factor < 1) {
    Shrink(kAllLevels, SampleType::kByte, layout, source, source_size, across, down, destination);
    return;
  }
  columns_.Plan(across, source_size.width);
  rows_.Plan(down, source_size.height);
  Interpolate(layout, source, source_size, destination);
}

void Resampler::WindowAndResample(const Window& window, SampleType type, const Layout& layout,
                                  const std::uint8_t* source, Size source_size, const Stretch& across,
                                  const Stretch& down, std::uint8_t* destination) {
  if (across.factor < 1 || down.factor < 1) {
    Shrink(window, type, layout, source, source_size, across, down, destination);
    return;
  }
  table_.Set(window, type);
  columns_.Plan(across, source_size.width);
  rows_.Plan(down, source_size.height);
  // Cropping also shifts the taps, so from here on they fit only the cropped copy in windowed_,
  // not the source.
  const Range columns = columns_.Crop(), rows = rows_.Crop();
  const Size cropped{columns.count, rows.count};
  windowed_.resize(layout.PictureSize(cropped));
  const std::size_t width = layout.PlaneSize({columns.count, 1});
  std::uint8_t* levels = windowed_.data();
  for (std::int32_t plane = 0; plane < layout.planes; ++plane) {
    for (std::int32_t y = rows.first + rows.count - 1; y >= rows.first; --y, levels += width) {
      // The row's place in storage, where planes follow each other and y counts from the top. With
      // 4 rows, y = 0 of plane 1 is row 4 + 3 = 7, the last of that plane.
      const std::size_t row = plane * source_size.height + source_size.height - 1 - y;
      const std::size_t first = layout.PlaneSize({1, 1}) * (row * source_size.width + columns.first);
      table_.Apply(source + first * layout.source_bytes, width, levels);
    }
  }
  Interpolate(layout, windowed_.data(), cropped, destination);
}

void Resampler::SpreadColumnsOverChannels(std::int32_t channels) {
  indexes_.clear();
  weights_.clear();
  for (const Tap tap : columns_.taps) {
    for (std::int32_t channel = 0; channel < channels; ++channel) {
      // With 3 channels, pixel 2 becomes the samples 6, 7 and 8, with the same weight for each.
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
  // Limits the work to the part of the row that the taps use. The front index is the smallest and
  // the back one the largest, even when pixels repeat.
  const std::size_t first = indexes_.front(), count = indexes_.back() + 1 - first;
  // Includes the right neighbour of the last pixel, except where the row ends; there the weight is
  // 0 and the value doesn't matter.
  const std::size_t with_neighbour = std::min(count + layout.channels, stride - first);
  // True when each sample of the result is the next one of the source. A row that needs no
  // blending either can then be copied.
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
      // The row below lies one stride earlier in memory. For the bottom row that would be before
      // the buffer, so weight 0 passes the same row twice.
      BlendRows(upper, tap.weight ? upper - stride : upper, tap.weight, {&blend_[first], with_neighbour});
      PairUp(&blend_[first], layout.channels, {&pairs_[first], count});
      BlendPairs(pairs_.data(), indexes_.data(), weights_, destination);
    }
  }
}

}  // namespace dynamic_operations
