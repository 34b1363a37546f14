/*
 * Finds the plane that the oblique view shows and hands it to a reconstruction object together
 * with its volume. `Of` places the plane first, then gives the component the format, the geometry
 * and the plane, and asks for the range last. `Place` starts from the directions of the base view,
 * turns them if there is an angle, and then finds the centre.
 */
#include "export/reslice/current_plane.h"

#include <algorithm>
#include <numbers>

namespace NUV_image {
namespace {

using components::CuttingPlane;
using components::Vector;

// Each normal is `right` cross `down`, so the sagittal one points to lower x.
constexpr ByOrthogonalView<CuttingPlane> kUnturned{{
    {.right = {1, 0, 0}, .down = {0, 1, 0}, .normal = {0, 0, 1}},
    {.right = {1, 0, 0}, .down = {0, 0, -1}, .normal = {0, 1, 0}},
    {.right = {0, 1, 0}, .down = {0, 0, -1}, .normal = {-1, 0, 0}},
}};

Vector SpacingOf(const TgbMPRInstance& instance) {
  return {instance.GetSpacing(kAxisX), instance.GetSpacing(kAxisY), instance.GetSpacing(kAxisZ)};
}

}  // namespace

std::optional<CurrentPlane> CurrentPlane::Of(const TgbDrawMPRControlBasis& control, std::int32_t lowest) {
  const TgbImageInstanceModule& module = control.GetModule();
  CurrentPlane current;
  if (!module.IsVolume() || !current.client_.Create()) return std::nullopt;
  current.Place(control);

  components::IImageSetsReconstruction& component = current.component();
  component.SetVolumeFormat({module.GetRows(), module.GetColumns(), module.GetBitsAllocated(),
                             module.GetBitsStored(), module.GetImageCount(), lowest});
  const CuttingPlane& images = kUnturned[kAxialView];
  component.SetVolumeGeometry(
      {.spacing = SpacingOf(control),
       .slice_step = images.normal * control.GetSpacing(kAxisZ) + control.shape().slide(),
       .row_direction = images.right,
       .column_direction = images.down});
  component.SetPlane(current.plane_);
  if (!component.GetPlaneRange(current.range_)) return std::nullopt;
  return current;
}

void CurrentPlane::Place(const TgbDrawMPRControlBasis& control) {
  base_ = control.GetObliqueBase();
  plane_ = kUnturned[base_];
  if (const auto oblique = control.GetObliquePlane();
      oblique && std::abs(oblique->degrees) > kPlaneTolerance) {
    const auto looks_along_axis = [&](MprView view) { return kViewAxes[view].normal == oblique->axis; };
    // Each axis is the normal of one orthogonal view, so the search finds one.
    Turn(*std::ranges::find_if(kOrthogonalViews, looks_along_axis), oblique->degrees);
  }

  for (const VolumeAxis axis : {kAxisX, kAxisY, kAxisZ}) {
    const double first = axis == kAxisZ ? control.GetSliceBase() : 0;
    // Between the centres of the outer voxels: 5 of them at 2 mm have their middle at 4 mm, before
    // the slice base and the margin count.
    middle_[axis] = (first + (control.GetVoxelCount(axis) - 1) / 2.0) * control.GetSpacing(axis) -
                    control.shape().GetMargin()[axis];
  }
  // The views turn it about the middle of the volume, which a partner may have moved away from the images. To
  // show all of those, it is centred where it is nearest to their middle.
  const VolumeAxis across = kViewAxes[base_].normal;
  const Vector images = control.GetImagesOffset();
  Vector aside = images;
  aside[across] = 0;
  // Drops the middle of the images along the normal onto the plane. Without a turn `aside` is at
  // right angles to the normal, and nothing is taken off.
  plane_.centre = middle_ + images - plane_.normal * Dot(aside, plane_.normal);
  double position = control.planes().slabs[base_].position;
  if (!turned_in_) {  // beyond the images it would show nothing
    const double room =
        (control.shape().GetSizeWithoutPartner(across) - 1) / 2.0 * control.GetSpacing(across);
    position = std::clamp(position, -room, room);
  }
  // Along the base's axis even for a turned plane: turned by 60 degrees in a crossing view, 10 mm
  // here are 5 mm along its normal.
  plane_.centre[across] += position;
}

void CurrentPlane::Turn(MprView view, double degrees) {
  turned_in_ = view;
  radians_ = degrees * std::numbers::pi / 180;
  const CuttingPlane& axes = kUnturned[view];
  const double cosine = std::cos(radians_), sine = std::sin(radians_);
  // The part along the view's normal stays. A quarter turn in the axial view takes the coronal
  // normal (0, 1, 0) to (-1, 0, 0), the sagittal one.
  for (Vector* direction : {&plane_.right, &plane_.down, &plane_.normal}) {
    const double right = Dot(*direction, axes.right), down = Dot(*direction, axes.down);
    *direction = axes.right * (right * cosine - down * sine) + axes.down * (right * sine + down * cosine) +
                 axes.normal * Dot(*direction, axes.normal);
  }
}

}  // namespace NUV_image
