// A capture is the view at a size of the host's choice, sent to a window as a secondary capture.
#pragma once

#include "operation/operation.h"

namespace NUV_image {

class TgbDrawMPRControl;

// How a view grows or shrinks, in its own shape, to fit into a capture.
struct CaptureScale {
  // Nothing for a capture that is empty, or too large to be drawn or sent.
  static std::optional<CaptureScale> Of(const platform::Rect& view, platform::Size capture);

  platform::Rect view;
  double factor;
};

// The cells as they are, without their corner texts, in the middle of a black picture.
template <>
struct IMAGE_ENGINE_OPERATION<EngineMessage::kCapture> {
  bool Execute(const OperationSetting& setting);

  platform::WindowHandle target = 0;
  platform::Size size;
};

// The MPR views with their texts. It renders them at the capture's scale, and then again at their own.
template <>
struct IMAGE_ENGINE_OPERATION<EngineMessage::kCaptureMpr> {
  bool Execute(const OperationSetting& setting);

  platform::WindowHandle target = 0;
  platform::Size size;
  TgbDrawMPRControl* views = nullptr;
};

}  // namespace NUV_image
