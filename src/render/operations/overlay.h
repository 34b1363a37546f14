#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "render/kernels/masks.h"
#include "render/operations/buffer.h"
#include "render/parameters.h"

namespace NUV_image {

// Paints the overlays of an image's current state into the picture in its cell. Graphics take the colour. Of
// regions the outline takes it, or else all outside them turns black, as the module says.
class TgbImageOperationOverlay final : public TgbImageOperationBuffer {
 public:
  // Leaves out the planes that are shutters.
  bool Run(const OperationParameters<OperationKind::kOverlay>& parameters);

  // A plane goes by the number of its group, or by its position when it has none. False when there is
  // something to paint, and the cell has no picture of the image's present view.
  bool Render(ItemMask planes, platform::Color color);

  // For those who paint elsewhere: `paint` gets a mask in the layout of the image for the graphics, and one
  // for the regions, where there are any. A pixel of the graphics is as large as `stroke`. `SetUpCell` is all
  // that it needs.
  using Painter = std::function<bool(platform::Bytes mask, MaskPart part, platform::Color color)>;
  bool PaintPlanes(ItemMask planes, platform::Color color, platform::Size stroke, const Painter& paint);

 private:
  platform::Bytes PreparePlanes(ItemMask planes, char type, platform::Size stroke);
  bool PaintIntoCell(platform::Bytes mask, MaskPart part, platform::Color color);

  std::vector<std::uint8_t> bits_;
  std::vector<std::uint8_t> mask_;
};

}  // namespace NUV_image
