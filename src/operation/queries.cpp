/*
 * Fills `answer` with the leading view, the stack indexes or the place of the leading cell. Where
 * the question needs a shown image or a cell and there is none, `answer` is left alone and the
 * result is false.
 */
#include "operation/queries.h"

#include <algorithm>

namespace NUV_image {

bool IMAGE_ENGINE_OPERATION<EngineMessage::kQueryView>::Execute(const OperationSetting& setting) {
  const TgbImageInstance* shown = setting.LeadingShownImage();
  if (!shown) return false;
  answer = setting.images().GetLeading().view();
  answer->window = shown->view().window;
  return true;
}

bool IMAGE_ENGINE_OPERATION<EngineMessage::kQueryImages>::Execute(const OperationSetting& setting) {
  std::vector<std::int32_t> indexes;
  for (std::int32_t i = 0; i < setting.images().GetCount(); ++i) {
    indexes.push_back(setting.images().GetInstance(i).GetImageIndex());
  }
  answer = std::move(indexes);
  return true;
}

bool IMAGE_ENGINE_OPERATION<EngineMessage::kQueryCurrentIndex>::Execute(const OperationSetting& setting) {
  const TgbImageMatrixCell* cell = setting.LeadingCell();
  if (!cell) return false;
  const std::int32_t others = setting.matrix().IsMaximized() ? 0 : setting.matrix().GetCount() - 1;
  // 10 images in 4 cells end at 10 - 1 - 3 = 6; an enlarged cell can reach 9.
  answer = {cell->GetImageIndex(), std::max(setting.images().GetCount() - 1 - others, 0)};
  return true;
}

}  // namespace NUV_image
