#pragma once

#include <cmath>
#include <cstdint>
#include <vector>

#include "components/dynamic_operations/part.h"
#include "components/dynamic_operations/window_table.h"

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
  // The same for samples that have yet to go through `table`. Only those that the result needs do: in a small
  // cell that is one of twenty.
  void WindowAndResample(const WindowTable& table, const Layout& layout, const std::uint8_t* source,
                         Size source_size, const Stretch& across, const Stretch& down,
                         std::uint8_t* destination);

 private:
  // A pixel of the source, and the share of the one after it.
  struct Tap {
    std::int32_t index;
    std::uint16_t weight;
  };

  // The taps of one axis, in rising order.
  struct Axis {
    void Plan(const Stretch& stretch, std::int32_t source_count);
    // Lists the pixels that count in `read`. From then on the taps are those of a source that has no others.
    void Condense();

    std::vector<Tap> taps;
    std::vector<std::int32_t> read;
  };

  void Interpolate(const Layout& layout, const std::uint8_t* source, Size source_size,
                   std::uint8_t* destination);
  void SpreadColumnsOverChannels(std::int32_t channels);

  Axis columns_;
  Axis rows_;
  // The samples of a row that are windowed, and the condensed source that they make.
  std::vector<std::int32_t> picks_;
  std::vector<std::uint8_t> windowed_;
  // For each sample of a row of the result.
  std::vector<std::int32_t> indexes_;
  std::vector<std::uint16_t> weights_;
  // For each sample of a row of the source.
  std::vector<std::uint16_t> blend_;
  std::vector<std::uint32_t> pairs_;
};

}  // namespace dynamic_operations
