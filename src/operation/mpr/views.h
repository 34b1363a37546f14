// The operations on the four views of MPR mode.
#pragma once

#include <variant>

#include "mpr/triangulation_point.h"
#include "operation/mpr/sight.h"
#include "operation/operation.h"
#include "render/mpr/changes.h"

namespace NUV_image {

// What is asked for beside the changes that the worker knows.
namespace mpr_step {

// Takes over the cells, for planes that the next step will cut. That thread gets picks and fitting zooms.
struct Prepare {
  platform::ThreadId listener = 0;
};
// That window hears of the volume's range of values now, and later of its windows.
struct Announce {
  platform::WindowHandle window = 0;
};
// Only lays the cells out.
struct Resize {
  platform::Rect rect;
};
// The oblique view stands for the grid.
struct Layout {
  MprView large;
};
// Makes the view at that point the large one; the large one itself brings the grid back.
struct ToggleLarge {
  platform::Point point;
};
struct Window {
  GreyWindow window;
  bool announce = false;
};
struct HideLines {};
// Tells the listener where in the volume a point of the window is.
struct Pick {
  platform::Point point;
};
// Comes back to the listener, behind the points of all earlier picks.
struct FollowPicks {
  PointExchange exchange;
};
// All three at once, and perhaps with targets where they cross. A partner may have come or gone, and changed
// the slices.
struct PlaceSlabs {
  SliceRange slices;
  ByOrthogonalView<components::Slab> slabs;
  bool with_targets = true;
};
// From now on, listener and partner are told each zoom at which the views would fill their cells.
struct Fit {};
// The listener's answer: it takes the pan back, and the fitting goes on.
struct FittingZoom {
  double zoom = 1;
};
struct Store {};
// All but the turns.
struct Restore {};
// What two joined viewers must have alike, since they will get the same mouse.
struct StartOver {
  ByOrthogonalView<components::Slab> slabs;
};

}  // namespace mpr_step

using MprStep = std::variant<MprChange, mpr_step::Prepare, mpr_step::Announce, mpr_step::Resize,
                             mpr_step::Layout, mpr_step::ToggleLarge, mpr_step::Window, mpr_step::HideLines,
                             mpr_step::Pick, mpr_step::FollowPicks, mpr_step::PlaceSlabs, mpr_step::Fit,
                             mpr_step::FittingZoom, mpr_step::Store, mpr_step::Restore, mpr_step::StartOver>;

// The same for steps of which the later one draws all that the earlier one would.
platform::WParam SubKindOf(const MprStep& step);

// All four as they now stand, whatever waits in the queue.
bool RenderMprViews(const OperationSetting& setting, TgbDrawMPRControl& control);

struct TgbImageEngineOperationMPRBase {
  // When the next operation of that number has the same sub-kind, this one changes values and draws nothing.
  bool Run(const OperationSetting& setting, EngineMessage number) const;

  TgbDrawMPRControl& control;
  MprSight& sight;
  MprStep step;
};

// The numbers differ only in what gives way to what: slab moves that alternate with renewals of the oblique
// view still cost one picture of each.
template <EngineMessage kMessage>
requires(kMessage == EngineMessage::kMprView || kMessage == EngineMessage::kMprOblique ||
         kMessage == EngineMessage::kMprScale ||
         kMessage == EngineMessage::kMprStoredView) struct IMAGE_ENGINE_OPERATION<kMessage>
    : TgbImageEngineOperationMPRBase {
  bool Execute(const OperationSetting& setting) { return Run(setting, kMessage); }
};

}  // namespace NUV_image
