// The letters and the label that tell what a cell shows. They are added to what its layer holds.
#pragma once

#include "display/cells/layer.h"
#include "mpr/view_orientation.h"

namespace NUV_image {

// Each in a white box at the middle of its edge. False without a font.
bool DrawEdgeLetters(TgbImageLayer& layer, const platform::Font& font, const EdgeLetters& letters);

// In the top left corner, with a shadow; behind it a warning when the images are `lossy`.
bool DrawViewLabel(TgbImageLayer& layer, const platform::Font& font, std::u16string_view text, bool lossy);

// Above the bottom of a cell, in pixels of the screen.
inline constexpr std::int32_t kThicknessTextHeight = 20;

struct TgbTextControl {
  // With a shadow, so many pixels above the bottom left corner. False without a font.
  static bool Draw(TgbImageLayer& layer, const platform::Font& font, std::u16string_view text,
                   std::int32_t height);
};

}  // namespace NUV_image
