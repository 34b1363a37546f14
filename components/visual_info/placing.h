// Where the lines of the corners stand in a cell.
#pragma once

#include <string>
#include <vector>

#include "include/components/visual_info.h"

namespace visual_info {

platform::Font FontFor(const platform::Rect& text_rect);

// Adds a note for each of `lines` that has room, and under it one for its shadow, which keeps it legible on a
// bright image. A line that is too long ends in an ellipsis.
void PlaceLines(std::vector<std::u16string> lines, NUV_image_com::Corner corner,
                const platform::Rect& text_rect, const platform::Font& font, NUV_image::iNOTES& notes);

}  // namespace visual_info
