// From the layers of the cells to the pixels of a window.
#pragma once

#include <functional>

#include "operation/operation.h"

namespace NUV_image {

// Is handed the finished picture before it is shown, and may draw over it. False keeps the window as it is.
using PaintHook = std::function<bool(const platform::Canvas&)>;

// Neither empty, nor reaching beyond any screen: its pictures would take gigabytes.
bool CanBePainted(const platform::Rect& view);

// Draws the matrix off screen, and shows it whole. After a failure the window keeps its picture.
bool BlitBufferToWindow(const OperationSetting& setting, TgbImageMatrix& matrix,
                        platform::WindowHandle window, const PaintHook& hook = {});

// Shows a second picture of each cell, which lies hidden in its second layer, in another window.
class TgbImageEngineDrawBufferOperation {
 public:
  explicit TgbImageEngineDrawBufferOperation(const OperationSetting& setting) : setting_(setting) {}

  // Into the secondary window, when the viewer has one beside its own.
  bool Execute() const;
  // Nothing is painted unless every shown cell has a buffer at that index.
  bool PaintSecondLayers(platform::WindowHandle window, std::int32_t buffer_index) const;

 protected:
  const OperationSetting& setting_;
};

// Colours freshly rendered cells through the host's palette. That takes a secondary window: when it is the
// viewer's own, the pictures themselves are coloured, and otherwise copies of them, which are shown there.
// Images that have colours keep them.
class TgbImageEnginePaletteColorOperation : public TgbImageEngineDrawBufferOperation {
 public:
  // Which cells were rendered. An image with its own view keeps the palette that it had, and whether it had
  // one.
  enum class Rendered { kFollowers, kAll };

  using TgbImageEngineDrawBufferOperation::TgbImageEngineDrawBufferOperation;

  bool DrawAllCells(Rendered rendered) const;
  // Only the copies. Those of inverted pictures are turned back, and so keep their colours. Images know
  // whether they are inverted; for planes, `inverted` says it.
  bool DrawCopies(Rendered rendered, std::optional<bool> inverted = {}) const;
  // In place, when the image has a palette.
  void UpdateCell(const ShownImage& shown) const;
  // In place, with the palette of the image at that stack index, or else the current one.
  void ColourCellWithImagePalette(TgbImageMatrixCell& cell, std::int32_t stack_index) const;
};

// One of the pictures in the second layer of a cell. Null when there is none.
TgbImagePixelBuffer* SecondPictureOf(const TgbImageMatrixCell& cell, std::int32_t index = 0);
// Gives it that size, and `rows` if there are any.
TgbImagePixelBuffer& MakeSecondPicture(TgbImageMatrixCell& cell, std::int32_t index, platform::Size size,
                                       platform::Bytes rows = {});

// The kind of the record in which the picture of the cell at that index travels.
using CellRecordKind = std::function<std::uint32_t(std::int32_t cell)>;
std::uint32_t ImageCellKind(std::int32_t cell);

// Sends the cells to the partner's window, each with its second picture in the place of the first, when there
// is a secondary window too. It ends at one that has none.
void SendCellImageRecords(const OperationSetting& setting, const CellRecordKind& kind);

}  // namespace NUV_image
