#pragma once

#include <string>

#include "operation/operation.h"

namespace NUV_image {

// Writes a video with one frame for each image on show, and tells `report_window` how it goes. Without that
// window it does nothing.
template <>
struct IMAGE_ENGINE_OPERATION<EngineMessage::kVideo> {
  bool Execute(const OperationSetting& setting);

  std::string destination;
  std::int32_t quality = 100;
  std::int32_t rate = 10;
  platform::Size size;  // a side that isn't above 0 and below the screen's is the view's
  platform::WindowHandle report_window = 0;
  bool mpr_mode = false;
};

}  // namespace NUV_image
