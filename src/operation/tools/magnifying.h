#pragma once

#include <variant>

#include "display/cells/magnifier.h"
#include "operation/operation.h"

namespace NUV_image {

class TgbDrawMPRControl;

namespace lens_change {

// Where it was last, over whatever is there now.
struct Appear {};
// The lens stays on the spot that it shows. When that has left the cell, it goes to the middle.
struct Refresh {};
// It takes the window of the picture there, as it does on entering another cell.
struct Place {
  platform::Point point;
};
struct Move {
  platform::Point step;
};
// Both end the following of the picture's window.
struct Window {
  GreyWindow window;
};
struct WindowStep {
  platform::Point step;  // in width, and in centre
};
struct Follow {
  bool on = true;
};
struct Zoom {
  double zoom = 1;
};
struct UsualZoom {
  double zoom = 1;
};
// The usual zoom, and the picture's window.
struct Reset {};
struct Size {
  std::int32_t size = 0;
};
struct Shape {
  bool is_elliptic = false;
};

}  // namespace lens_change

using LensChange =
    std::variant<lens_change::Appear, lens_change::Refresh, lens_change::Place, lens_change::Move,
                 lens_change::Window, lens_change::WindowStep, lens_change::Follow, lens_change::Zoom,
                 lens_change::UsualZoom, lens_change::Reset, lens_change::Size, lens_change::Shape>;

// Changes the lens, and paints the window with it. The painting is left to a newer one that waits.
template <>
struct IMAGE_ENGINE_OPERATION<EngineMessage::kMagnifier> {
  bool Execute(const OperationSetting& setting);

  TgbImageMagnifier& lens;
  LensChange change;
  TgbDrawMPRControl* views = nullptr;  // in MPR mode
};

}  // namespace NUV_image
