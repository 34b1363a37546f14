// The texts of the screen in a print: burnt into the cells of a page, or as strings beside the pixels.
#pragma once

#include "export/pixels/on_screen.h"
#include "export/records/screen_info.h"
#include "operation/operation.h"

namespace NUV_image {

// A cell of the screen, and what has been rendered of it. The texts stand on the visible part.
struct PageCell {
  ShownImage shown;
  TgbImageOnScreen::Rendered& rendered;
  std::int32_t font_height;  // of the texts on the screen
};

struct TgbCopyDicomInfo {
  // The corner texts, if the cell shows them. Those at the bottom left tell of the screen, and are left out.
  static bool Copy(const PageCell& cell);
};

// The warnings about the pixels and, with `letters`, the sides of the patient.
bool DrawPrintInfoTexts(const PageCell& cell, const platform::Font& font, bool letters);

// The lines of the image's own information object, and of those of the extra sets.
void AddInformationTexts(const TgbImageInstance& image, TanScreenInfoHandler& texts);
// Those of its own lines that hold for reconstructed views too, if any do.
void AddMPRInformationTexts(const TgbImageInstance& image, TanScreenInfoHandler& texts);

}  // namespace NUV_image
