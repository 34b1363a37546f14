/*
 * Ties the volume's axes to the four views: it gives each orthogonal buffer its geometry, and
 * turns slabs and slice limits into the measures that cutting and drawing need. Positions are kept
 * from the middle of the images and converted to the middle of the volume on request, since added
 * slices can move the two apart. The display scales depend on the cells, so `ScaleBuffers` has to
 * run after a change of layout and before `ComputeViewScale`.
 */
#include "mpr/views/control_basis.h"

#include <algorithm>
#include <limits>

namespace NUV_image {
namespace {

constexpr double kGridScale = 0.5;

}  // namespace

TgbDrawMPRControlBasis::TgbDrawMPRControlBasis(TgbImageInstanceStack& images, TgbImageMatrix& matrix)
    : TgbMPRInstance(images), TgbMPRView4Cells(matrix), stored_(GetParameters()) {
  for (TgbMPRBuffer& buffer : buffers_) buffer.SetStatistics(&GetModule().GetStatistics());
  for (const MprView view : kOrthogonalViews) {
    // A view with x across at 0.5 mm and z down at 2 mm gets an aspect of 4. Where z is the
    // vertical axis the plane is flipped, so that its growing end is at the top.
    const auto [horizontal, vertical, normal] = kViewAxes[view];
    buffers_[view].SetGeometry({.base = view,
                                .pixel_spacing = GetSpacing(horizontal),
                                .aspect = GetSpacing(vertical) / GetSpacing(horizontal),
                                .thin_slab_limit = GetSpacing(normal),
                                .flips = {.flip_vertical = vertical == kAxisZ}});
  }
}

void TgbDrawMPRControlBasis::SetSliceBase(std::int32_t base) {
  slice_base_ = std::clamp(base, -SliceRange::kMostSlices, 0);
}

std::int32_t TgbDrawMPRControlBasis::GetSliceLimit() const {
  // Taken at reading, so a change of the base needs no new limit: 40 images with a base of -5 need
  // at least 45, whatever was set.
  return std::max(slice_limit_, GetModule().GetImageCount() - slice_base_);
}

void TgbDrawMPRControlBasis::SetSliceLimit(std::int32_t limit) {
  slice_limit_ = std::min(limit, SliceRange::kMostSlices);
}

std::int32_t TgbDrawMPRControlBasis::GetVoxelCount(VolumeAxis axis) const {
  return axis == kAxisZ ? GetSliceLimit() : shape().GetSize(axis);
}

components::Slab TgbDrawMPRControlBasis::GetSlabInVolume(MprView view) const {
  const auto [position, thickness] = planes().slabs[view];
  return {position + GetImagesOffset()[kViewAxes[view].normal], thickness};
}

std::optional<components::ObliquePlane> TgbDrawMPRControlBasis::GetObliquePlane() const {
  // The first turned view that isn't the base decides, and the plane turns about that view's
  // normal. A turn stored for the base itself has no effect.
  for (const MprView view : kOrthogonalViews) {
    const double degrees = planes().turns[view];
    if (view == oblique_base_ || degrees == 0) continue;
    return {{kViewAxes[view].normal, oblique_base_, degrees, GetSlabInVolume(oblique_base_)}};
  }
  return std::nullopt;
}

double TgbDrawMPRControlBasis::GetThickness(MprView view) const {
  return planes().slabs[view == kObliqueView ? oblique_base_ : view].thickness;
}

double TgbDrawMPRControlBasis::ComputeViewScale() const {
  double zoom = std::numeric_limits<double>::max();
  for (const MprView view : kOrthogonalViews) {
    const TgbImageMatrixCell* cell = GetViewCell(view);
    if (!cell) return 0;
    const TgbMPRBuffer& buffer = buffers_[view];
    const double width = buffer.GetDisplayScale() * GetVoxelCount(kViewAxes[view].horizontal);
    const double height =
        buffer.GetDisplayScale() * GetVoxelCount(kViewAxes[view].vertical) * buffer.geometry().aspect;
    // The tightest side of all three views wins. Half a pixel is added to leave a margin: 512
    // columns at a display scale of 0.5 count 256, so a cell 513 wide allows 513 / 256.5 = 2.
    zoom =
        std::min({zoom, cell->GetRect().width() / (width + 0.5), cell->GetRect().height() / (height + 0.5)});
  }
  return zoom;
}

void TgbDrawMPRControlBasis::ScaleBuffers() {
  for (const MprView view : kAllViews) {
    // A small cell shrinks by its width against the large one, so both show about the same part of
    // their planes.
    const double beside_large = GetViewCellIndex(view) == 0 ? 1 : GetCellWidthRatio();
    buffers_[view].SetDisplayScale(GetLayoutMode() == MprLayoutMode::kGrid ? kGridScale : beside_large);
  }
}

}  // namespace NUV_image
