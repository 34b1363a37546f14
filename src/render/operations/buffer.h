#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "display/instance/placement.h"
#include "render/operations/basis.h"

namespace NUV_image {

// A picture in the module's layout: of bytes or, with a window, of samples that become bytes through it.
struct ZoomSource {
  platform::Bytes pixels;
  std::optional<GreyWindow> window = {};
  FrameLayout layout = {};                  // of those samples
  std::optional<platform::Size> size = {};  // if it is another one than the image's
};

// The base of the operations that bring such a picture to its place in a cell.
class TgbImageOperationBuffer : public TgbImageOperationBasis {
 protected:
  // Zooms, turns and flips the part of `picture` that is rendered. The result, laid out as `LayoutOfBytes`
  // says for the size of that part, is good until the next call; empty after a failure.
  platform::MutableBytes ZoomAndPlace(const ZoomSource& picture, const Placement& placement);
  // The same without the zoom, for a picture of that size, which it may change.
  platform::MutableBytes TurnAndFlip(platform::MutableBytes picture, platform::Size size,
                                     const ViewOrientation& orientation);
  // The picture of `target`, which gets that size, but no new pixels yet. Null without memory for it.
  static TgbImagePixelBuffer* MakePicture(platform::Size size, TgbImageMatrixCell& target);
  // Makes such a result the picture of `target`.
  bool StoreInCell(platform::Bytes placed, platform::Size size, platform::Point offset,
                   TgbImageMatrixCell& target);
  // Zooms, presents and stores.
  bool ShowPicture(ZoomSource picture, const Placement& placement, bool inverted, TgbImageMatrixCell& target);
  // Takes the whole picture through the Presentation LUT table of the image's state, if it has one: a zoom
  // can blend its greys, but not the numbers of its entries. False, and no change, without a table.
  bool Present(ZoomSource& picture);
  // Whether black and white are to change places, as the image and its state mean them and as the user does.
  bool IsNegative(bool inverted) const { return inverted != module().IsNegative(image().GetImageIndex()); }

  FrameLayout LayoutOfBytes(platform::Size size) const {
    return {
        .size = size, .samples_per_pixel = module().GetSamplesPerPixel(), .is_planar = module().IsPlanar()};
  }

 private:
  platform::MutableBytes Zoom(const ZoomSource& picture, const Placement& placement);
  platform::MutableBytes RotateBuffer(platform::Bytes picture, platform::Size size, double clockwise);

  std::vector<std::uint8_t> presented_;
  std::vector<std::uint8_t> zoomed_;
  std::vector<std::uint8_t> turned_;
};

// The picture that the draw operation has left in a cell, or null.
TgbImagePixelBuffer* PictureOf(const TgbImageMatrixCell& cell);

}  // namespace NUV_image
