/*
 * Turns a rectangle, an ellipse or a polygon into runs of columns, row by row, and reduces the
 * samples under them to extremes, mean and standard deviation. The constructors do the geometry
 * and hand their runs to AddRun, which cuts them to the clip. Measure needs nothing but those
 * runs: it folds them into one Sums in whole numbers and turns to floating point only at the end.
 * SampleAt stands apart and reads a single sample, also from pixels with several channels.
 */
#include "display/instance/pixel_regions.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <limits>

#include "platform/wide_vectors.h"

namespace NUV_image {
namespace {

using platform::RealPoint;
using platform::RealRect;
using platform::Rect;
using platform::Truncate;

// The columns at which the outline enters and leaves, in order.
std::vector<std::int32_t> Crossings(std::span<const TgbRealValuePoint> vertices, double y) {
  std::vector<std::int32_t> columns;
  for (std::size_t i = 0; i < vertices.size(); ++i) {
    const TgbRealValuePoint from = vertices[i], to = vertices[(i + 1) % vertices.size()];
    // A vertex exactly at y counts as lying on the smaller side, so an outline passing through it
    // is counted once. A horizontal edge never passes this test, which also keeps the division
    // below from dividing by zero. As the outline closes, the number of crossings is even.
    if ((from.y <= y) != (to.y <= y)) {
      columns.push_back(Truncate(from.x + (y - from.y) * (to.x - from.x) / (to.y - from.y)));
    }
  }
  std::ranges::sort(columns);
  return columns;
}

struct Sums {
  // The limits start reversed, so that the first sample replaces both.
  std::int32_t lowest = std::numeric_limits<std::int32_t>::max();
  std::int32_t highest = std::numeric_limits<std::int32_t>::min();
  std::int64_t count = 0;
  std::int64_t sum = 0;
  std::int64_t squares = 0;
};

template <typename Sample>
Sums WithSamples(Sums sums, platform::Bytes run) {
  sums.count += run.size() / sizeof(Sample);
  for (std::size_t i = 0; i < run.size() / sizeof(Sample); ++i) {
    Sample sample;
    std::memcpy(&sample, run.data() + i * sizeof sample, sizeof sample);
    const std::int32_t value = sample;
    sums.lowest = std::min(sums.lowest, value);
    sums.highest = std::max(sums.highest, value);
    sums.sum += value;
    // The product is taken unsigned because 65535 squared is 4294836225, which fits 32 bits only
    // without a sign. Negative samples still come out right modulo 2^32: -1 gives 1.
    sums.squares += static_cast<std::uint32_t>(value) * value;
  }
  return sums;
}

// Every step of a drag comes here, over millions of pixels of a radiograph.
WITH_WIDE_VECTORS Sums WithRun(const Sums& sums, const FrameLayout& layout, platform::Bytes run) {
  if (layout.bits_allocated == 8)
    return layout.is_signed ? WithSamples<std::int8_t>(sums, run) : WithSamples<std::uint8_t>(sums, run);
  return layout.is_signed ? WithSamples<std::int16_t>(sums, run) : WithSamples<std::uint16_t>(sums, run);
}

}  // namespace

std::int32_t SampleAt(const FrameLayout& layout, platform::Bytes pixels, platform::Point pixel,
                      std::int32_t channel) {
  const std::size_t place = std::int64_t{pixel.y} * layout.size.width + pixel.x;
  // For a frame of 2 x 1 with three channels, channel 1 of pixel (1, 0) is at 1 * 2 + 1 = 3 when
  // planar, and at 1 * 3 + 1 = 4 when interleaved.
  const std::size_t index =
      layout.is_planar ? channel * layout.size.Area() + place : place * layout.samples_per_pixel + channel;
  if (layout.bits_allocated == 8)
    return layout.is_signed ? static_cast<std::int8_t>(pixels[index]) : pixels[index];
  const auto word = platform::Load<std::uint16_t>(&pixels[index * sizeof(std::uint16_t)]);
  return layout.is_signed ? static_cast<std::int16_t>(word) : word;
}

std::optional<RegionStatistics> TgbPixelDataFunctorBasis::Measure(const FrameLayout& layout,
                                                                  platform::Bytes pixels) const {
  if (runs_.empty()) return std::nullopt;
  const std::size_t sample_size = layout.bits_allocated / 8;
  Sums sums;
  for (const Run& run : runs_) {
    const std::size_t first = std::int64_t{run.row} * layout.size.width + run.first;
    sums = WithRun(sums, layout, pixels.subspan(first * sample_size, (run.end - run.first) * sample_size));
  }
  // The names bind in the order in which Sums declares its members, so that order must not change
  // alone.
  const auto [lowest, highest, count, sum, squares] = sums;
  const double mean = static_cast<double>(sum) / count;
  // First about a whole number beside the mean, which leaves no error of rounding to grow.
  const std::int64_t whole_mean = sum / count;
  // For 1, 2, 3, 4 the whole mean is 2 and this gives 30 - 2 * (20 - 8) = 6. The variance is then
  // 6 / 4 - 0.5 * 0.5 = 1.25.
  const auto squared_deviations = static_cast<double>(squares - whole_mean * (2 * sum - count * whole_mean));
  const double variance = squared_deviations / count - (mean - whole_mean) * (mean - whole_mean);
  return RegionStatistics{static_cast<double>(lowest), static_cast<double>(highest), mean,
                          std::sqrt(variance)};
}

void TgbPixelDataFunctorBasis::AddRun(std::int32_t row, std::int32_t first, std::int32_t end,
                                      const Rect& clip) {
  const Run run{row, std::max(first, clip.left), std::min(end, clip.right)};
  // Empty runs are never stored, so Measure can take an empty list to mean no pixel, and its count
  // is never zero.
  if (run.first < run.end) runs_.push_back(run);
}

TgbPixelDataFunctorRect::TgbPixelDataFunctorRect(const Rect& rect) {
  for (std::int32_t row = rect.top; row < rect.bottom; ++row) AddRun(row, rect.left, rect.right, rect);
}

TgbPixelDataFunctorEllipse::TgbPixelDataFunctorEllipse(const Rect& clip, const RealRect& bounds) {
  const RealPoint centre = bounds.centre();
  for (std::int32_t row = clip.top; row < clip.bottom; ++row) {
    const double height = (row + 0.5 - centre.y) / (bounds.height() / 2);
    // Written as a negation so that the NaN or infinity from bounds without height skips the row
    // too.
    if (!(std::abs(height) < 1)) continue;
    const double half = bounds.width() / 2 * std::sqrt(1 - height * height);
    // Both ends are the first column whose centre isn't left of the edge. With edges at 2.68 and
    // 5.32 the run is 3 up to 5, so columns 3 and 4.
    AddRun(row, Truncate(std::ceil(centre.x - half - 0.5)), Truncate(std::ceil(centre.x + half - 0.5)), clip);
  }
}

TgbPixelDataFunctorPolygon::TgbPixelDataFunctorPolygon(const Rect& clip,
                                                       std::span<const TgbRealValuePoint> vertices) {
  for (std::int32_t row = clip.top; row < clip.bottom; ++row) {
    const std::vector<std::int32_t> columns = Crossings(vertices, row);
    // Sorted crossings alternate between entering and leaving: 1, 2, 7, 9 gives the runs 1 to 2
    // and 7 to 9, and the gap stays out.
    for (std::size_t i = 0; i + 1 < columns.size(); i += 2) AddRun(row, columns[i], columns[i + 1], clip);
  }
}

}  // namespace NUV_image
