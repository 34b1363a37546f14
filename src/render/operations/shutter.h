#pragma once

#include "render/operations/overlay.h"

namespace NUV_image {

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
  struct Bitmaps {
    ItemMask planes{0};
    platform::Color color = platform::kBlack;
  };

  Bitmaps CollectBitmapPlanes() const;
  void DrawGeometricShutters(const Placement& placement, TgbImageLayer& layer) const;

  TgbImageOperationOverlay overlay_;
};

}  // namespace NUV_image
