/*
 * Draws the plane of the oblique view and two views that cross it into one off-screen cell, and
 * packs the three pictures into a single byte record for another window. The record holds a
 * header, the first picture, and then twice a picture followed by its line; a picture is a small
 * header with its pixels. RenderSnapshot appends the parts in exactly this order, and the first
 * failure ends the work before anything is sent.
 */
#include "export/snapshot/snapshot.h"

#include <limits>

#include "export/snapshot/plane_lines.h"
#include "include/engine/records.h"
#include "mpr/view_orientation.h"
#include "mpr/views/control.h"
#include "render/mpr/plane_drawing.h"

namespace NUV_image {
namespace {

using platform::Size;

constexpr std::int64_t kPixelBytes = 3;
// Handed to the cell by address, so it is a named constant that outlives the cell.
constexpr double kUnscaled = 1;

// Must add up exactly what RenderSnapshot appends, since the size limit and the reservation both
// rest on it. A picture of 100 by 50 has 15,000 bytes of pixels, so the record has 45,000 and the
// headers and lines.
std::int64_t RecordSize(Size size) {
  const std::int64_t picture = sizeof(SnapshotPictureHeader) + size.Area() * kPixelBytes;
  return sizeof(SnapshotHeader) + picture + 2 * (picture + sizeof(SnapshotLine));
}

SnapshotPlane PlaneOf(const TgbMPRInstance& instance, MprView view) {
  constexpr ByOrthogonalView<VolumePlane> kPlanes{VolumePlane::kRowColumn, VolumePlane::kRowSlice,
                                                  VolumePlane::kColumnSlice};
  // The orientation of image 0 stands for the whole stack.
  switch (TgbViewImageOrientation(instance.GetImageStack(), 0).CodeOf(kPlanes[view])) {
    case PlaneCode::kAxial:
      return SnapshotPlane::kAxial;
    case PlaneCode::kCoronal:
      return SnapshotPlane::kCoronal;
    case PlaneCode::kSagittal:
      return SnapshotPlane::kSagittal;
    default:
      return SnapshotPlane::kUnknown;
  }
}

// Puts one record together.
class TgbImageOperationMPRSnapshot : private TgbImageOperationPlane {
 public:
  TgbImageOperationMPRSnapshot(TgbDrawMPRControl& control, const CurrentPlane& current, Size size)
      : control_(control),
        current_(current),
        size_(size),
        reduction_(ComputeReduction(current, control, size)) {
    canvas_cell_.SetRect(platform::Rect::At({}, size));
    record_.reserve(RecordSize(size));
  }

  bool RenderSnapshot(platform::WindowHandle window) {
    SnapshotHeader header{.thickness = control_.GetThickness(kObliqueView)};
    // Only holds the place: the pixel sizes are known after the drawing, and the full header is
    // stored over this one at the end.
    Append(header);
    const SnapshotPlane plane =
        current_.turned_in() ? SnapshotPlane::kUnknown : PlaneOf(control_, current_.base());
    if (!SetUp(control_, canvas_cell_, {}) || !AppendPicture(kObliqueView, plane)) return false;

    const auto views = ChooseLineViews(current_, header.thickness);
    for (std::size_t i = 0; i < views.size(); ++i) {
      const auto fit = AppendPicture(views[i].view, PlaneOf(control_, views[i].view));
      const auto line = fit ? PlaneLineIn(current_, views[i], *fit) : std::nullopt;
      // The record has a fixed place for each line, so a view that the plane misses fails the
      // whole snapshot.
      if (!line) return false;
      Append(*line);
      // The inverse gives mm per pixel: 4 pixels per mm become 0.25.
      header.view_pixel_sizes[i] = 1 / fit->pixels_per_mm;
    }
    platform::Store(header, record_.data());
    platform::SendCopyData(window, Record::kMprSnapshot, record_);
    return true;
  }

 private:
  template <typename Part>
  void Append(const Part& part) {
    std::ranges::copy(platform::BytesOf(part), std::back_inserter(record_));
  }

  // Answers how it has come to lie: a very thin plane is drawn larger than would fit.
  std::optional<FittedView> AppendPicture(MprView view, SnapshotPlane plane) {
    const TgbMPRBuffer& buffer = control_.GetBuffer(view);
    if (buffer.plane().IsEmpty()) return std::nullopt;
    const PlaneGeometry& geometry = buffer.geometry();
    const double row_height = geometry.pixel_spacing * geometry.aspect;
    const ViewSettings settings{
        .zoom = FittedView::Filling(buffer, size_, reduction_).pixels_per_mm * row_height,
        .aspect = geometry.aspect,
        .orientation = geometry.flips};
    const Placement placement(buffer.plane().size(), settings, canvas_cell_, /*layers_follow_image=*/false);
    if (!DrawPlane(buffer.plane(), control_.view(), placement, canvas_cell_)) return std::nullopt;
    Append(SnapshotPictureHeader{plane, size_.height, size_.width});
    AppendPixels(PictureOf(canvas_cell_)->GetPixels(), placement.rendered());
    // Built from the factor that the placement really used, not from the zoom asked for above, so
    // that the line and the pixel size match the drawn picture.
    return FittedView(buffer, size_, placement.factors().x);
  }

  // Black, with `drawn` at `place`. That has its bottom row first, and padded rows.
  void AppendPixels(platform::Bytes drawn, const platform::Rect& place) {
    const std::size_t start = record_.size(), stride = drawn.size() / place.height();
    // The new bytes are zero, which makes everything outside `place` black.
    record_.resize(start + size_.Area() * kPixelBytes);
    for (std::int64_t y = place.top; y < place.bottom; ++y) {
      // Turns the rows over and drops the padding. With `place` from 0 to 10, y = 0 takes source
      // row 9; a row of 5 pixels copies 15 bytes even if the stride is 16.
      std::ranges::copy(drawn.subspan((place.bottom - 1 - y) * stride, place.width() * kPixelBytes),
                        &record_[start + (y * size_.width + place.left) * kPixelBytes]);
    }
  }

  TgbDrawMPRControl& control_;
  const CurrentPlane& current_;
  const Size size_;
  const double reduction_;
  TgbImageMatrixCell canvas_cell_{&kUnscaled};
  std::vector<std::uint8_t> record_;
};

}  // namespace

bool IMAGE_ENGINE_OPERATION<EngineMessage::kMprSnapshot>::Execute(const OperationSetting& setting) {
  // Checked before anything is reserved or drawn. At 9 bytes for each pixel position the limit
  // lies near 238 million pixels a picture.
  if (!mpr_control || size.IsEmpty() || RecordSize(size) > std::numeric_limits<std::int32_t>::max())
    return false;
  const auto current = CurrentPlane::Of(*mpr_control, setting.module().GetMinValue());
  return current && TgbImageOperationMPRSnapshot(*mpr_control, *current, size).RenderSnapshot(setting.window);
}

}  // namespace NUV_image
