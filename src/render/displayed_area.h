// Views that follow from the size of a cell and from an image's presentation state.
#pragma once

#include "display/instance/image_instance.h"

namespace NUV_image {

class TgbImageMatrixCell;

// How a state turns and flips its image.
ViewOrientation OrientationOf(const ndl::TanStackViewPresentationState& state);

// Gives the image the largest zoom at which its displayed area fits the cell, and the pan that centres it.
void FitDisplayedArea(TgbImageInstance& image, const TgbImageMatrixCell& cell);

// Gives the image the geometry that its current state asks for: displayed area, size, turn and flip. Without
// any the whole image fits the cell. Waits for the frame; false when its file is unreadable.
bool ApplyDisplayedArea(TgbImageInstance& image, const TgbImageMatrixCell& cell);

}  // namespace NUV_image
