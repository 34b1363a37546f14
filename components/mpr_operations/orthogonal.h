// The three views that lie across the axes of a volume.
#pragma once

#include <cstdint>

#include "components/sampling/volume.h"
#include "include/components/mpr_operations.h"
#include "platform/geometry.h"

namespace mpr_operations {

struct ViewAxes {
  sampling::Axis right;
  sampling::Axis vertical;
  sampling::Axis across;
};

inline constexpr ViewAxes kViews[] = {{sampling::kX, sampling::kY, sampling::kZ},
                                      {sampling::kX, sampling::kZ, sampling::kY},
                                      {sampling::kY, sampling::kZ, sampling::kX}};

inline platform::Size SizeOf(const sampling::Volume& volume, const ViewAxes& view) {
  return {volume.size()[view.right], volume.size()[view.vertical]};
}

// Fills `output` on all cores. In memory the vertical axis runs backward.
void CutView(const sampling::Volume& volume, const ViewAxes& view, components::Slab slab,
             std::uint16_t* output);

}  // namespace mpr_operations
