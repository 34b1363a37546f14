/*
 * Carries out one change on an MPR control, from the altered values to redrawn cells. `Run`
 * applies the change, and the type of the change picks the `Show` overload, which says how much is
 * cut again and drawn. Planes live in the control's buffers, so what was cut for one change can be
 * drawn again for the next. `SetUp` must have succeeded first, as the rest uses `control_` without
 * a check.
 */
#include "render/mpr/views.h"

#include <algorithm>
#include <vector>

#include "platform/system/swallowed.h"
#include "render/mpr/reconstruction.h"

namespace NUV_image {
namespace {

using namespace mpr_change;

// The measurements of a view stay, but a new plane has other values, and an oblique one may have another
// scale.
void RewriteTexts(TgbDrawMPRControl& control, MprView view) {
  TgbMPRBuffer& buffer = control.GetBuffer(view);
  buffer.UpdatePixelValueTexts();
  buffer.UpdateLengthMeasurementTexts();
  buffer.UpdateAreaMeasurementTexts();
  // Texts of another size may need other places.
  buffer.FollowPicture(*control.GetViewCell(view), *buffer.picture_map(), control.GetLabelFont(view));
}

}  // namespace

bool TgbImageOperationMPR::SetUp(TgbImageInstance& image, TgbImageMatrixCell& cell,
                                 const TgbComDynamicOperationsClient& client) {
  // Another kind of image gives null here, which ends the chain before the clients are created. A
  // client that already has its interface is kept.
  control_ = dynamic_cast<TgbDrawMPRControl*>(&image);
  return control_ && TgbImageOperationPlane::SetUp(image, cell, client) &&
         (orthogonal_client_.GetInterfaceA() || orthogonal_client_.Create()) &&
         (oblique_client_.GetOperationsInterface() || oblique_client_.Create());
}

bool TgbImageOperationMPR::Run(const OperationParameters<OperationKind::kMPR>& parameters) {
  // Taken before the change is applied, since a cut may fail after the control has its new values.
  const MprParameters before = control_->GetParameters();
  const bool done = ApplyAndShow(parameters.change);
  if (!done) control_->SetParameters(before);
  return done;
}

// An exception derived from `std::exception`, such as a failed allocation while cutting, becomes
// false here, so that `Run` still puts the parameters back.
bool TgbImageOperationMPR::ApplyAndShow(const MprChange& change) try {
  if (!ApplyChange(*control_, change) ||
      !std::visit([this](const auto& values) { return Show(values); }, change))
    return false;
  control_->DrawMarks();
  control_->DrawThicknessTexts();
  return true;
} catch (const std::exception&) {
  platform::ReportSwallowed();
  return false;
}

bool TgbImageOperationMPR::Show(Relayout) {
  control_->RenderViews();
  return DrawAll(Cut::kMissing);
}

bool TgbImageOperationMPR::Show(const MoveAll&) {
  if (!DrawViews(kOrthogonalViews, Cut::kMissing)) return false;
  control_->SetLastPlane({});
  return true;
}

bool TgbImageOperationMPR::Show(ObliqueBase change) {
  // A plane that is still turned is the one on show.
  if (!DrawObliqueView(control_->GetObliquePlane() ? Cut::kMissing : Cut::kAnew)) return false;
  control_->SetLastPlane(change.view);
  return true;
}

// Neither the other views nor the oblique one are drawn here. `RefreshOblique` brings the latter
// up to date.
bool TgbImageOperationMPR::ShowSlab(MprView view) {
  if (!DrawViews({&view, 1}, Cut::kMissing)) return false;
  control_->SetLastPlane(view);
  control_->SetBusy(false);
  return true;
}

bool TgbImageOperationMPR::DrawAllWithoutLines() {
  if (!DrawAll(Cut::kMissing)) return false;
  control_->SetLastPlane({});
  return true;
}

bool TgbImageOperationMPR::DrawAll(Cut cut) {
  // The orthogonal views go first, so that an oblique view that is not turned copies a base that
  // has just been brought up to date.
  return DrawViews(kOrthogonalViews, cut) && DrawObliqueView(cut);
}

bool TgbImageOperationMPR::DrawViews(std::span<const MprView> views, Cut cut) {
  // Kept until the end, as only views with a new plane need their texts rewritten, and only after
  // they are drawn.
  std::vector<MprView> due;
  std::ranges::copy_if(views, std::back_inserter(due),
                       [&](MprView view) { return cut == Cut::kAnew || LacksPlane(*control_, view); });
  if (!due.empty() && !Reconstruct(*control_, due, *orthogonal_client_.GetInterfaceA())) return false;
  if (!std::ranges::all_of(views, [this](MprView view) { return DrawView(view); })) return false;
  for (const MprView view : due) RewriteTexts(*control_, view);
  return true;
}

bool TgbImageOperationMPR::DrawObliqueView(Cut cut) {
  TgbMPRBuffer& buffer = control_->GetBuffer(kObliqueView);
  if (cut == Cut::kMissing && !buffer.plane().IsEmpty()) return DrawView(kObliqueView);
  if (!CutObliquePlane() || !DrawView(kObliqueView)) return false;
  RewriteTexts(*control_, kObliqueView);
  return true;
}

bool TgbImageOperationMPR::CutObliquePlane() {
  if (const auto turned = control_->GetObliquePlane())
    return ReconstructOblique(*control_, *turned, *oblique_client_.GetOperationsInterface());
  // Without a turn the oblique view is a copy of its base, which must have a plane before it can
  // be copied.
  const MprView base = control_->GetObliqueBase();
  if (LacksPlane(*control_, base) && !DrawViews({&base, 1}, Cut::kMissing)) return false;
  control_->GetBuffer(kObliqueView).CopyStateFrom(control_->GetBuffer(base));
  return true;
}

bool TgbImageOperationMPR::DrawView(MprView view) {
  TgbImageMatrixCell* cell = control_->GetViewCell(view);
  if (!cell) return false;
  TgbMPRBuffer& buffer = control_->GetBuffer(view);
  // The measurements follow the same placement that the plane was drawn with, so both land on the
  // same pixels.
  const Placement placement = buffer.Place(control_->view(), *cell);
  if (!DrawPlane(buffer.plane(), buffer.view(), placement, *cell)) return false;
  buffer.FollowPicture(*cell, placement.map(), control_->GetLabelFont(view));
  buffer.SetDrawn(true);
  return true;
}

}  // namespace NUV_image
