// What a request does to the reconstructed views before they are drawn. Lengths are in mm; a view is one of
// the orthogonal ones.
#pragma once

#include <cstdint>
#include <variant>

#include "include/components/volume.h"
#include "mpr/view.h"
#include "render/view_change.h"

namespace NUV_image {

class TgbDrawMPRControl;

namespace mpr_change {

// For all four views. A zoom or a pan ends the fitting.
using view_change::Inversion;
using view_change::Pan;
using view_change::Window;
using view_change::Zoom;

// These cut all views anew.
struct Refresh {};
struct SlabMode {
  components::SlabMode mode;
};
struct Option {
  std::int8_t option = 0;
};
// After slabs have changed. It leaves the oblique view as it is, as do all that move a slab.
struct RefreshWithTargets {};
// After the layout mode or the active cell has changed.
struct Relayout {};

// Both keep the slab inside the volume, and show its lines.
struct Thickness {
  MprView view;
  double thickness = 0;
};
struct Move {
  MprView view;
  double step = 0;
};
// Also out of the volume.
struct MoveAll {
  ByOrthogonalView<double> steps;
};

// Shows the lines of that plane. The oblique view starts anew from it, unless it did so before: two joined
// viewers may differ in whether the lines were on show.
struct ObliqueBase {
  MprView view;
};
// Turns the line in `view`, and the oblique plane with it. Refused for the base itself, which has no line.
struct Turn {
  MprView view;
  double degrees = 0;
};
// Only stored.
struct Turns {
  ByOrthogonalView<double> degrees;
};
struct RefreshOblique {};

}  // namespace mpr_change

using MprChange =
    std::variant<mpr_change::Refresh, mpr_change::SlabMode, mpr_change::Option,
                 mpr_change::RefreshWithTargets, mpr_change::Relayout, mpr_change::Zoom, mpr_change::Pan,
                 mpr_change::Window, mpr_change::Inversion, mpr_change::Thickness, mpr_change::Move,
                 mpr_change::MoveAll, mpr_change::ObliqueBase, mpr_change::Turn, mpr_change::Turns,
                 mpr_change::RefreshOblique>;

// Changes the control's values alone, for a request that gives way to a newer one: pictures, lines and
// measurements follow at the next drawing. False, and no change, for one that is refused or makes no sense.
bool ApplyChange(TgbDrawMPRControl& control, const MprChange& change);

}  // namespace NUV_image
