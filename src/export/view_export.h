#pragma once

#include "operation/operation.h"

namespace NUV_image {

// Sends the picture of the whole view to a window.
template <>
struct IMAGE_ENGINE_OPERATION<EngineMessage::kExportView> {
  bool Execute(const OperationSetting& setting);

  platform::WindowHandle target = 0;
};

}  // namespace NUV_image
