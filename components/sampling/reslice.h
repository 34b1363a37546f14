#pragma once

#include <cstdint>

#include "components/sampling/volume.h"
#include "platform/geometry.h"

namespace sampling {

// A grid of pixels anywhere in space, in mm, and the slab of which it is the middle.
struct Plane {
  platform::Size size;
  Vector first;        // the pixel that comes first in memory
  Vector next_column;  // from a pixel to the one after it
  Vector next_row;
  Vector normal;  // of length 1
  double thickness = 0;
};

// The layers of a slab lie one voxel apart, as many as come nearest to its thickness, evenly about its
// middle.
struct Layers {
  Layers(const Volume& volume, const Plane& plane);

  std::int32_t count;  // at least 1
  Vector step;         // mm
};

// Fills `output` on all cores, by the volume's mode. Each point of a layer is interpolated between the eight
// nearest voxels, and left out when it lies beyond the centres of the outermost voxels or needs a missing
// slice. A pixel without any point gets the volume's fill value.
void Reslice(const Volume& volume, const Plane& plane, std::uint16_t* output);

}  // namespace sampling
