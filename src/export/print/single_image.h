#pragma once

#include "export/print/print_record.h"
#include "operation/operation.h"

namespace NUV_image {

// An image as it looks in that cell.
struct ImageToPrint {
  TgbImageInstance& image;
  platform::Size cell;
  double scale;                        // the cell's display scale
  const TgbImageMatrixCell* shown_in;  // null when it isn't on show
};

// The whole image at its own resolution and with all its values, turned as the view is. What the cell shows
// of it, its window, its texts and its measurements travel beside the pixels. Nothing when it can't be
// rendered.
std::optional<PrintRecord> PrintImage(const OperationSetting& setting, const ImageToPrint& job);

}  // namespace NUV_image
