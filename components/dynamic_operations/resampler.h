#pragma once

#include <cstdint>
#include <vector>

#include "components/dynamic_operations/part.h"
#include "components/dynamic_operations/window_table.h"
#include "platform/drawing/area_means.h"

namespace dynamic_operations {

using platform::Stretch;

// Bilinear interpolation in 256ths of a pixel, and means where the result is smaller. Its memory is kept from
// call to call.
class Resampler {
 public:
  // What lies outside the source takes the nearest pixel.
  void Resample(const Layout& layout, const std::uint8_t* source, Size source_size, const Stretch& across,
                const Stretch& down, std::uint8_t* destination);
  // The same for samples that have yet to go through `window`. Only those that are in view do.
  void WindowAndResample(const Window& window, SampleType type, const Layout& layout,
                         const std::uint8_t* source, Size source_size, const Stretch& across,
                         const Stretch& down, std::uint8_t* destination);

 private:
  struct Range {
    std::int32_t first;
    std::int32_t count;
  };
  // A pixel of the source, and the share of the one after it.
  struct Tap {
    std::int32_t index;
    std::uint16_t weight;
  };

  // The taps of one axis, in rising order.
  struct Axis {
    void Plan(const Stretch& stretch, std::int32_t source_count);
    // From then on the taps are those of a source that has only the pixels that count.
    Range Crop();

    std::vector<Tap> taps;
  };

  void Interpolate(const Layout& layout, const std::uint8_t* source, Size source_size,
                   std::uint8_t* destination);
  void SpreadColumnsOverChannels(std::int32_t channels);

  Axis columns_;
  Axis rows_;
  WindowTable table_;
  std::vector<std::uint8_t> windowed_;
  // For each sample of a row of the result.
  std::vector<std::int32_t> indexes_;
  std::vector<std::uint16_t> weights_;
  // For each sample of a row of the source.
  std::vector<std::uint16_t> blend_;
  std::vector<std::uint32_t> pairs_;
};

}  // namespace dynamic_operations
