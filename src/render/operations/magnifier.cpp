/*
 * Enlarges the part of a picture around a point and stores the result in the lens's cell. The
 * pixels come from an MPR view or from the current frame of the stack, less its mask where there
 * is one. Both ways end in the same rendering step, which configures the magnifier component,
 * enlarges, and hands the bytes on to be turned, mirrored, inverted and stored. The object has to
 * be set up first, as the mask and the cell are bound then.
 */
#include "render/operations/magnifier.h"

#include <algorithm>

#include "mpr/instance.h"
#include "render/kernels/raster.h"

namespace NUV_image {
namespace {

using platform::MutableBytes;
using platform::RealPoint;
using platform::Rect;

// However small an image is, the lens makes at least so many pixels of each side.
constexpr double kSmallestSide = 8;
constexpr std::int32_t kWhiteLevel = 255;

// A step to the right that has no x part means a quarter turn. Half turns are expressed as both
// flips, so 270 degrees, with right (0, -1) and down (1, 0), becomes 90 with both flips.
ViewOrientation OrientationOf(const PictureMap& map) {
  const auto [right, down] = map.steps;
  if (right.x == 0) return {.rotation = 90, .flip_horizontal = down.x > 0, .flip_vertical = right.y < 0};
  return {.flip_horizontal = right.x < 0, .flip_vertical = down.y < 0};
}

}  // namespace

bool TgbImageOperationMagnifier::SetUp(TgbImageInstance& image, TgbImageMatrixCell& cell,
                                       const TgbComDynamicOperationsClient& client) {
  if (dynamic_cast<TgbMPRInstance*>(&image)) return TgbImageOperationPlane::SetUp(image, cell, client);
  return TgbImageOperationBuffer::SetUp(image, cell, client) && mask_.Prepare(image, client);
}

bool TgbImageOperationMagnifier::Run(const Parameters& parameters) {
  const auto& [lens, position, view] = parameters;
  if (!view) return RenderFrame(parameters);
  const GreyWindow window = lens.follows_image ? view->view().window : lens.window;
  return Render({view->plane().bytes(), window, view->plane().layout()}, *view, parameters);
}

bool TgbImageOperationMagnifier::RenderFrame(const Parameters& parameters) {
  // The handle lives until Render is done with the pixels taken from it.
  const ndl::FrameHandle frame = image().GetStackImage();
  if (!frame) return false;
  const LensSettings& lens = parameters.lens;
  ZoomSource picture{frame->GetPixels(), lens.follows_image ? image().view().window.Drawable() : lens.window,
                     module().LayoutOf(image().GetImageIndex())};
  // The component later gets a bare pointer without a length, so a frame that is too short has to
  // be refused here.
  if (picture.pixels.size() < picture.layout.ByteCount()) return false;
  if (image().HasMaskOperation() && !SubtractMask(picture)) return false;
  return Render(picture, image(), parameters);
}

bool TgbImageOperationMagnifier::SubtractMask(ZoomSource& picture) {
  const MutableBytes levels = ResizeOperationBuffer(levels_, picture.layout.SampleCount());
  if (!mask_.SubtractWithWindow(picture.pixels, levels, *picture.window)) return false;
  const FrameLayout layout = module().layout();
  // The display window is only valid after the subtraction, which translates the caller's window
  // into the scale of the levels.
  picture = {AsSamples(levels, layout), mask_.display_window(), layout};
  return true;
}

bool TgbImageOperationMagnifier::Render(ZoomSource picture, const MeasuredView& shown,
                                        const Parameters& parameters) {
  if (!shown.picture_map()) return false;
  const FrameLayout layout = picture.layout;
  if (Present(picture)) picture = {AsSamples(picture.pixels, layout), kAllLevels, layout};
  const PictureMap& map = *shown.picture_map();
  components::IMagnifier& magnifier = *interfaces().magnifier;
  const auto [columns, rows] = layout.size;
  const double scale = map.steps.down.Length(), aspect = scale / map.steps.right.Length();
  if (!Check(magnifier, magnifier.Configure(layout.samples_per_pixel, rows, columns, module().GetHighBit(),
                                            layout.is_signed, scale, aspect, picture.window->centre,
                                            picture.window->width, /*slope=*/1, /*intercept=*/0))) {
    return false;
  }
  const bool negative = IsNegative(image().view().inverted);
  magnifier.SetBackground(negative ? kWhiteLevel : 0);  // so that it comes out black

  const Rect rect = Rect::At(parameters.position, {}).Inflated(parameters.lens.size / 2);
  // An even rect has its middle between two pixels: 4 pixels around position 10 are 8 to 11, with
  // a mean of 9.5.
  const RealPoint middle = platform::ToReal(parameters.position) - RealPoint{0.5, 0.5};
  const RealPoint spot = map.ToPicture(middle) - RealPoint{columns / 2.0, rows / 2.0};
  // A picture of 4 rows is enlarged at least 8 / 4 = 2 times, even when the lens asks for 1.
  const double zoom = std::max(parameters.lens.zoom, kSmallestSide / std::min(columns, rows));
  // Has to come before the enlarging, which isn't given the rect itself.
  const MutableBytes enlarged = ResizeOperationBuffer(enlarged_, magnifier.GetOutputSize(&rect));
  return Check(magnifier,
               magnifier.MagnifyWithImageWindow(picture.pixels.data(), spot, enlarged.data(), zoom, 1)) &&
         Place(enlarged, map, rect);
}

bool TgbImageOperationMagnifier::Place(MutableBytes enlarged, const PictureMap& map, const Rect& rect) {
  const MutableBytes turned = TurnAndFlip(enlarged, rect.size(), OrientationOf(map));
  if (turned.empty()) return false;
  // Has to be the same test as in Render, which chose the background level to suit it.
  if (IsNegative(image().view().inverted)) InvertPixels8(turned);
  cell().SetRect(rect);
  return StoreInCell(turned, rect.size(), {}, cell());
}

}  // namespace NUV_image
