// Both passes are written so that the compiler makes vectors of them: look at bench_rendering after a change.
#include "platform/drawing/area_means.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <utility>

#include "platform/wide_vectors.h"

namespace platform {
namespace {

// So many rows, neighbours or pixels are worked on at a time.
constexpr std::int32_t kStep = 4;

std::int32_t RoundUp(std::int32_t count) { return (count + kStep - 1) / kStep * kStep; }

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

struct WeightedRow {
  const std::uint8_t* samples;
  float share;
};

// Up to `kStep` rows at a time: the sums then go to the memory and back only once.
WITH_WIDE_VECTORS void AddRows(SampleType type, std::span<const WeightedRow> rows, std::size_t length,
                               float* __restrict sums) {
  WithType(type, [=]<typename T>(T) {
    const auto add = [=](auto... row) {
      for (std::size_t i = 0; i < length; ++i) sums[i] += ((SampleAt<T>(row.samples, i) * row.share) + ...);
    };
    switch (rows.size()) {
      case 1:
        return add(rows[0]);
      case 2:
        return add(rows[0], rows[1]);
      case 3:
        return add(rows[0], rows[1], rows[2]);
      default:
        return add(rows[0], rows[1], rows[2], rows[3]);
    }
  });
}

using Four = float __attribute__((vector_size(kStep * sizeof(float))));

Four Load(const float* numbers) {
  Four four;
  std::memcpy(&four, numbers, sizeof(four));
  return four;
}

// The sums of all that the four hold.
Four SumsOf(Four a, Four b, Four c, Four d) {
  const Four ab = __builtin_shufflevector(a, b, 0, 4, 1, 5) + __builtin_shufflevector(a, b, 2, 6, 3, 7);
  const Four cd = __builtin_shufflevector(c, d, 0, 4, 1, 5) + __builtin_shufflevector(c, d, 2, 6, 3, 7);
  return __builtin_shufflevector(ab, cd, 0, 1, 4, 5) + __builtin_shufflevector(ab, cd, 2, 3, 6, 7);
}

void MeansOfGrey(const float* row, std::span<const std::int32_t> firsts, const float* shares,
                 std::int32_t neighbours, float* __restrict means) {
  for (std::size_t i = 0; i < firsts.size(); i += kStep, shares += kStep * neighbours) {
    Four sums[kStep] = {};
    for (std::int32_t k = 0; k < neighbours; k += kStep) {
      for (std::int32_t pixel = 0; pixel < kStep; ++pixel)
        sums[pixel] += Load(row + firsts[i + pixel] + k) * Load(shares + pixel * neighbours + k);
    }
    const Four four = SumsOf(sums[0], sums[1], sums[2], sums[3]);
    std::memcpy(means + i, &four, sizeof(four));
  }
}

// The fourth number of each pixel is the next one's first.
void MeansOfColours(const float* row, std::span<const std::int32_t> firsts, const float* shares,
                    std::int32_t neighbours, float* __restrict means) {
  for (std::size_t i = 0; i < firsts.size(); ++i, shares += neighbours) {
    Four sums = {};
    for (std::int32_t k = 0; k < neighbours; ++k) sums += Load(row + 3 * (firsts[i] + k)) * shares[k];
    std::memcpy(means + 3 * i, &sums, sizeof(sums));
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
  neighbours = RoundUp(neighbours);
  covers.resize(RoundUp(stretch.count), covers.back());
  for (const Cover& cover : covers) {
    firsts.push_back(cover.First());
    for (std::int32_t k = 0; k < neighbours; ++k) shares.push_back(cover.ShareOf(cover.First() + k));
  }
}

AreaMeans::AreaMeans(Size source, std::int32_t channels, const Stretch& across, const Stretch& down)
    : columns_(across, source.width),
      rows_(down, source.height),
      row_length_(std::size_t{1} * across.count * channels),
      channels_(channels) {
  // Of each row only what is in view is read. Beyond the source lie zeros, whose share is 0.
  start_ = columns_.firsts.front();
  const std::int32_t width = columns_.firsts.back() + columns_.neighbours - start_;
  read_ = std::size_t{1} * std::min(width, source.width - start_) * channels;
  for (std::int32_t& first : columns_.firsts) first -= start_;
  sums_size_ = std::size_t{1} * width * channels + 1;
}

std::span<const float> AreaMeans::Row(std::int32_t y, SampleType type, const std::uint8_t* top_row,
                                      std::ptrdiff_t stride, Memory& memory) const {
  auto& [sums, means] = memory;
  std::fill_n(sums.begin(), read_, 0);
  top_row += start_ * channels_ * SizeOf(type);
  std::array<WeightedRow, kStep> rows;
  std::size_t count = 0;
  for (std::int32_t k = 0; k < rows_.neighbours; ++k) {
    const float share = rows_.shares[std::size_t{1} * y * rows_.neighbours + k];
    if (share > 0) rows[count++] = {top_row + (rows_.firsts[y] + k) * stride, share};
    if (count == rows.size() || (count > 0 && k + 1 == rows_.neighbours))
      AddRows(type, {rows.data(), std::exchange(count, 0)}, read_, sums.data());
  }
  const auto means_of = channels_ == 1 ? MeansOfGrey : MeansOfColours;
  means_of(sums.data(), columns_.firsts, columns_.shares.data(), columns_.neighbours, means.data());
  return {means.data(), RowLength()};
}

}  // namespace platform
