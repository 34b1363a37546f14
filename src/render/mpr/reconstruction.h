// Has the component cut the planes of a control out of its stack, into its buffers. These wait for the
// loader, and throw `std::bad_alloc`. After a failure the buffers concerned have no plane.
#pragma once

#include <span>

#include "mpr/views/control_basis.h"

namespace NUV_image {

// Whether an orthogonal view has none that is of its slab, and of the size that the volume now has.
bool LacksPlane(const TgbDrawMPRControlBasis& control, MprView view);

bool Reconstruct(TgbDrawMPRControlBasis& control, std::span<const MprView> views,
                 components::IMprOperations& operations);
bool ReconstructOblique(TgbDrawMPRControlBasis& control, const components::ObliquePlane& plane,
                        components::IObliqueOperations& operations);

}  // namespace NUV_image
