/*
 * Brings a picture to its place in a cell in fixed steps: presentation table, zoom, quarter turn,
 * flips, inversion, and conversion to the cell's pixels. Each of the first three writes to a
 * buffer of its own, while flips and inversion work in place on the latest result. An empty span
 * stands for failure and passes through the later steps, so it is tested once before the cell is
 * touched.
 */
#include "render/operations/buffer.h"

#include "render/kernels/raster.h"

namespace NUV_image {
namespace {

using platform::Bytes;
using platform::MutableBytes;
using platform::Rect;
using platform::Size;

bool Flip(components::IFlip& flip, MutableBytes picture, Size size) {
  return flip.Configure(size.height, size.width) && flip.Flip(picture.data(), picture.size());
}

}  // namespace

MutableBytes TgbImageOperationBuffer::ZoomAndPlace(const ZoomSource& picture, const Placement& placement) {
  return TurnAndFlip(Zoom(picture, placement), placement.ZoomRect().size(), placement.orientation());
}

MutableBytes TgbImageOperationBuffer::TurnAndFlip(MutableBytes placed, Size size,
                                                  const ViewOrientation& orientation) {
  // A quarter turn swaps the sides, so a picture of 300 by 200 is flipped as one of 200 by 300.
  if (!placed.empty() && orientation.IsSideways()) {
    placed = RotateBuffer(placed, size, orientation.rotation);
    std::swap(size.width, size.height);
  }
  // A half turn is both flips.
  const bool half_turn = orientation.rotation == 180;
  // The byte count also catches an empty result of a failed zoom or turn. Each flip runs only when
  // it differs from the half turn: at 180 degrees with a vertical flip, the two vertical ones
  // cancel out and only the horizontal one is done.
  const bool done =
      placed.size() == LayoutOfBytes(size).ByteCount() &&
      (orientation.flip_vertical == half_turn || Flip(*interfaces().vertical_flip, placed, size)) &&
      (orientation.flip_horizontal == half_turn || Flip(*interfaces().horizontal_flip, placed, size));
  return done ? placed : MutableBytes();
}

MutableBytes TgbImageOperationBuffer::Zoom(const ZoomSource& picture, const Placement& placement) {
  components::IZoom& zoom = *interfaces().zoom;
  const Rect view = placement.ZoomRect();
  const Size size = placement.image_size();
  const auto [across, down] = placement.factors();
  // The rectangle and size are those of the full image even if the pixels are a smaller copy; the
  // source size set next tells the interface what the copy measures.
  if (!Check(zoom, zoom.Configure(view.left, view.top, view.right, view.bottom, size.height, size.width)))
    return {};
  const auto& [pixels, window, layout, source_size] = picture;
  if (source_size && !Check(zoom, zoom.SetSourceSize(source_size->height, source_size->width))) return {};
  const MutableBytes zoomed = ResizeOperationBuffer(zoomed_, zoom.GetOutputSizeXY(across, down));
  // With a window, samples are windowed and zoomed in one pass; without one, the pixels are bytes
  // already.
  const bool done = window ? zoom.WindowAndZoomXY(pixels.data(), layout.is_signed, window->centre,
                                                  window->width, zoomed.data(), across, down)
                           : zoom.ZoomXY(pixels.data(), zoomed.data(), across, down);
  return Check(zoom, done) ? zoomed : MutableBytes();
}

MutableBytes TgbImageOperationBuffer::RotateBuffer(Bytes picture, Size size, double clockwise) {
  components::IRotation& rotation = *interfaces().rotation;
  const MutableBytes turned = ResizeOperationBuffer(turned_, picture.size());
  // The interface gets the rest of the full circle, so 90 degrees clockwise is passed as 270.
  const bool done = rotation.Configure(0, 0, size.width, size.height, size.height, size.width) &&
                    rotation.Rotate(picture.data(), turned.data(), 360 - clockwise);
  return Check(rotation, done) ? turned : MutableBytes();
}

TgbImagePixelBuffer* TgbImageOperationBuffer::MakePicture(Size size, TgbImageMatrixCell& target) {
  TgbImagePixelBuffer* picture = PictureOf(target);
  if (!picture) return target.EnsureLayer(kImageLayer).PixelBuffers().AddPixelBuffer({}, size);
  // A picture that is there already is used again with its background colour.
  return picture->Initialize({}, size, picture->GetBackgroundColor()) ? picture : nullptr;
}

bool TgbImageOperationBuffer::StoreInCell(Bytes placed, Size size, platform::Point offset,
                                          TgbImageMatrixCell& target) {
  TgbImagePixelBuffer* picture = MakePicture(size, target);
  if (!picture) return false;
  ConvertToCellPixels(placed, picture->GetPixels(), LayoutOfBytes(size));
  picture->SetOffset(offset);
  return true;
}

bool TgbImageOperationBuffer::ShowPicture(ZoomSource picture, const Placement& placement, bool inverted,
                                          TgbImageMatrixCell& target) {
  // The answer can be ignored: without a table the picture is unchanged, and the zoom applies its
  // window itself.
  Present(picture);
  const MutableBytes placed = ZoomAndPlace(picture, placement);
  if (placed.empty()) return false;
  if (IsNegative(inverted)) InvertPixels8(placed);
  return StoreInCell(placed, placement.rendered().size(), placement.BufferOffset(), target);
}

bool TgbImageOperationBuffer::Present(ZoomSource& picture) {
  const auto table = module().GetPresentationLevels(image().GetImageIndex(), /*bits=*/8);
  if (table.empty()) return false;
  const auto& [pixels, window, layout, size] = picture;
  const MutableBytes levels =
      ResizeOperationBuffer(presented_, window ? layout.SampleCount() : pixels.size());
  if (!window) {
    // The levels are copied because the pixels may be ones that the caller keeps for its next
    // step; changing those would put them through the table twice.
    std::ranges::copy(pixels, levels.begin());
  } else if (!ApplyWindow(pixels, layout, *window, levels)) {
    return false;
  }
  for (std::uint8_t& level : levels) level = table[level];
  // The new picture has no window, so the zoom takes it as bytes. Its size is carried over, since
  // a shrunken copy stays shrunken.
  picture = {.pixels = levels, .size = size};
  return true;
}

TgbImagePixelBuffer* PictureOf(const TgbImageMatrixCell& cell) {
  TgbImageLayer* layer = cell.Layers().GetLayerUnchecked(kImageLayer);
  return layer ? layer->PixelBuffers().GetEntity(0) : nullptr;
}

}  // namespace NUV_image
