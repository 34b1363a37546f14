// The parameters of the requests that draw a volume. Their image is the control of the views.
#pragma once

#include <variant>

#include "render/context.h"
#include "render/mpr/changes.h"

namespace NUV_image {

// For a `TgbDrawMPRControl`.
template <>
struct OperationParameters<OperationKind::kMPR> {
  MprChange change;
};

namespace navigation_step {

using view_change::Redraw;
using view_change::Zoom;
// Makes the brightest voxel under a point of the window the control's triangulation point. Draws nothing.
struct Pick {
  platform::Point point;
};

}  // namespace navigation_step

// For a `TgbMPRNavigationControl`, and its cell.
template <>
struct OperationParameters<OperationKind::kMPRNavigation> {
  std::variant<navigation_step::Redraw, navigation_step::Zoom, navigation_step::Pick> step;
};

}  // namespace NUV_image
