#pragma once

#include <string>

#include "include/engine/reslice_records.h"
#include "operation/operation.h"

namespace NUV_image {

class TgbDrawMPRControl;

// Writes slices that are parallel to the plane of the oblique view into a folder, and last the status.
template <>
struct IMAGE_ENGINE_OPERATION<EngineMessage::kStackCreation> {
  bool Execute(const OperationSetting& setting);

  std::string folder;
  StackCreationRequest request;
  const TgbDrawMPRControl* mpr_control = nullptr;  // borrowed
};

}  // namespace NUV_image
