#pragma once

#include "display/cells/magnifier.h"
#include "mpr/views/buffer.h"
#include "render/context.h"
#include "render/mpr/plane_drawing.h"
#include "render/operations/mask.h"

namespace NUV_image {

template <>
struct OperationParameters<OperationKind::kMagnifier> {
  LensSettings lens;
  platform::Point position;
  const TgbMPRBuffer* view = nullptr;  // in place of a frame, when the image is the control of the MPR views
};

// Renders what lies under a lens into the lens's cell, turned and mirrored as the picture was last drawn.
class TgbImageOperationMagnifier final : public TgbImageOperationPlane {
 public:
  bool SetUp(TgbImageInstance& image, TgbImageMatrixCell& cell,
             const TgbComDynamicOperationsClient& client) override;

  // After a failure the cell is as it was.
  bool Run(const OperationParameters<OperationKind::kMagnifier>& parameters);

 private:
  using Parameters = OperationParameters<OperationKind::kMagnifier>;

  bool RenderFrame(const Parameters& parameters);
  // These take pictures with a window.
  bool SubtractMask(ZoomSource& picture);
  bool Render(ZoomSource picture, const MeasuredView& shown, const Parameters& parameters);
  bool Place(platform::MutableBytes enlarged, const PictureMap& map, const platform::Rect& rect);

  TgbImageOperationMask mask_;
  std::vector<std::uint8_t> levels_;
  std::vector<std::uint8_t> enlarged_;
};

}  // namespace NUV_image
