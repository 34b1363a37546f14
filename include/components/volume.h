// A stack of frames as a volume, for the components that cut planes out of it.
#pragma once

#include <cstdint>
#include <optional>

#include "include/components/vector.h"

namespace components {

// What a pixel shows of the voxels that lie behind each other in a slab.
enum class SlabMode : std::uint8_t { kMiddle, kMinimum, kMean, kMaximum };

// Slices that don't lie straight above each other, as those of a tilted gantry: they slide along x and y
// through a volume that is larger than they are.
struct SlidingSlices {
  std::int32_t columns = 0;
  std::int32_t rows = 0;
  // In mm: where the first voxel of the lowest slice lies from the volume's, and from a slice to the next.
  Vector first{};
  Vector step{};
};

// x runs along a row, y down the picture, z up the table of slices. The planes that are cut from it have
// samples of 16 bits, signed as the volume's, and rows without padding.
struct VolumeDescription {
  // Borrowed: `count` frames, each bottom row first, or null where one is missing.
  const void* const* slices = nullptr;
  SlabMode mode = SlabMode::kMean;
  // Of the volume, and so of its slices unless they slide. Each from 1 to 32767.
  std::int32_t columns = 0;
  std::int32_t rows = 0;
  std::int32_t count = 0;
  // Only grey volumes of 8 or 16 bits are taken. Bytes count as unsigned.
  std::int32_t samples_per_pixel = 1;
  std::int32_t bits_allocated = 16;
  bool is_signed = false;
  // mm along x, y and z; 0 counts as 1.
  double column_spacing = 1;
  double row_spacing = 1;
  double slice_spacing = 1;
  // For pixels that have no voxel to show.
  std::int32_t fill = 0;
  std::optional<SlidingSlices> sliding{};
};

}  // namespace components
