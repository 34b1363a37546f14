/*
 * Draws the current projection of a navigation control, or finds the voxel under a point of it.
 * SetUp must have succeeded before Run, which needs the control and the triangulation client. A
 * pick goes to Triangulate and stores a point; the other steps draw the plane and then store the
 * view.
 */
#include "render/mpr/navigation.h"

#include "mpr/stack_volume.h"

namespace NUV_image {

bool TgbImageOperationMPRNavigation::SetUp(TgbImageInstance& image, TgbImageMatrixCell& cell,
                                           const TgbComDynamicOperationsClient& client) {
  control_ = dynamic_cast<TgbMPRNavigationControl*>(&image);
  // The client is created once and kept for later calls.
  return control_ && TgbImageOperationPlane::SetUp(image, cell, client) &&
         (triangulation_client_.GetInterfaceB() || triangulation_client_.Create());
}

bool TgbImageOperationMPRNavigation::Run(
    const OperationParameters<OperationKind::kMPRNavigation>& parameters) {
  const TgbObliqueBuffer* projection = control_->GetObliques().At(control_->GetImageIndex());
  if (!projection || projection->plane.IsEmpty()) return false;
  if (const auto* pick = std::get_if<navigation_step::Pick>(&parameters.step)) {
    return Triangulate(*projection, pick->point);
  }
  // Works on a copy, which reaches the control only after the drawing has succeeded.
  ViewSettings view = control_->view();
  if (const auto* zoom = std::get_if<navigation_step::Zoom>(&parameters.step)) view.zoom = zoom->zoom;
  const Placement placement(projection->plane.size(), view, cell(), /*layers_follow_image=*/false);
  if (!DrawPlane(projection->plane, view, placement, cell())) return false;
  control_->view() = view;
  return true;
}

bool TgbImageOperationMPRNavigation::Triangulate(const TgbObliqueBuffer& projection, platform::Point point) {
  // Must be built like the placement in Run, or the point would be mapped back to the wrong place
  // in the projection.
  const Placement placement(projection.plane.size(), control_->view(), cell(), /*layers_follow_image=*/false);
  const auto place = projection.plane.PlaceUnder(point, placement.map());
  if (!place) return false;

  const StackVolume stack(*control_);
  components::ITriangulationOperations& triangulation = *triangulation_client_.GetInterfaceB();
  components::ITriangulationOperations::Location voxel;
  // The order matters: Locate works on the volume and plane set just before it, and the first
  // failure skips the rest.
  const bool found = triangulation.SetVolume(stack.description()) &&
                     triangulation.SetPlane(control_->GetProjection(projection.angle)) &&
                     triangulation.Locate(place->x, place->y, voxel);
  if (!found) return false;

  const components::VolumeDescription& volume = stack.description();
  const components::Vector middle = control_->shape().GetMiddle();
  // Voxel indices become distances from the middle of the volume. With 512 columns 0.5 apart,
  // column 300 lies 22 beyond the middle; row 300 of 512 lies 22 before it, as rows run against
  // the y axis. Dividing by 2.0 keeps the half of an odd count.
  control_->SetTriangulationPoint(
      {middle[kAxisX] + (voxel.column - volume.columns / 2.0) * control_->GetSpacing(kAxisX),
       middle[kAxisY] + (volume.rows / 2.0 - voxel.row) * control_->GetSpacing(kAxisY),
       middle[kAxisZ] + (voxel.slice - volume.count / 2.0) * control_->GetSpacing(kAxisZ)});
  return true;
}

}  // namespace NUV_image
