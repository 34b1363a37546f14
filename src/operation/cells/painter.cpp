/*
 * Brings the cells to windows through one back buffer and keeps a second picture for each cell,
 * stored as a hidden pixel buffer in its annotation layer. To paint another window, the second
 * pictures trade places with the first ones for the length of one blit. DrawAllCells makes the
 * coloured copies for that window, then colours the cells' own pictures in place.
 * SendCellImageRecords hands the second pictures to a receiving window, each laid out within its
 * whole cell.
 */
#include "operation/cells/painter.h"

#include <algorithm>

#include "include/engine/records.h"
#include "render/kernels/raster.h"
#include "render/operations/buffer.h"

namespace NUV_image {
namespace {

using platform::Canvas;

constexpr std::int32_t kGreyDepth = 8;
constexpr platform::Rect kLargestView{0, 0, 16384, 16384};

// A display of 8 bits shows the first byte of each pixel.
void MakeGrey(const Canvas& canvas) {
  for (std::int32_t y = 0; y < canvas.size().height; ++y) {
    const platform::MutableBytes row = canvas.Row(y);
    for (std::size_t x = 0; x < row.size(); x += Canvas::kPixelSize) row[x + 1] = row[x + 2] = row[x];
  }
}

}  // namespace

// Null without the layer, without a buffer at that index, and for one of size zero. The fillers
// that MakeSecondPicture adds for lower indices therefore count as missing.
TgbImagePixelBuffer* SecondPictureOf(const TgbImageMatrixCell& cell, std::int32_t index) {
  TgbImageLayer* layer = cell.Layers().GetLayerUnchecked(kAnnotationLayer);
  TgbImagePixelBuffer* buffer = layer ? layer->PixelBuffers().GetEntity(index) : nullptr;
  return buffer && !buffer->GetSize().IsEmpty() ? buffer : nullptr;
}

bool CanBePainted(const platform::Rect& view) {
  // A view that the largest one would cut is refused: with a left edge of -1 the intersection
  // begins at 0 and no longer equals the view.
  return !view.IsEmpty() && view.Intersection(kLargestView) == view;
}

TgbImagePixelBuffer& MakeSecondPicture(TgbImageMatrixCell& cell, std::int32_t index, platform::Size size,
                                       platform::Bytes rows) {
  TgbPixelBuffers& buffers = cell.EnsureLayer(kAnnotationLayer).PixelBuffers();
  while (buffers.GetCount() <= index) buffers.AddPixelBuffer({}, {})->SetVisible(false);
  TgbImagePixelBuffer& picture = *buffers.GetEntity(index);
  picture.Initialize(rows, size, platform::kBlack);
  return picture;
}

bool BlitBufferToWindow(const OperationSetting& setting, TgbImageMatrix& matrix,
                        platform::WindowHandle window, const PaintHook& hook) {
  const platform::Rect& rect = matrix.GetRect();
  // The buffer reaches from 0 to the far corner, not just over the matrix's width: a matrix from
  // 10 to 110 needs 110 columns. It is kept in the setting and made anew only when that size
  // changes.
  const platform::Size size{rect.right, rect.bottom};
  if (setting.back_buffer.size() != size) setting.back_buffer = platform::Bitmap(size);
  const Canvas picture = setting.back_buffer.canvas();

  // When drawing fails or the hook answers false, the window keeps what it showed. The hook gets
  // the picture before it is made grey.
  if (!matrix.Draw(picture) || (hook && !hook(picture))) return false;
  if (platform::ColorDepth(window) == kGreyDepth) MakeGrey(picture);
  return platform::PaintWindow(window, [&](const Canvas& surface) { surface.Within(rect).Draw(picture); });
}

bool TgbImageEngineDrawBufferOperation::Execute() const {
  const platform::WindowHandle other = setting_.module().GetOtherWindow();
  // Having no other window counts as success.
  return !other || PaintSecondLayers(other, 0);
}

bool TgbImageEngineDrawBufferOperation::PaintSecondLayers(platform::WindowHandle window,
                                                          std::int32_t buffer_index) const {
  const std::vector<ShownImage> cells = setting_.Shown();
  const auto has_both = [&](const ShownImage& shown) {
    const TgbImagePixelBuffer *first = PictureOf(shown.cell),
                              *second = SecondPictureOf(shown.cell, buffer_index);
    return first && second && first->GetSize() == second->GetSize();
  };
  // A single cell without a matching second picture stops the whole painting. The equal sizes are
  // what lets the pixels be swapped below.
  if (!std::ranges::all_of(cells, has_both)) return false;

  // In the picture's place, it has the picture's shutters and lies under its caption.
  const auto exchange = [&] {
    for (const ShownImage& shown : cells)
      PictureOf(shown.cell)->SwapPixels(*SecondPictureOf(shown.cell, buffer_index));
  };
  exchange();
  const bool painted = BlitBufferToWindow(setting_, setting_.matrix(), window);
  // Swapping again restores both pictures, and it must happen even when the blit failed, so the
  // result is held until afterwards.
  exchange();
  return painted;
}

bool TgbImageEnginePaletteColorOperation::DrawAllCells(Rendered rendered) const {
  // The copies must come first: UpdateCell colours the pictures in place, and a copy taken after
  // that would go through the palette twice.
  const bool painted = DrawCopies(rendered);
  for (const ShownImage& shown : setting_.Shown()) {
    if (rendered == Rendered::kAll || !shown.KeepsOwnView()) UpdateCell(shown);
  }
  return painted;
}

bool TgbImageEnginePaletteColorOperation::DrawCopies(Rendered rendered, std::optional<bool> inverted) const {
  const TgbImageInstanceModule& module = setting_.module();
  const PaletteTable* palette = module.GetCurrentPaletteTable();
  // Without a palette or another window there is nothing to copy, which is no failure.
  if (!palette || !module.GetOtherWindow()) return true;
  for (const auto& [cell, image] : setting_.Shown()) {
    const TgbImagePixelBuffer* picture = PictureOf(cell);
    if (!picture || (rendered == Rendered::kFollowers && image.KeepsOwnView())) continue;
    const platform::MutableBytes copy =
        MakeSecondPicture(cell, 0, picture->GetSize(), picture->GetPixels()).GetPixels();
    if (!inverted && !module.IsImageReady(image.GetImageIndex())) continue;  // it is black in any case
    // Inverting comes before the palette, so the palette colours the inverted greys. The other way
    // round, the colours themselves would be inverted. A given `inverted` overrules the view of
    // each image.
    if (inverted.value_or(image.view().inverted)) InvertPixels8(copy);
    if (module.IsMonochrome()) ApplyPaletteToRgb24(copy, copy, picture->GetSize(), *palette);
  }
  return Execute();
}

void TgbImageEnginePaletteColorOperation::UpdateCell(const ShownImage& shown) const {
  // An image that keeps its own view also keeps its own choice of colour; the others follow the
  // module.
  if (!shown.KeepsOwnView()) shown.image.SetColoured(setting_.module().ShowsPalette());
  const std::int32_t index = shown.image.GetImageIndex();
  if (shown.image.IsColoured() && setting_.module().IsImageReady(index))
    ColourCellWithImagePalette(shown.cell, index);
}

void TgbImageEnginePaletteColorOperation::ColourCellWithImagePalette(TgbImageMatrixCell& cell,
                                                                     std::int32_t stack_index) const {
  const PaletteTable* palette = setting_.module().GetPaletteTableOfImage(stack_index);
  // The image's own palette goes before the current one; with neither, the picture stays as it is.
  if (!palette) palette = setting_.module().GetCurrentPaletteTable();
  const TgbImagePixelBuffer* picture = PictureOf(cell);
  // Source and target are the same pixels, so a second call on the same rendering would colour
  // what is already coloured.
  if (palette && picture)
    ApplyPaletteToRgb24(picture->GetPixels(), picture->GetPixels(), picture->GetSize(), *palette);
}

// Puts the kind of record and the cell's number into one value, by which the receiver can tell the
// cells apart.
std::uint32_t ImageCellKind(std::int32_t cell) {
  return platform::PackWords(static_cast<std::uint32_t>(Record::kCellPicture), cell);
}

void SendCellImageRecords(const OperationSetting& setting, const CellRecordKind& kind) {
  const platform::WindowHandle receiver = setting.module().GetCellRecordsWindow();
  if (!receiver || !setting.module().GetCellRecordsOn()) return;
  std::int32_t number = 0;
  for (const ShownImage& shown : setting.Shown()) {
    const TgbImagePixelBuffer *picture = SecondPictureOf(shown.cell), *own = PictureOf(shown.cell);
    // This ends the sending rather than skipping the cell. Cells before it have already gone out,
    // and the numbers sent have no gaps.
    if (!picture || !own) return;
    // The picture alone wouldn't tell where it lies in the cell, and what that cuts off.
    platform::Bitmap whole(shown.cell.GetRect().size());
    whole.canvas().Draw(picture->GetCanvas(), own->CornerIn(whole.canvas().bounds()));
    // The bytes don't tell their own dimensions, so width and height travel beside them.
    platform::SendCopyData(receiver, kind(number++), whole.bytes(),
                           platform::PackWords(whole.size().width, whole.size().height));
  }
}

}  // namespace NUV_image
