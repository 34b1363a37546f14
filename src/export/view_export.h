#pragma once

#include "operation/operation.h"

namespace NUV_image {

// The cells and the gaps around them, as they were last rendered.
std::optional<platform::Bitmap> DrawToDib(TgbImageMatrix& matrix);

// Sends the picture of the whole view to a window.
template <>
struct IMAGE_ENGINE_OPERATION<EngineMessage::kExportView> {
  bool Execute(const OperationSetting& setting);

  platform::WindowHandle target = 0;
};

}  // namespace NUV_image
