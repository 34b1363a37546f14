#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "platform/geometry.h"
#include "platform/sample_type.h"

namespace platform {

// A stretch of one axis of a zoomed picture, counted from its left or its top.
struct Stretch {
  double factor;
  double first;  // in zoomed pixels; may lie outside the picture
  std::int32_t count;

  // Where the centre of its pixel `i` lies, in pixels of the source from that one's edge.
  double SourceOf(std::int32_t i) const { return (first + i + 0.5) / factor; }
};

// Makes a picture smaller. Each pixel of the result is the mean of all that it covers: no detail is lost
// between two of them. An axis with a factor above 1 is interpolated. What lies outside the source takes the
// nearest pixels.
class AreaMeans {
 public:
  // The channels of a pixel lie side by side.
  AreaMeans(Size source, std::int32_t channels, const Stretch& across, const Stretch& down);

  // What a thread needs to make rows. Each has room for one number more: colours are handled four at a time.
  struct Memory {
    std::vector<float> sums;
    std::vector<float> means;
  };
  Memory NewMemory() const {
    return {std::vector<float>(sums_size_), std::vector<float>(columns_.firsts.size() * channels_ + 1)};
  }

  std::size_t RowLength() const { return row_length_; }
  // Row `y` of the result, in `memory`. The rows of the source lie `stride` bytes apart. It is quickest in
  // the order in which they lie there.
  std::span<const float> Row(std::int32_t y, SampleType type, const std::uint8_t* top_row,
                             std::ptrdiff_t stride, Memory& memory) const;

 private:
  // What each pixel of one axis of the result is made of.
  struct Axis {
    Axis(const Stretch& stretch, std::int32_t source_count);

    std::vector<std::int32_t> firsts;  // pixels of the source
    std::int32_t neighbours = 0;       // that count from each of those on, some with a share of 0
    std::vector<float> shares;
  };

  Axis columns_;
  Axis rows_;
  std::size_t row_length_;
  std::int32_t channels_;
  std::int32_t start_;  // the first column that is read
  std::size_t read_;    // samples, from there on
  std::size_t sums_size_;
};

}  // namespace platform
