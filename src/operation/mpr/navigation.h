// The operations on the navigation view. The window of their setting is that view's own.
#pragma once

#include <variant>

#include "mpr/navigation/control.h"
#include "operation/operation.h"
#include "render/mpr/parameters.h"

namespace NUV_image {

// Beside those that the worker knows.
namespace navigation_step {

struct Resize {
  platform::Size size;
};
struct Next {};
struct Previous {};
struct Angle {
  std::int32_t degrees = 0;
};
using view_change::Inversion;
// Renders nothing.
struct Repaint {
  bool keep_target = true;
};

}  // namespace navigation_step

using NavigationStep =
    std::variant<navigation_step::Redraw, navigation_step::Zoom, navigation_step::Pick,
                 navigation_step::Resize, navigation_step::Next, navigation_step::Previous,
                 navigation_step::Angle, navigation_step::Inversion, navigation_step::Repaint>;

// Its sub-kind is the index of the step.
template <>
struct IMAGE_ENGINE_OPERATION<EngineMessage::kMprNavigation> {
  bool Execute(const OperationSetting& setting);

  TgbMPRNavigationControl& control;
  NavigationStep step;
};

// Computes all projections, and holds the engine until they are done or asked to stop.
template <>
struct IMAGE_ENGINE_OPERATION<EngineMessage::kMprSequence> {
  bool Execute(const OperationSetting& setting);

  TgbMPRNavigationControl& control;
};

}  // namespace NUV_image
