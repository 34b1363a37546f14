#pragma once

#include <cstdint>

#include "stack/images/snapshots.h"

namespace ndl {

// Zero bytes behind a frame, so that a loop over it may read whole words past its end.
inline constexpr std::uint64_t kFrameTail = 8;

inline std::uint64_t SegmentSize(const TanDICOMImageViewImagePixelMacro& set) {
  return set.FrameByteCount() + kFrameTail;
}

// How the samples of a frame lie in memory.
struct SampleLayout {
  // In the pool, where the indices of a palette have become its colours.
  static SampleLayout InPool(const TanDICOMImageViewImagePixelMacro& set) {
    if (set.IsPalette()) return {set.columns, set.rows, 3, 8, true};
    return {set.columns, set.rows, set.samplesPerPixel, set.bitsAllocated, set.IsHeldInPlanes()};
  }

  bool IsColour() const { return samples_per_pixel == 3; }
  std::size_t PixelSize() const { return samples_per_pixel * bits_allocated / 8; }
  std::size_t ByteCount() const { return PixelSize() * columns * rows; }

  std::int32_t columns;
  std::int32_t rows;
  std::int32_t samples_per_pixel;
  std::int32_t bits_allocated;
  bool planar;
};

}  // namespace ndl
