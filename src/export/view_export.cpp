#include "export/view_export.h"

#include "include/engine/records.h"

namespace NUV_image {

bool IMAGE_ENGINE_OPERATION<EngineMessage::kExportView>::Execute(const OperationSetting& setting) {
  if (!target) return true;
  const platform::Rect& rect = setting.matrix().GetRect();
  platform::Bitmap window({rect.right, rect.bottom}), view(rect.size());
  if (!setting.matrix().Draw(window.canvas())) return false;
  view.canvas().Draw(window.canvas(), {-rect.left, -rect.top});
  platform::SendCopyData(target, Record::kView, view.bytes(),
                         platform::PackWords(rect.width(), rect.height()));
  return true;
}

}  // namespace NUV_image
