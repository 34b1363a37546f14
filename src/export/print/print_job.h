#pragma once

#include <string>

#include "include/engine/export_records.h"
#include "operation/operation.h"

namespace NUV_image {

class TgbDrawMPRControl;

enum class PrintMode : std::uint8_t {
  // A record for each image, which is to fill a cell like the active one.
  kRange,
  kMarked,
  // The same while the cells show something else: it is to fill the whole view.
  kRangeInWholeView,
  kMarkedInWholeView,
  // One page.
  kScreen,
  kScreenInTwoFrames,
  kMprViews,
};

// Writes print records into a folder, and last the status. A range ends at the first image that fails; of the
// marked ones the others are still printed.
template <>
struct IMAGE_ENGINE_OPERATION<EngineMessage::kPrintJob> {
  bool Execute(const OperationSetting& setting);

  std::string folder;
  PrintMode mode;
  DicomPrintRequest range;
  TgbDrawMPRControl* mpr_control = nullptr;  // borrowed
};

}  // namespace NUV_image
