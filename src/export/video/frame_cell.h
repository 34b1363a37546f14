#pragma once

#include "operation/cells/labels.h"
#include "operation/refresh.h"

namespace NUV_image {

// A cell off the screen, in which one image after the other looks as it would if the user paged to it.
class FrameCell : private TgbImageEngineRefreshOperation {
 public:
  // Borrows the setting and the image that all follow. In MPR mode the screen's cells show no images.
  FrameCell(const OperationSetting& setting, TgbImageInstance& leading, platform::Size size, bool mpr_mode);

  // Into the top left of `frame`. The image keeps its view, and the screen all that it shows.
  bool Draw(std::int32_t index, const platform::Canvas& frame);

 private:
  bool RenderAll(const ShownImage& shown) const;

  TgbImageInstance& leading_;
  const bool mpr_mode_;
  const std::vector<ShownImage> on_screen_;
  const TgbImageEngineCellSpecialSymbols captions_;
  TgbImageMatrix matrix_;
};

}  // namespace NUV_image
