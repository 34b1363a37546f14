#include "display/instance/pixel_regions.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <limits>

#include "platform/wide_vectors.h"

namespace NUV_image {
namespace {

using platform::Rect;
using platform::Truncate;

// The columns at which the outline enters and leaves, in order.
std::vector<std::int32_t> Crossings(std::span<const TgbRealValuePoint> vertices, double y) {
  std::vector<std::int32_t> columns;
  for (std::size_t i = 0; i < vertices.size(); ++i) {
    const TgbRealValuePoint from = vertices[i], to = vertices[(i + 1) % vertices.size()];
    if ((from.y <= y) != (to.y <= y)) {
      columns.push_back(Truncate(from.x + (y - from.y) * (to.x - from.x) / (to.y - from.y)));
    }
  }
  std::ranges::sort(columns);
  return columns;
}

struct Sums {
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
    sums.squares += static_cast<std::uint32_t>(value) * value;
  }
  return sums;
}

// Every step of a drag comes here, over millions of pixels of a radiograph.
WITH_WIDE_VECTORS Sums WithRun(const Sums& sums, const FrameLayout& layout, platform::Bytes run) {
  if (layout.bits_allocated == 8) return WithSamples<std::uint8_t>(sums, run);
  return layout.is_signed ? WithSamples<std::int16_t>(sums, run) : WithSamples<std::uint16_t>(sums, run);
}

}  // namespace

std::int32_t SampleAt(const FrameLayout& layout, platform::Bytes pixels, platform::Point pixel,
                      std::int32_t channel) {
  const std::size_t place = std::int64_t{pixel.y} * layout.size.width + pixel.x;
  const std::size_t index =
      layout.is_planar ? channel * layout.size.Area() + place : place * layout.samples_per_pixel + channel;
  if (layout.bits_allocated == 8) return pixels[index];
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
  const auto [lowest, highest, count, sum, squares] = sums;
  const std::int64_t whole_mean = sum / count;
  const auto squared_deviations = static_cast<double>(squares - whole_mean * (2 * sum - count * whole_mean));
  return RegionStatistics{static_cast<double>(lowest), static_cast<double>(highest),
                          static_cast<double>(sum) / count, std::sqrt(squared_deviations / count)};
}

void TgbPixelDataFunctorBasis::AddRun(std::int32_t row, std::int32_t first, std::int32_t end,
                                      const Rect& clip) {
  const Run run{row, std::max(first, clip.left), std::min(end, clip.right)};
  if (run.first < run.end) runs_.push_back(run);
}

TgbPixelDataFunctorRect::TgbPixelDataFunctorRect(const Rect& rect) {
  for (std::int32_t row = rect.top; row < rect.bottom; ++row) AddRun(row, rect.left, rect.right, rect);
}

TgbPixelDataFunctorEllipse::TgbPixelDataFunctorEllipse(const Rect& clip, const Rect& bounds) {
  const double half_width = bounds.width() / 2, half_height = bounds.height() / 2;
  if (half_width <= 0 || half_height <= 0) return;
  const double centre_x = bounds.left + half_width, centre_y = bounds.top + half_height;
  const Rect region = clip.Intersection(bounds);
  for (std::int32_t row = region.top; row < region.bottom; ++row) {
    const double y = row - centre_y;
    const double half =
        std::trunc(std::sqrt((y + half_height) * (half_height - y)) * (half_width / half_height));
    AddRun(row, Truncate(centre_x - half), Truncate(centre_x + half), region);
  }
}

TgbPixelDataFunctorPolygon::TgbPixelDataFunctorPolygon(const Rect& clip, const Rect& bounds,
                                                       std::span<const TgbRealValuePoint> vertices) {
  const Rect region = clip.Intersection(bounds);
  for (std::int32_t row = region.top; row < region.bottom; ++row) {
    const std::vector<std::int32_t> columns = Crossings(vertices, row);
    for (std::size_t i = 0; i + 1 < columns.size(); i += 2) AddRun(row, columns[i], columns[i + 1], region);
  }
}

}  // namespace NUV_image
