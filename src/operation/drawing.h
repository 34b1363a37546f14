// The operations that have the worker render the visible cells, and then show them.
#pragma once

#include "operation/operation.h"
#include "render/parameters.h"

namespace NUV_image {

// Changes the view of all images that don't keep their own, and tells the host. A mere redraw is for all.
template <>
struct IMAGE_ENGINE_OPERATION<EngineMessage::kDraw> {
  bool Execute(const OperationSetting& setting);

  ViewChange change;
};

template <>
struct IMAGE_ENGINE_OPERATION<EngineMessage::kOverlay> {
  bool Execute(const OperationSetting& setting);

  ItemMask planes;
};

// With an empty mask it takes the annotations away.
template <>
struct IMAGE_ENGINE_OPERATION<EngineMessage::kAnnotation> {
  bool Execute(const OperationSetting& setting);

  ItemMask annotations;
};

// Draws a cell of the caller's over the matrix.
template <>
struct IMAGE_ENGINE_OPERATION<EngineMessage::kCurve> {
  bool Execute(const OperationSetting& setting);

  TgbDrawCurveControl* control = nullptr;
  OperationParameters<OperationKind::kCurve> curve;
};

// Gives the images the geometry of their presentation states. It paints nothing.
template <>
struct IMAGE_ENGINE_OPERATION<EngineMessage::kDisplayedArea> {
  bool Execute(const OperationSetting& setting);

  std::int32_t chosen = TgbImageMatrixCell::kNoImage;  // with a view of its own it takes part alone
};

template <>
bool IMAGE_ENGINE_OPERATION<EngineMessage::kShutter>::Execute(const OperationSetting& setting);

}  // namespace NUV_image
