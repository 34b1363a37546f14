// The operations that page through the stack. Images that come into view follow the leading one. At either
// end of the stack no cell changes, but the host is told and the view is drawn all the same.
#pragma once

#include "operation/operation.h"

namespace NUV_image {

// By one image.
template <>
bool IMAGE_ENGINE_OPERATION<EngineMessage::kStepForward>::Execute(const OperationSetting& setting);
template <>
bool IMAGE_ENGINE_OPERATION<EngineMessage::kStepBack>::Execute(const OperationSetting& setting);

// By as many as there are cells.
template <>
bool IMAGE_ENGINE_OPERATION<EngineMessage::kPageForward>::Execute(const OperationSetting& setting);
template <>
bool IMAGE_ENGINE_OPERATION<EngineMessage::kPageBack>::Execute(const OperationSetting& setting);

template <>
bool IMAGE_ENGINE_OPERATION<EngineMessage::kGoFirst>::Execute(const OperationSetting& setting);
template <>
bool IMAGE_ENGINE_OPERATION<EngineMessage::kGoLast>::Execute(const OperationSetting& setting);

// In the first cell, or as far to the front as the end of the stack allows.
template <>
struct IMAGE_ENGINE_OPERATION<EngineMessage::kShowImage> {
  bool Execute(const OperationSetting& setting);

  std::int32_t index = 0;  // is held inside the stack
};

}  // namespace NUV_image
