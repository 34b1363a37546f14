/*
 * Keeps a cell's layers in step with its rectangle, adding missing ones on demand.
 */
#include "display/cells/cell.h"

#include <cmath>

namespace NUV_image {

TgbImageLayer& TgbImageMatrixCell::EnsureLayer(std::int32_t index) {
  while (layers_.GetCount() <= index) layers_.AddLayer()->SetRect(rect_);
  return layers_.GetLayer(index);
}

void TgbImageMatrixCell::SetRect(const platform::Rect& rect) {
  rect_ = rect;
  for (const auto& layer : layers_) layer->SetRect(rect);
}

std::int32_t TgbImageMatrixCell::GetDiagonal() const {
  // The fraction is cut off: 10 by 10 gives 14.
  return platform::Truncate(std::hypot(rect_.width(), rect_.height()));
}

}  // namespace NUV_image
