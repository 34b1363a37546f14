// Both passes are written so that the compiler makes vectors of them: look at bench_rendering after a change.
#include "platform/drawing/area_means.h"

#include <algorithm>
#include <cmath>

#include "platform/wide_vectors.h"

namespace platform {
namespace {

// So many neighbours are added up at a time.
constexpr std::int32_t kStep = 4;

// What a pixel covers along one axis of the source.
struct Cover {
  std::int32_t First() const { return Truncate(begin); }
  std::int32_t End() const { return Truncate(std::ceil(end)); }
  float ShareOf(std::int32_t pixel) const {
    const double covered = std::min(end, pixel + 1.0) - std::max<double>(begin, pixel);
    return std::max(0.0, covered) / (end - begin);
  }

  double begin;
  double end;
};

WITH_WIDE_VECTORS void AddRow(SampleType type, const std::uint8_t* row, float share, std::size_t count,
                              float* __restrict sums) {
  WithType(type, [=]<typename T>(T) {
    for (std::size_t i = 0; i < count; ++i) sums[i] += SampleAt<T>(row, i) * share;
  });
}

template <int kChannels>
float MeanOf(const float* pixels, const float* shares, std::int32_t neighbours) {
  float sums[kStep] = {};
  for (std::int32_t k = 0; k < neighbours; k += kStep) {
    for (std::int32_t i = 0; i < kStep; ++i) sums[i] += pixels[(k + i) * kChannels] * shares[k + i];
  }
  return (sums[0] + sums[1]) + (sums[2] + sums[3]);
}

template <int kChannels>
void MeansOf(const float* row, std::span<const std::int32_t> firsts, const float* shares,
             std::int32_t neighbours, float* __restrict means) {
  for (const std::int32_t first : firsts) {
    for (int channel = 0; channel < kChannels; ++channel)
      *means++ = MeanOf<kChannels>(row + first * kChannels + channel, shares, neighbours);
    shares += neighbours;
  }
}

}  // namespace

AreaMeans::Axis::Axis(const Stretch& stretch, std::int32_t source_count) {
  // A mean over the width of one pixel of the source is the same as interpolation.
  const double half = std::max(1.0, 1 / stretch.factor) / 2, edge = source_count;
  std::vector<Cover> covers;
  for (std::int32_t i = 0; i < stretch.count; ++i) {
    const double centre = stretch.SourceOf(i);
    // The last pixel also has what is left over at the edge.
    const double end = stretch.SourceOf(i + 1) > edge ? edge : centre + half;
    covers.push_back({std::clamp(centre - half, 0.0, edge - 1), std::clamp(end, 1.0, edge)});
    neighbours = std::max(neighbours, covers.back().End() - covers.back().First());
  }
  neighbours = (neighbours + kStep - 1) / kStep * kStep;
  for (const Cover& cover : covers) {
    firsts.push_back(cover.First());
    for (std::int32_t k = 0; k < neighbours; ++k) shares.push_back(cover.ShareOf(cover.First() + k));
  }
}

AreaMeans::AreaMeans(Size source, std::int32_t channels, const Stretch& across, const Stretch& down)
    : columns_(across, source.width), rows_(down, source.height), channels_(channels) {
  // Of each row only what is in view is read. Beyond the source lie zeros, whose share is 0.
  start_ = columns_.firsts.front();
  const std::int32_t width = columns_.firsts.back() + columns_.neighbours - start_;
  read_ = std::size_t{1} * std::min(width, source.width - start_) * channels;
  for (std::int32_t& first : columns_.firsts) first -= start_;
  sums_size_ = std::size_t{1} * width * channels;
}

std::span<const float> AreaMeans::Row(std::int32_t y, SampleType type, const std::uint8_t* top_row,
                                      std::ptrdiff_t stride, Memory& memory) const {
  auto& [sums, means] = memory;
  std::fill_n(sums.begin(), read_, 0);
  top_row += start_ * channels_ * SizeOf(type);
  // The processor foresees the next row only in the order of the memory.
  for (std::int32_t i = 0; i < rows_.neighbours; ++i) {
    const std::int32_t k = stride > 0 ? i : rows_.neighbours - 1 - i;
    if (const float share = rows_.shares[std::size_t{1} * y * rows_.neighbours + k])
      AddRow(type, top_row + (rows_.firsts[y] + k) * stride, share, read_, sums.data());
  }
  const auto means_of = channels_ == 1 ? MeansOf<1> : MeansOf<3>;
  means_of(sums.data(), columns_.firsts, columns_.shares.data(), columns_.neighbours, means.data());
  return means;
}

}  // namespace platform
