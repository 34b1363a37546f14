#pragma once

#include "operation/operation.h"

namespace NUV_image {

class TgbDrawMPRControl;

// Sends the setting's window three pictures of that size: the plane of the oblique view, and two views in
// which it is a line. Nothing is sent when one of them fails.
template <>
struct IMAGE_ENGINE_OPERATION<EngineMessage::kMprSnapshot> {
  bool Execute(const OperationSetting& setting);

  platform::Size size;
  TgbDrawMPRControl* mpr_control = nullptr;  // borrowed
};

}  // namespace NUV_image
