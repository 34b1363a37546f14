/*
 * Fits one reconstructed plane into its cell and keeps the measurements on it in place when the
 * plane is replaced. `Place` first moves the picture map to suit the new size and geometry, then
 * turns the shared view settings into the plane's own. The measurements read the plane through
 * that map, and get their scale and samples from the overrides at the end.
 */
#include "mpr/views/buffer.h"

#include <utility>

namespace NUV_image {
namespace {

constexpr double kSameLength = 0.00001;

}  // namespace

void TgbMPRBuffer::CopyStateFrom(const TgbMPRBuffer& other) {
  plane_ = other.plane_;
  slab_ = other.slab_;
  geometry_ = other.geometry_;
}

ViewSettings TgbMPRBuffer::OwnView(ViewSettings shared) const {
  // The shared zoom counts the pixels of the screen for each column.
  shared.zoom *= geometry_.aspect;
  shared.aspect = geometry_.aspect;
  shared.orientation = geometry_.flips;
  return shared;
}

Placement TgbMPRBuffer::PlacementIn(const TgbImageMatrixCell& cell, const ViewSettings& shared) const {
  // The display scale goes into this copy alone, so `view_` stays comparable between cells of
  // different size. Pan is scaled with zoom to keep the same part of the plane in sight.
  ViewSettings scaled = OwnView(shared);
  scaled.zoom *= display_scale_;
  scaled.pan = scaled.pan * display_scale_;
  return {plane_.size(), scaled, cell, /*layers_follow_image=*/false};
}

Placement TgbMPRBuffer::Place(const ViewSettings& shared, const TgbImageMatrixCell& cell) {
  CentrePlaneUnderMeasurements();
  view_ = OwnView(shared);
  return PlacementIn(cell, shared);
}

// A turned plane has another size than its base, and may lie mirrored in memory. Only their centres agree, or
// those of the images while a partner needs room on one side.
void TgbMPRBuffer::CentrePlaneUnderMeasurements() {
  const auto middle = [](platform::Size size) {
    return platform::RealPoint{size.width / 2.0, size.height / 2.0};
  };
  // Both are exchanged before the early return, so that the next call compares with this plane
  // even if nothing was drawn yet.
  const platform::Size former_size = std::exchange(placed_size_, plane_.size());
  const PlaneGeometry former = std::exchange(placed_geometry_, geometry_);
  const std::optional<PictureMap>& drawn = picture_map();
  if (!drawn) return;
  const double column = drawn->steps.right.Length();
  const platform::LinearMap steps{geometry_.flips.ToScreen({column, 0}),
                                  geometry_.flips.ToScreen({0, column * geometry_.aspect})};
  platform::RealPoint centre = drawn->ToWindow(middle(former_size));
  // The images' middle can be followed only while the axes on the screen stay the same. With 2
  // pixels for a column of 0.5 mm, a change of `images` along z from 10 to 4 mm gives 6 * 4 = 24,
  // which is subtracted from y, as z runs up and the window's y down.
  if (former.base == geometry_.base) {
    const auto [horizontal, vertical, normal] = kViewAxes[geometry_.base];
    const components::Vector way = (former.images - geometry_.images) * (column / geometry_.pixel_spacing);
    centre =
        centre + platform::RealPoint{way[horizontal], vertical == kAxisZ ? -way[vertical] : way[vertical]};
  }
  ReplacePicture({centre - steps(middle(placed_size_)), steps});
}

std::optional<platform::RealPoint> TgbMPRBuffer::MapToPixel(platform::Point point) const {
  return picture_map() ? plane_.PlaceUnder(point, *picture_map()) : std::nullopt;
}

auto TgbMPRBuffer::ScaleOf(MeasurementKind, const platform::RealRect&) const -> PixelScale {
  return {platform::RealPoint{1, geometry_.aspect} * geometry_.pixel_spacing, u"%.2f mm"};
}

auto TgbMPRBuffer::LendSamples() const -> Samples {
  // The tolerance keeps a slab of one voxel thin when its thickness carries a rounding error.
  const bool is_thin = slab_.thickness <= geometry_.thin_slab_limit + kSameLength;
  return {is_thin ? statistics_ : nullptr, plane_.layout(), plane_.bytes(), meaning_};
}

}  // namespace NUV_image
