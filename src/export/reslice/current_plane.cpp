#include "export/reslice/current_plane.h"

#include <algorithm>
#include <numbers>

namespace NUV_image {
namespace {

using components::CuttingPlane;
using components::Vector;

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
    Turn(*std::ranges::find_if(kOrthogonalViews, looks_along_axis), oblique->degrees);
  }

  // A partner may have moved the middle of the volume, about which the views turn their planes, away from the
  // images. To show all of those, the plane is centred where it is nearest to their middle.
  const Vector off_middle = control.GetImagesOffset();
  const VolumeAxis across = kViewAxes[base_].normal;
  Vector aside = off_middle;
  aside[across] = 0;
  Vector centre = off_middle - plane_.normal * Dot(aside, plane_.normal);
  centre[across] += control.planes().slabs[base_].position;
  for (const VolumeAxis axis : {kAxisX, kAxisY, kAxisZ}) {
    const double spacing = control.GetSpacing(axis);
    const double first = axis == kAxisZ ? control.GetSliceBase() : 0;
    middle_[axis] =
        (first + (control.GetVoxelCount(axis) - 1) / 2.0) * spacing - control.shape().GetMargin()[axis];
    const double room = (control.shape().GetSizeWithoutPartner(axis) - 1) / 2.0 * spacing;
    plane_.centre[axis] =
        middle_[axis] + std::clamp(centre[axis], off_middle[axis] - room, off_middle[axis] + room);
  }
}

void CurrentPlane::Turn(MprView view, double degrees) {
  turned_in_ = view;
  radians_ = degrees * std::numbers::pi / 180;
  const CuttingPlane& axes = kUnturned[view];
  const double cosine = std::cos(radians_), sine = std::sin(radians_);
  for (Vector* direction : {&plane_.right, &plane_.down, &plane_.normal}) {
    const double right = Dot(*direction, axes.right), down = Dot(*direction, axes.down);
    *direction = axes.right * (right * cosine - down * sine) + axes.down * (right * sine + down * cosine) +
                 axes.normal * Dot(*direction, axes.normal);
  }
}

}  // namespace NUV_image
