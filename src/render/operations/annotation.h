#pragma once

#include "render/operations/basis.h"
#include "render/parameters.h"

namespace NUV_image {

// Turns the graphic annotations of an image's current state into the shapes and notes of the cell's
// annotation layer, in place of all that it had. `SetUpCell` is all that it needs.
class TgbImageOperationGraphicAnnotation final : public TgbImageOperationBasis {
 public:
  // False when neither the image's information object nor the parameters have a font.
  bool Run(const OperationParameters<OperationKind::kAnnotation>& parameters);

  bool DrawAnnotationItems(const ViewSettings& view, const platform::Font& font, ItemMask items);
};

}  // namespace NUV_image
