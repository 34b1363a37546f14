/*
 * Works out which images an operation acts on, from the cells and their image indices.
 */
#include "operation/operation.h"

#include <algorithm>

namespace NUV_image {

TgbImageInstance* OperationSetting::LeadingShownImage() const {
  if (TgbImageInstance* active = ImageOf(matrix().GetActiveCell()); active && !active->KeepsOwnView())
    return active;
  const std::vector<ShownImage> shown = Shown();
  // Finds the first image whose `KeepsOwnView` is false.
  const auto following = std::ranges::find(shown, false, &ShownImage::KeepsOwnView);
  return shown.empty() ? nullptr : &(following != shown.end() ? *following : shown.front()).image;
}

std::vector<ShownImage> OperationSetting::Shown() const {
  std::vector<ShownImage> shown;
  for (const auto& cell : matrix()) {
    // An enlarged cell covers the others, so only the active one counts.
    if (matrix().IsMaximized() && cell.get() != matrix().GetActiveCell()) continue;
    if (TgbImageInstance* image = ImageOf(cell.get())) shown.push_back({*cell, *image});
  }
  return shown;
}

std::vector<TgbImageInstance*> OperationSetting::AllImages() const {
  std::vector<TgbImageInstance*> all;
  // Goes by the module's count, as the stack's covers only the images on show.
  for (std::int32_t i = 0; i < module().GetImageCount(); ++i) all.push_back(&images().GetInstance(i));
  return all;
}

}  // namespace NUV_image
