/*
 * Applies one requested change to the stored values of the reconstructed views, without drawing.
 * ApplyChange first refuses what makes no sense, then lets Applier pick the overload for the kind
 * of change. View settings and slab mode go through the control, while slabs and turns are written
 * straight into its planes.
 */
#include "render/mpr/changes.h"

#include <algorithm>
#include <cmath>

#include "mpr/views/control.h"

namespace NUV_image {
namespace {

using namespace mpr_change;

bool MakesSense(const MprChange& change) {
  return std::visit(
      [](const auto& values) {
        if constexpr (requires { values.view; }) return values.view < kObliqueView;
        // isnormal rules out zero, infinities and NaN, the comparison negative zooms.
        if constexpr (requires { values.zoom; }) return std::isnormal(values.zoom) && values.zoom > 0;
        return true;
      },
      change);
}

struct Applier {
  // The others change no value.
  void operator()(const auto& change) const {
    if constexpr (std::is_constructible_v<ViewChange, decltype(change)>) {
      control.view() = Changed(control.view(), change, /*layers_follow_image=*/false);
    }
  }
  void operator()(SlabMode change) const { control.SetSlabMode(change.mode); }
  void operator()(Option change) const { control.SetMPROption66(change.option); }

  void operator()(Thickness change) const {
    const VolumeAxis normal = kViewAxes[change.view].normal;
    const double off_middle = std::abs(control.GetSlabInVolume(change.view).position);
    const double room = control.GetExtent(normal) - 2 * off_middle;
    // In an extent of 200, a slab 30 off the middle has room for 140. The spacing is applied last,
    // so a slab gets at least one voxel even where the room is less.
    planes.slabs[change.view].thickness =
        std::max(control.GetSpacing(normal), std::min(change.thickness, room));
  }
  void operator()(Move change) const {
    const auto [position, thickness] = control.GetSlabInVolume(change.view);
    const double farthest = std::max(0.0, (control.GetExtent(kViewAxes[change.view].normal) - thickness) / 2);
    // The limited step is added as a difference, since the stored position needn't equal the one
    // in the volume. With an extent of 200 and a thickness of 20 the farthest is 90, so a step of
    // 30 from 80 adds 10.
    planes.slabs[change.view].position +=
        std::max(-farthest, std::min(position + change.step, farthest)) - position;
  }
  void operator()(const MoveAll& change) const {
    for (const MprView view : kOrthogonalViews) planes.slabs[view].position += change.steps[view];
  }

  void operator()(ObliqueBase change) const {
    // Compared before the new base is set; choosing the same base again keeps the turns.
    if (control.GetObliqueBase() != change.view) planes.turns = {};
    control.SetObliqueBase(change.view);
  }
  void operator()(Turn change) const {
    // A turn in one view drops those of the others.
    planes.turns = {};
    planes.turns[change.view] = change.degrees;
  }
  void operator()(const Turns& change) const { planes.turns = change.degrees; }

  TgbDrawMPRControl& control;
  MprPlanes& planes;
};

}  // namespace

bool ApplyChange(TgbDrawMPRControl& control, const MprChange& change) {
  const auto* turn = std::get_if<Turn>(&change);
  if (!MakesSense(change) || (turn && turn->view == control.GetObliqueBase())) return false;
  std::visit(Applier{control, control.planes()}, change);
  return true;
}

}  // namespace NUV_image
