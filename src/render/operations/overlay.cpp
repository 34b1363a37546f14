/*
 * Merges the overlay planes of one type into a byte mask in the layout of the image, and paints
 * that mask in a colour. Graphics go first, then regions, and a painter that fails ends the work.
 * Both masks are built in the same buffer, so a painter has to be done with one when it returns.
 * The painter for the cell first zooms and places the mask as the view says.
 */
#include "render/operations/overlay.h"

#include <algorithm>
#include <cmath>

#include "render/operations/shutter.h"

namespace NUV_image {
namespace {

// These are the values of DICOM's Overlay Type.
constexpr char kGraphics = 'G';
constexpr char kRegion = 'R';

// The origin counts from 1.
platform::Rect PlaceOf(const ndl::iDICOM_OVERLAY& item) {
  return platform::Rect::At({item.GetOriginColumn() - 1, item.GetOriginRow() - 1},
                            {item.GetColumns(), item.GetRows()});
}

// The image pixels under one of the cell. A line that is thinner could fall between those that are shown.
platform::Size ThinnestVisible(const Placement& placement) {
  // At a factor of 0.3 a cell pixel covers 3.33 image pixels, so the stroke is 4. Enlarged
  // pictures get 1.
  const auto pixels = [](double factor) { return std::max(1, platform::Truncate(std::ceil(1 / factor))); };
  return {pixels(placement.factors().x), pixels(placement.factors().y)};
}

}  // namespace

bool TgbImageOperationOverlay::Run(const OperationParameters<OperationKind::kOverlay>& parameters) {
  return Render(CollectBitmapPlanes(image()).Others(parameters.planes), module().GetOverlayColor());
}

bool TgbImageOperationOverlay::Render(ItemMask planes, platform::Color color) {
  return PaintPlanes(planes, color, ThinnestVisible(Placement(module(), image().view(), cell())),
                     std::bind_front(&TgbImageOperationOverlay::PaintIntoCell, this));
}

bool TgbImageOperationOverlay::PaintPlanes(ItemMask planes, platform::Color color, platform::Size stroke,
                                           const Painter& paint) {
  const auto paint_type = [&](char type, MaskPart part, platform::Color ink) {
    // In an inverted view the ink is complemented: red 0x0000FF becomes 0xFFFF00, and the black
    // around regions becomes white.
    if (image().view().inverted) ink ^= platform::kWhite;
    const platform::Bytes mask =
        PreparePlanes(planes, type, type == kGraphics ? stroke : platform::Size{1, 1});
    // No plane of this type counts as success, even when the cell has no picture.
    return mask.empty() || paint(mask, part, ink);
  };
  return paint_type(kGraphics, MaskPart::kSet, color) &&
         (module().GetOverlayROIBoundary() ? paint_type(kRegion, MaskPart::kOutline, color)
                                           : paint_type(kRegion, MaskPart::kClear, platform::kBlack));
}

bool TgbImageOperationOverlay::PaintIntoCell(platform::Bytes mask, MaskPart part, platform::Color color) {
  const Placement placement(module(), image().view(), cell());
  const TgbImagePixelBuffer* picture = PictureOf(cell());
  // A picture drawn at another zoom can differ in size from the placement, and the mask would then
  // not fit its pixels.
  if (!picture || picture->GetSize() != placement.rendered().size()) return false;
  const platform::Bytes placed = ZoomAndPlace({mask}, placement);
  if (placed.empty()) return false;
  PaintMaskOnRgb24(placed, LayoutOfBytes(picture->GetSize()), part, color, picture->GetPixels());
  return true;
}

// Each pixel of a plane becomes a block of the size `stroke` around it. Empty when no such plane is there.
platform::Bytes TgbImageOperationOverlay::PreparePlanes(ItemMask planes, char type, platform::Size stroke) {
  const FrameLayout layout = LayoutOfBytes(module().layout().size);
  // Shifts by half a block, rounded towards zero, so that the thickened block lies around the
  // pixel. A stroke of 4 by 3 moves a plane 1 to the right and 1 up; 1 by 1 leaves it in place.
  const platform::Point to_block_corner{(stroke.width - 1) / 2, -(stroke.height - 1) / 2};
  const CurrentState state = image().GetState();
  platform::MutableBytes mask;
  for (std::int32_t i = 0; state && i < state->Objects.Overlay.Count(); ++i) {
    const ndl::iDICOM_OVERLAY& item = state->Objects.Overlay.At(i);
    if (item.GetType() != type || !planes.Has(item.GetPlaneIndex() < 0 ? i : item.GetPlaneIndex())) continue;
    // The buffer is taken and cleared at the first match only, so that an empty mask tells the
    // caller that no plane matched. Later planes are added to the same mask.
    if (mask.empty()) {
      mask = ResizeOperationBuffer(mask_, layout.ByteCount());
      std::ranges::fill(mask, 0);
    }
    const platform::MutableBytes bits = ResizeOperationBuffer(bits_, item.GetPixelCount());
    if (item.GetBitmap8(bits)) PaintMask8(bits, PlaceOf(item).MovedBy(to_block_corner), mask, layout);
  }
  if (!mask.empty()) ThickenMask(mask, layout, stroke);
  return mask;
}

}  // namespace NUV_image
