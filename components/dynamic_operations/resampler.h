#pragma once

#include <cmath>
#include <cstdint>
#include <vector>

#include "components/dynamic_operations/part.h"

namespace dynamic_operations {

inline bool IsUsableFactor(double factor) { return std::isfinite(factor) && factor > 0; }

// A stretch of one axis of a zoomed image, counted from its left or its top.
struct Stretch {
  double factor;
  double first;  // in zoomed pixels; may lie outside the image
  std::int32_t count;

  // Where the centre of its pixel `i` lies, in pixels of the source from that one's edge.
  double SourceOf(std::int32_t i) const { return (first + i + 0.5) / factor; }
};

// Bilinear interpolation in 256ths of a pixel. Its memory is kept from call to call.
class Resampler {
 public:
  // What lies outside the source takes the nearest pixel.
  void Resample(const Layout& layout, const std::uint8_t* source, Size source_size, const Stretch& across,
                const Stretch& down, std::uint8_t* destination);

  // A pixel of the source, and the share of the one after it.
  struct Tap {
    std::int32_t index;
    std::uint16_t weight;
  };
  static Tap TapAt(double position, std::int32_t source_count);

 private:
  void PlanColumns(const Stretch& across, std::int32_t source_width, std::int32_t channels);

  // For each sample of a row of the result.
  std::vector<std::int32_t> indexes_;
  std::vector<std::uint16_t> weights_;
  // For each sample of a row of the source.
  std::vector<std::uint16_t> blend_;
  std::vector<std::uint32_t> pairs_;
};

}  // namespace dynamic_operations
