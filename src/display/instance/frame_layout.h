#pragma once

#include <cstddef>
#include <cstdint>

#include "platform/geometry.h"

namespace NUV_image {

// How the samples of a picture lie in memory: rows without padding, the bottom row first.
struct FrameLayout {
  platform::Size size;
  std::int32_t samples_per_pixel = 1;  // 1, or red, green and blue
  std::int32_t bits_allocated = 8;     // 8 or 16
  bool is_signed = false;              // those of a frame only if they are words
  bool is_planar = false;              // one colour after another

  std::size_t SampleCount() const { return size.Area() * samples_per_pixel; }
  std::size_t ByteCount() const { return SampleCount() * (bits_allocated / 8); }

  friend bool operator==(const FrameLayout&, const FrameLayout&) = default;
};

}  // namespace NUV_image
