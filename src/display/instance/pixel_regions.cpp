#include "display/instance/pixel_regions.h"

#include <algorithm>
#include <cmath>
#include <limits>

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
  std::int64_t lowest = std::numeric_limits<std::int32_t>::max(), highest = -lowest;
  std::int64_t count = 0, sum = 0, squares = 0;
  for (const Run& run : runs_) {
    count += run.end - run.first;
    for (std::int32_t column = run.first; column < run.end; ++column) {
      const std::int64_t value = SampleAt(layout, pixels, {column, run.row});
      lowest = std::min(lowest, value);
      highest = std::max(highest, value);
      sum += value;
      squares += value * value;
    }
  }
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
