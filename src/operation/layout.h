// The operations on the grid of cells, and on which images take part in it. Points are the window's.
#pragma once

#include "operation/operation.h"

namespace NUV_image {

// Shows the images from the current first one on, in a new grid.
template <>
struct IMAGE_ENGINE_OPERATION<EngineMessage::kSetLayout> {
  bool Execute(const OperationSetting& setting);

  std::int32_t columns = 1;
  std::int32_t rows = 1;
};

template <>
struct IMAGE_ENGINE_OPERATION<EngineMessage::kResize> {
  bool Execute(const OperationSetting& setting);

  platform::Rect rect;
};

// The scale that all cells share. It must be above 0.
template <>
struct IMAGE_ENGINE_OPERATION<EngineMessage::kSetScale> {
  bool Execute(const OperationSetting& setting);

  double scale = 1;
};

// Redraws in the setting's size mode. That of fitting takes every pan back.
template <>
bool IMAGE_ENGINE_OPERATION<EngineMessage::kSetSizeMode>::Execute(const OperationSetting& setting);
template <>
bool IMAGE_ENGINE_OPERATION<EngineMessage::kFitAll>::Execute(const OperationSetting& setting);
// Paints without rendering.
template <>
bool IMAGE_ENGINE_OPERATION<EngineMessage::kRepaint>::Execute(const OperationSetting& setting);

template <>
struct IMAGE_ENGINE_OPERATION<EngineMessage::kShowInformation> {
  bool Execute(const OperationSetting& setting);

  bool visible = true;
};

// Enlarges the cell under the point to the whole view, or goes back to the grid.
template <>
struct IMAGE_ENGINE_OPERATION<EngineMessage::kToggleSingleCell> {
  bool Execute(const OperationSetting& setting);

  platform::Point point;
};
template <>
bool IMAGE_ENGINE_OPERATION<EngineMessage::kLeaveSingleCell>::Execute(const OperationSetting& setting);

// Tells the host which image lies under the point, and hands `token` back to it.
template <>
struct IMAGE_ENGINE_OPERATION<EngineMessage::kReportImageAt> {
  bool Execute(const OperationSetting& setting);

  std::int32_t token = 0;
  platform::Point point;
};

// Marked images, and the subset that shows only them.
template <>
struct IMAGE_ENGINE_OPERATION<EngineMessage::kToggleMark> {
  bool Execute(const OperationSetting& setting);

  platform::Point point;
};
template <>
bool IMAGE_ENGINE_OPERATION<EngineMessage::kClearMarks>::Execute(const OperationSetting& setting);
template <>
bool IMAGE_ENGINE_OPERATION<EngineMessage::kSubsetOn>::Execute(const OperationSetting& setting);
template <>
bool IMAGE_ENGINE_OPERATION<EngineMessage::kSubsetOff>::Execute(const OperationSetting& setting);

// Images that keep a view of their own, and don't follow the leading one.
template <>
struct IMAGE_ENGINE_OPERATION<EngineMessage::kToggleOwnView> {
  bool Execute(const OperationSetting& setting);

  platform::Point point;
};
template <>
bool IMAGE_ENGINE_OPERATION<EngineMessage::kClearOwnViews>::Execute(const OperationSetting& setting);

}  // namespace NUV_image
