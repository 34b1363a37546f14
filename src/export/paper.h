#pragma once

#include <string>

#include "operation/operation.h"

namespace NUV_image {

// Prints the picture of the whole view on paper, one document for each copy.
template <>
struct IMAGE_ENGINE_OPERATION<EngineMessage::kPrintMatrix> {
  bool Execute(const OperationSetting& setting);

  std::int32_t copies = 1;
  std::string printer_name = "";  // empty for the default printer
};

}  // namespace NUV_image
