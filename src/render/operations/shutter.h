#pragma once

#include "render/operations/overlay.h"

namespace NUV_image {

// The overlay planes that hide something in an image's current state, and so aren't shown as overlays.
struct BitmapShutters {
  ItemMask Others(ItemMask wanted) const { return {wanted.bits & ~planes.bits}; }

  ItemMask planes{0};
  platform::Color color = platform::kBlack;
};

BitmapShutters CollectBitmapPlanes(const TgbImageInstance& image);

// Makes a cell show the shutters of its image's current state. Geometric ones become the shutters of the
// image layer; bitmaps are painted into its picture, and leave no room for others.
class TgbImageOperationShutter final : public TgbImageOperationBasis {
 public:
  // After `SetUpCell` alone, bitmaps are passed over.
  bool SetUp(TgbImageInstance& image, TgbImageMatrixCell& cell,
             const TgbComDynamicOperationsClient& client) override {
    return TgbImageOperationBasis::SetUp(image, cell, client) && overlay_.SetUp(image, cell, client);
  }
  bool Run(const OperationParameters<OperationKind::kShutter>&) { return Render(image().view()); }

  // False when the cell has no picture.
  bool Render(const ViewSettings& view);

 private:
  void DrawGeometricShutters(const Placement& placement, TgbImageLayer& layer) const;

  TgbImageOperationOverlay overlay_;
};

}  // namespace NUV_image
