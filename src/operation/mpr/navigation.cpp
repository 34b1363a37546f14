/*
 * Carries out one step on the navigation view. `std::visit` hands the step to its overload in
 * `Steps`, which as a rule changes the control first, then renders the cell and blits the buffer
 * to the window. When the next navigation step in the queue is of the same kind, a step that ends
 * in `Show` keeps its change but leaves the picture to that one.
 */
#include "operation/mpr/navigation.h"

#include "operation/basis.h"

namespace NUV_image {
namespace {

using namespace navigation_step;

class Steps : TgbImageEngineOperarionBasis {
 public:
  Steps(const OperationSetting& setting, TgbMPRNavigationControl& control, bool overtaken)
      : TgbImageEngineOperarionBasis(setting), control_(control), overtaken_(overtaken) {}

  bool operator()(Redraw) const { return Show(); }

  bool operator()(Zoom step) const {
    control_.SetZoom(step.zoom);
    return Show();
  }

  // Doesn't look at `overtaken_`: each pick that renders sends its own point, even when another
  // one waits. After a failed rendering nothing is sent and the target stays.
  bool operator()(Pick step) const {
    if (!Render({step})) return false;
    control_.SendTriangulationPoint();
    control_.MoveTarget(step.point);
    return Paint();
  }

  bool operator()(Resize step) const {
    if (!CanBePainted(platform::Rect::At({}, step.size))) return false;
    control_.SetCellRect(step.size);
    return ShowWithoutTarget();
  }

  bool operator()(Next) const {
    control_.NextOblique();
    return ShowWithoutTarget();
  }

  bool operator()(Previous) const {
    control_.PreviousOblique();
    return ShowWithoutTarget();
  }

  bool operator()(Angle step) const {
    control_.SelectObliqueByAngle(step.degrees);
    return ShowWithoutTarget();
  }

  bool operator()(Inversion step) const {
    control_.view().inverted = step.on;
    return Show();
  }

  bool operator()(Repaint step) const {
    if (!step.keep_target) control_.RefreshCell();
    return Paint();
  }

 private:
  bool Render(const OperationParameters<OperationKind::kMPRNavigation>& parameters) const {
    TgbImageMatrixCell* cell = control_.GetCell();
    return cell && RenderCell(parameters, *cell, control_);
  }
  bool Paint() const { return BlitBufferToWindow(setting_, control_.GetMatrix(), setting_.window); }
  bool Show() const { return overtaken_ || (Render({Redraw{}}) && Paint()); }
  // Refreshes the cell for an overtaken step too; only the drawing is left out.
  bool ShowWithoutTarget() const { return control_.RefreshCell() && Show(); }

  TgbMPRNavigationControl& control_;
  const bool overtaken_;
};

}  // namespace

// With zoom at index 1, a zoom with another zoom next in the queue draws nothing; with `Next`,
// index 4, waiting there, it draws.
bool IMAGE_ENGINE_OPERATION<EngineMessage::kMprNavigation>::Execute(const OperationSetting& setting) {
  return std::visit(Steps(setting, control, IsQueued(EngineMessage::kMprNavigation, step.index())), step);
}

}  // namespace NUV_image
