#pragma once

#include "mpr/plane.h"
#include "render/operations/buffer.h"

namespace NUV_image {

// The base of the operations that show reconstructed planes.
class TgbImageOperationPlane : public TgbImageOperationBuffer {
 public:
  // Planes have 16 bits also where the images have 8, so it works with an object of its own.
  bool SetUp(TgbImageInstance& image, TgbImageMatrixCell& cell,
             const TgbComDynamicOperationsClient&) override;

 protected:
  // In the window and with the inversion of `view`. After a failure `target` keeps its picture.
  bool DrawPlane(const ReconstructedPlane& plane, const ViewSettings& view, const Placement& placement,
                 TgbImageMatrixCell& target);

 private:
  TgbComDynamicOperationsClient words_client_;
};

}  // namespace NUV_image
