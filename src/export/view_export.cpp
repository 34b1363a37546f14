/*
 * Draws the matrix into a bitmap of just its own rectangle and sends the pixels, with width and
 * height packed beside them, to a window.
 */
#include "export/view_export.h"

#include "include/engine/records.h"

namespace NUV_image {

std::optional<platform::Bitmap> DrawToDib(TgbImageMatrix& matrix) {
  const platform::Rect& rect = matrix.GetRect();
  platform::Bitmap window({rect.right, rect.bottom});
  if (!matrix.Draw(window.canvas())) return std::nullopt;
  if (window.size() == rect.size()) return window;
  platform::Bitmap view(rect.size());
  // A rectangle from (10, 20) to (110, 70) is drawn into 110 by 70 pixels, then shifted by (-10,
  // -20) into 100 by 50.
  view.canvas().Draw(window.canvas(), {-rect.left, -rect.top});
  return view;
}

bool IMAGE_ENGINE_OPERATION<EngineMessage::kExportView>::Execute(const OperationSetting& setting) {
  if (!target) return true;
  const auto view = DrawToDib(setting.matrix());
  if (!view) return false;
  platform::SendCopyData(target, Record::kView, view->bytes(),
                         platform::PackWords(view->size().width, view->size().height));
  return true;
}

}  // namespace NUV_image
