/*
 * Burns overlays, shutters, reference lines and annotations into a rendered picture. Each step
 * draws on a ground of its own, in a cell or bitmap as large as the buffer, and then copies what
 * differs from a key colour. The key therefore has to differ from the ink, or the drawing would
 * vanish with its ground. The steps share nothing but the buffer, so whatever is burnt later lies
 * on top.
 */
#include "export/print/graphics.h"

#include "export/print/print_cell.h"
#include "operation/cells/labels.h"
#include "render/operations/annotation.h"
#include "render/operations/shutter.h"

namespace NUV_image {
namespace {

using platform::Color;
using platform::Point;
using platform::Rect;

constexpr std::uint8_t kSet = 255;
constexpr platform::Size kOnePixel{1, 1};

// The cell has the bounds of the buffer, so what is drawn in it is already in pixels of the print.
PrintCell CellOf(const PrintedImage& printed) {
  return PrintCell(printed.buffer.bounds(), printed.display_scale);
}

Color PickTransparentGrey(Color ink) {
  // Ink of 0x010101 gets the key 0x020202, so the two never match.
  return ink == kTransparentGrey ? 2 * kTransparentGrey : kTransparentGrey;
}

// The pixels of the cell that those of the image cover: at least one each way.
Rect Covered(const Placement& placement, const Rect& in_image) {
  const Point corners[] = {
      placement.ImageToCell(platform::ToReal({in_image.left, in_image.top})).Rounded(),
      placement.ImageToCell(platform::ToReal({in_image.right, in_image.bottom})).Rounded()};
  // A view that is turned or flipped can swap the corners, hence the bounding box. At a quarter of
  // the size, columns 8 to 9 land at 2 and 2.25, which both round to 2; the width of 0 then
  // becomes 1.
  const Rect box = platform::BoundingRect(corners);
  return Rect::At({box.left, box.top}, {std::max(box.width(), 1), std::max(box.height(), 1)});
}

// From a mask in the layout of the image to a byte for each pixel of the cell. Both have the bottom row
// first.
std::vector<std::uint8_t> PlaceMask(platform::Bytes mask, const FrameLayout& layout,
                                    const Placement& placement, const Rect& cell) {
  std::vector<std::uint8_t> placed(cell.size().Area());
  const auto [columns, rows] = layout.size;
  // Only the first sample of a pixel is looked at, so interleaved colour has to step over the
  // others.
  const std::ptrdiff_t step = layout.is_planar ? 1 : layout.samples_per_pixel;
  for (std::int32_t y = 0; y < rows; ++y) {
    // `y` counts from the top: with 4 rows, y = 0 reads row 3 of the mask.
    const std::uint8_t* row = &mask[(rows - 1 - y) * step * columns];
    for (std::int32_t x = 0; x < columns; ++x) {
      if (!row[x * step]) continue;
      // A run of set pixels is placed as one box, with `x` ending one past it. The loop may then
      // skip that pixel, since it is either unset or beyond the row.
      const std::int32_t first = x;
      while (x < columns && row[x * step]) ++x;
      const Rect box = Covered(placement, {first, y, x, y + 1}).Intersection(cell);
      for (std::ptrdiff_t line = box.top; line < box.bottom; ++line) {
        // The index takes the cell to start at 0, 0, and turns the line over to keep the bottom
        // row first.
        std::fill_n(&placed[(cell.bottom - 1 - line) * cell.width() + box.left], box.width(), kSet);
      }
    }
  }
  return placed;
}

}  // namespace

bool TgbCopyOverlaysToBuffer::Copy(const PrintedImage& printed) {
  const TgbImageInstanceModule& module = printed.image.GetModule();
  PrintCell cell = CellOf(printed);
  const Placement placement(module, printed.view, cell);
  TgbImageOperationOverlay overlays;
  overlays.SetUpCell(printed.image, cell);
  const auto burn = [&](platform::Bytes mask, MaskPart part, Color color) {
    platform::Bitmap drawing(printed.buffer.size());
    const Color key = PickTransparentGrey(color);
    drawing.canvas().Fill(cell.GetRect(), key);
    PaintMaskOnRgb24(PlaceMask(mask, module.layout(), placement, cell.GetRect()), {.size = drawing.size()},
                     part, color, drawing.canvas().bytes());
    TgbCopyPixelsToBufferFilteredByColor{key}.Copy(drawing.canvas(), printed.buffer);
    return true;
  };
  const BitmapShutters shutters = CollectBitmapPlanes(printed.image);
  // The bitmap shutters go first so that the other planes are burnt over them. If they fail, the
  // others are not tried.
  return overlays.PaintPlanes(shutters.planes, shutters.color, kOnePixel, burn) &&
         overlays.PaintPlanes(shutters.Others({}), module.GetOverlayColor(), kOnePixel, burn);
}

// The layer shows its picture inside the shutters, and their colour outside. That picture is all key.
bool RenderShuttersToBuffer(const PrintedImage& printed) {
  if (const CurrentState state = printed.image.GetState(); !state || state->Objects.Shutter.IsEmpty())
    return true;
  PrintCell cell = CellOf(printed);
  const TgbImagePixelBuffer* opening =
      cell.EnsureLayer(kImageLayer).PixelBuffers().AddPixelBuffer({}, printed.buffer.size());
  TgbImageOperationShutter shutters;
  shutters.SetUpCell(printed.image, cell);
  if (!opening || !shutters.Render(printed.view)) return false;

  // Exclusive or with white flips each bit, so the key differs from any colour: black gives white.
  // Filling the opening with it keeps the image inside the shutters as it was.
  const Color color = opening->GetBackgroundColor(), key = color ^ platform::kWhite;
  opening->GetCanvas().Fill(cell.GetRect(), key);
  return TgbCopyVectorGraphicsToBuffer{color, key}.Copy(cell, printed.buffer);
}

bool TgbCopyRefernceLinesToBuffer::Copy(const PrintedImage& printed) {
  const TgbImageInstance& image = printed.image;
  if (!image.GetModule().GetReferenceLinesOn() || image.GetReferenceLinesConst().IsEmpty()) return true;
  PrintCell cell = CellOf(printed);
  DrawReferenceLines(image, printed.view, cell);
  return cell.BurnInto(printed.buffer, platform::kBlack);
}

bool RenderGraphicAnnotationsToBuffer(const PrintedImage& printed, const platform::Font& font) {
  PrintCell cell = CellOf(printed);
  TgbImageOperationGraphicAnnotation annotations;
  annotations.SetUpCell(printed.image, cell);
  if (!annotations.DrawAnnotationItems(printed.view, font, {})) return false;
  const Color key = PickTransparentGrey(printed.image.GetModule().GetGraphicAnnotationColor());
  // Without layers nothing was drawn, which counts as success.
  return cell.Layers().IsEmpty() || cell.BurnInto(printed.buffer, key);
}

}  // namespace NUV_image
