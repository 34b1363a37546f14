#pragma once

#include "export/print/print_record.h"

namespace NUV_image {

class TgbDrawMPRControl;
class TgbImageMatrix;

// The reconstructed views in one picture, or the large one alone, with labels and lines burnt in. Nothing
// when one of them can't be rendered.
std::optional<PrintRecord> ComposeMPRPage(TgbDrawMPRControl& control, const TgbImageMatrix& matrix);

}  // namespace NUV_image
