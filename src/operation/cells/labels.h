// What the engine thread writes into the cells beside the image.
#pragma once

#include "operation/operation.h"

namespace NUV_image {

// The caption of a cell: the image's number, warnings about its pixels, and its marks.
class TgbImageEngineCellSpecialSymbols {
 public:
  explicit TgbImageEngineCellSpecialSymbols(const platform::Font& cell_font);

  // In place of the notes of the image's layer.
  void DrawImageNumber(const ShownImage& shown) const;

 private:
  void DrawMarks(TgbNotes& notes, const TgbImageInstance& image) const;

  platform::Font text_font_;
  platform::Font symbol_font_;
};

// The sides of the patient at the edges of the cell. `clear` first takes the old ones away, and with them the
// annotations. An image without a plane, or without its information, has none.
void DrawCellOrientationLabels(const ShownImage& shown, bool clear);

// Where a partner's images cut this one, which the cell shows with that view.
void DrawReferenceLines(const TgbImageInstance& image, const ViewSettings& view, TgbImageMatrixCell& cell);

// Takes away the letters and the annotations.
void ClearAnnotations(TgbImageMatrixCell& cell);

}  // namespace NUV_image
