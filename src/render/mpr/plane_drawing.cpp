/*
 * Shows a reconstructed plane through the buffer operation, using a client for single 16-bit
 * samples that is created on the first SetUp and reused, in place of the one the caller passes.
 */
#include "render/mpr/plane_drawing.h"

#include <algorithm>

namespace NUV_image {

bool TgbImageOperationPlane::SetUp(TgbImageInstance& image, TgbImageMatrixCell& cell,
                                   const TgbComDynamicOperationsClient&) {
  if (!words_client_.GetInterface1()) {
    words_client_.Create(/*samples_per_pixel=*/1, /*bits_allocated=*/16, /*is_planar=*/false);
  }
  return TgbImageOperationBuffer::SetUp(image, cell, words_client_);
}

bool TgbImageOperationPlane::DrawPlane(const ReconstructedPlane& plane, const ViewSettings& view,
                                       const Placement& placement, TgbImageMatrixCell& target) {
  // The plane's own layout goes along, as it differs from that of the images.
  const GreyWindow window = view.window.Drawable();
  return ShowPicture({plane.bytes(), window, plane.layout()}, placement, view.inverted, target);
}

}  // namespace NUV_image
