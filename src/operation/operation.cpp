#include "operation/operation.h"

namespace NUV_image {

TgbImageInstance* OperationSetting::LeadingShownImage() const {
  const auto follows = [](const TgbImageInstance* image) { return image && !image->KeepsOwnView(); };
  if (TgbImageInstance* active = ImageOf(matrix().GetActiveCell()); follows(active)) return active;
  for (const auto& cell : matrix()) {
    if (TgbImageInstance* image = ImageOf(cell.get()); follows(image)) return image;
  }
  return ImageOf(matrix().GetCellUnchecked(0));
}

std::vector<ShownImage> OperationSetting::Shown() const {
  std::vector<ShownImage> shown;
  for (const auto& cell : matrix()) {
    if (matrix().IsMaximized() && cell.get() != matrix().GetActiveCell()) continue;
    if (TgbImageInstance* image = ImageOf(cell.get())) shown.push_back({*cell, *image});
  }
  return shown;
}

std::vector<TgbImageInstance*> OperationSetting::AllImages() const {
  std::vector<TgbImageInstance*> all;
  for (std::int32_t i = 0; i < module().GetImageCount(); ++i) all.push_back(&images().GetInstance(i));
  return all;
}

}  // namespace NUV_image
