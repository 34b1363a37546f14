#pragma once

#include "mpr/navigation/control.h"
#include "mpr/operations_clients.h"
#include "render/mpr/parameters.h"
#include "render/mpr/plane_drawing.h"

namespace NUV_image {

// Shows the chosen projection of a `TgbMPRNavigationControl`, and finds what lies under a point of it.
class TgbImageOperationMPRNavigation final : public TgbImageOperationPlane {
 public:
  // False also for an image that is no such control, and without the component that triangulates.
  bool SetUp(TgbImageInstance& image, TgbImageMatrixCell& cell,
             const TgbComDynamicOperationsClient& client) override;

  // False while that projection hasn't been computed. A failure leaves the control as it was.
  bool Run(const OperationParameters<OperationKind::kMPRNavigation>& parameters);

 private:
  bool Triangulate(const TgbObliqueBuffer& projection, platform::Point point);

  TgbMPRNavigationControl* control_ = nullptr;
  TgbComTriangulationOperationsClient triangulation_client_;
};

}  // namespace NUV_image
