/*
 * Resizes a picture by a zoom factor. The new size is settled first, an unchanged or empty result
 * returns early, and a picture that loses pixels along either side goes to ShrinkFrame. Otherwise
 * one tap is worked out for each new column and each new row, and every new sample is blended from
 * four old ones, plane after plane.
 */
#include "export/pixels/zoom.h"

#include "render/kernels/shrinking.h"

namespace NUV_image {
namespace {

using platform::Size;

constexpr std::int32_t kWholeWeight = 64;

// Between which two samples a new one lies.
struct Tap {
  std::int32_t Mix(std::int32_t first, std::int32_t second) const {
    return first + (second - first) * weight / kWholeWeight;
  }

  std::ptrdiff_t before;
  std::ptrdiff_t after;
  std::int32_t weight;
};

// `stride` samples lie between two of the `count` that the source has.
std::vector<Tap> MakeTaps(std::int32_t count, std::int32_t new_count, double ratio, std::ptrdiff_t stride) {
  std::vector<Tap> taps;
  for (std::int32_t i = 0; i < new_count; ++i) {
    // From 3 samples to 5 the ratio is 2, so new sample 3 lies at 1.5: index 1, weight 32, halfway
    // to sample 2. A ratio of 0 repeats the first sample.
    const double place = ratio > 0 ? i / ratio : 0;
    // Both neighbours stop at the last sample, so no tap reads past the source.
    const std::int32_t index = std::min(platform::Truncate(place), count - 1);
    taps.push_back({index * stride, std::min(index + 1, count - 1) * stride,
                    platform::Truncate((place - index) * kWholeWeight)});
  }
  return taps;
}

template <typename Sample>
Sample* ZoomRow(const Sample* plane, Tap row, std::span<const Tap> columns, std::int32_t channels,
                Sample* out) {
  for (const Tap column : columns) {
    for (std::int32_t channel = 0; channel < channels; ++channel) {
      const Sample *upper = plane + row.before + channel, *lower = plane + row.after + channel;
      *out++ = row.Mix(column.Mix(upper[column.before], upper[column.after]),
                       column.Mix(lower[column.before], lower[column.after]));
    }
  }
  return out;
}

}  // namespace

Size TgbImageRowZoom::GetZoomedSize(Size size, TgbRealValuePoint zoom) {
  const auto [width, height] = TgbRealValuePoint{size.width * zoom.x, size.height * zoom.y}.Rounded();
  return {width, height};
}

TgbRealValuePoint TgbImageRowZoom::GetScaleRatios(Size from, Size to) {
  const auto ratio = [](double count, double new_count) {
    // Gaps are compared, not samples, which keeps the ends in place: 4 samples to 7 is 6 / 3 = 2.
    return count > 1 ? (new_count - 1) / (count - 1) : 0;
  };
  return {ratio(from.width, to.width), ratio(from.height, to.height)};
}

Picture TgbImageRowZoom::Zoom(Picture source, TgbRealValuePoint zoom) {
  const Size from = source.size(), to = GetZoomedSize(from, zoom);
  if (to == from) return source;
  Picture zoomed = source.Blank(to);
  if (to.IsEmpty()) return zoomed;
  if (to.width < from.width || to.height < from.height) {
    ShrinkFrame(source.layout(), source.bytes(), to, zoomed.bytes());
    return zoomed;
  }

  const TgbRealValuePoint ratios = GetScaleRatios(from, to);
  const std::int32_t channels = source.SamplesPerPlanePixel();
  const std::ptrdiff_t row_length = from.width * channels, last_row = (from.height - 1) * row_length;
  const std::vector<Tap> columns = MakeTaps(from.width, to.width, ratios.x, channels);
  std::vector<Tap> rows = MakeTaps(from.height, to.height, ratios.y, row_length);
  // Rounding in the division can leave the last place just short of the last row, which would mix
  // in 1/64 of the row above.
  rows.back() = {last_row, last_row, 0};

  source.VisitSamples([&]<typename Sample>(std::span<Sample> samples) {
    Sample* out = zoomed.Samples<Sample>().data();
    for (std::int32_t plane = 0; plane < source.PlaneCount(); ++plane) {
      // `out` runs on through rows and planes, so both loops must keep the order in which the
      // picture stores them.
      for (const Tap row : rows) out = ZoomRow(&samples[plane * from.Area()], row, columns, channels, out);
    }
  });
  return zoomed;
}

}  // namespace NUV_image
