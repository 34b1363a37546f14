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

  bool ApplyAndShow(const MprChange& change);
  bool Show(mpr_change::Refresh);
  bool Show(mpr_change::SlabMode) { return Show(mpr_change::Refresh{}); }
  bool Show(mpr_change::Option) { return Renew(Cut::kAnew, Cut::kAnew); }
  bool Show(mpr_change::RefreshWithTargets) { return Renew(Cut::kAnew, Cut::kMissing); }
  bool Show(mpr_change::Relayout);
  bool Show(mpr_change::Zoom) { return RedrawWithoutLines(); }
  bool Show(mpr_change::Pan) { return RedrawWithoutLines(); }
  bool Show(mpr_change::Window) { return RedrawWithoutLines(); }
  bool Show(mpr_change::Inversion) { return DrawAll(Cut::kMissing, Cut::kMissing); }
  bool Show(mpr_change::Thickness change);
  bool Show(mpr_change::Move change) { return ShowSlab(change.view); }
  bool Show(const mpr_change::MoveAll&);
  bool Show(mpr_change::ObliqueBase change);
  bool Show(mpr_change::Turn);
  bool Show(const mpr_change::Turns&) { return true; }
  bool Show(mpr_change::RefreshOblique) { return Show(mpr_change::Turn{}); }

  bool Renew(Cut orthogonal, Cut oblique);
  bool RedrawWithoutLines();
  bool ShowSlab(MprView view);
  void ShowLines();
  void ShowTargets();

  bool DrawAll(Cut orthogonal, Cut oblique);
  bool DrawViews(std::span<const MprView> views, Cut cut);
  bool DrawObliqueView(Cut cut);
  bool CutObliquePlane();
  bool DrawView(MprView view);

  TgbDrawMPRControl* control_ = nullptr;
  TgbComMPROperationsClient orthogonal_client_;
  TgbComObliqueOperationsClient oblique_client_;
};

}  // namespace NUV_image
