// The parameters of the requests that draw an image and what its presentation state puts over it.
#pragma once

#include <cstdint>

#include "platform/drawing/font.h"
#include "render/context.h"
#include "render/view_change.h"

namespace NUV_image {

// Bit n stands for item n, and for every 32nd item after it.
struct ItemMask {
  static constexpr std::int32_t kAll = -1;

  bool Has(std::size_t item) const { return bits >> (item % 32) & 1; }
  void Add(std::size_t item) { bits |= 1u << (item % 32); }

  std::int32_t bits = kAll;
};

template <>
struct OperationParameters<OperationKind::kDraw> {
  ViewChange change;
};

template <>
struct OperationParameters<OperationKind::kOverlay> {
  ItemMask planes;
};

// No curve is drawn: the request only passes through the worker.
template <>
struct OperationParameters<OperationKind::kCurve> {
  ItemMask curves;
  double scale = 1;
  std::int32_t step = 0;
};

template <>
struct OperationParameters<OperationKind::kAnnotation> {
  ItemMask annotations;
  platform::FontHandle font = 0;  // for an image whose information object has none
};

template <>
struct OperationParameters<OperationKind::kDisplayedArea> {};

template <>
struct OperationParameters<OperationKind::kShutter> {};

}  // namespace NUV_image
