#pragma once

#include <span>

#include "mpr/operations_clients.h"
#include "mpr/views/control.h"
#include "render/mpr/parameters.h"
#include "render/mpr/plane_drawing.h"

namespace NUV_image {

// Changes the values of a `TgbDrawMPRControl`, cuts the planes that depend on them, and draws its views with
// their lines and texts. A view that has no plane yet gets one, whatever the change.
class TgbImageOperationMPR final : public TgbImageOperationPlane {
 public:
  // False also for an image that is no such control, and without the component that cuts.
  bool SetUp(TgbImageInstance& image, TgbImageMatrixCell& cell,
             const TgbComDynamicOperationsClient& client) override;

  // After a failure the control's zoom, pan, window and planes are as they were.
  bool Run(const OperationParameters<OperationKind::kMPR>& parameters);

 private:
  enum class Cut { kMissing, kAnew };

  // Lines, targets and texts follow.
  bool ApplyAndShow(const MprChange& change);
  bool Show(mpr_change::Refresh) { return DrawAll(Cut::kAnew); }
  bool Show(mpr_change::SlabMode) { return DrawAll(Cut::kAnew); }
  bool Show(mpr_change::Option) { return DrawAll(Cut::kAnew); }
  bool Show(mpr_change::RefreshWithTargets) { return DrawAll(Cut::kMissing); }
  bool Show(mpr_change::Relayout);
  bool Show(mpr_change::Zoom) { return DrawAllWithoutLines(); }
  bool Show(mpr_change::Pan) { return DrawAllWithoutLines(); }
  bool Show(mpr_change::Window) { return DrawAllWithoutLines(); }
  bool Show(mpr_change::Inversion) { return DrawAll(Cut::kMissing); }
  bool Show(mpr_change::Thickness change) { return ShowSlab(change.view); }
  bool Show(mpr_change::Move change) { return ShowSlab(change.view); }
  bool Show(const mpr_change::MoveAll&);
  bool Show(mpr_change::ObliqueBase change);
  bool Show(mpr_change::Turn) { return DrawObliqueView(Cut::kAnew); }
  bool Show(const mpr_change::Turns&) { return true; }
  bool Show(mpr_change::RefreshOblique) { return DrawObliqueView(Cut::kAnew); }

  bool ShowSlab(MprView view);
  bool DrawAllWithoutLines();
  bool DrawAll(Cut cut);
  bool DrawViews(std::span<const MprView> views, Cut cut);
  bool DrawObliqueView(Cut cut);
  bool CutObliquePlane();
  bool DrawView(MprView view);

  TgbDrawMPRControl* control_ = nullptr;
  TgbComMPROperationsClient orthogonal_client_;
  TgbComObliqueOperationsClient oblique_client_;
};

}  // namespace NUV_image
