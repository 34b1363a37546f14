// The operations that change or report how the images are presented. None of them draws.
#pragma once

#include "include/engine/records.h"
#include "operation/operation.h"

namespace NUV_image {

// Gives one image the window of its VOI item, or the automatic one when it has none. Unless it keeps its own
// view, the other cells take the user's choice with it.
template <>
struct IMAGE_ENGINE_OPERATION<EngineMessage::kWindowFromVoi> {
  bool Execute(const OperationSetting& setting);

  std::int32_t index = 0;
};

// Every shown image is as its presentation state says, and sharpening is off.
template <>
bool IMAGE_ENGINE_OPERATION<EngineMessage::kResetView>::Execute(const OperationSetting& setting);

// The shown images take over the view of a partner.
template <>
struct IMAGE_ENGINE_OPERATION<EngineMessage::kTakeView> {
  bool Execute(const OperationSetting& setting);

  ViewStateRecord view;
};

// Tells the host all about the view.
template <>
bool IMAGE_ENGINE_OPERATION<EngineMessage::kReportView>::Execute(const OperationSetting& setting);

// Tells the host that the operations before it have run.
template <>
bool IMAGE_ENGINE_OPERATION<EngineMessage::kNotifyDone>::Execute(const OperationSetting& setting);

template <>
struct IMAGE_ENGINE_OPERATION<EngineMessage::kPalette> {
  bool Execute(const OperationSetting& setting);

  PaletteRecord palette;
};

// Switches the VOI items of all images off: for good, in favour of automatic windows, or until `kVoisBack`.
template <>
struct IMAGE_ENGINE_OPERATION<EngineMessage::kVoisOff> {
  bool Execute(const OperationSetting& setting);

  bool for_good = false;
};
template <>
bool IMAGE_ENGINE_OPERATION<EngineMessage::kVoisBack>::Execute(const OperationSetting& setting);

}  // namespace NUV_image
