#pragma once

#include <optional>

#include "display/instance/placement.h"
#include "display/measurement/measured_view.h"
#include "include/components/mpr_operations.h"
#include "mpr/plane.h"
#include "mpr/view.h"

namespace NUV_image {

// How the samples of a plane lie in the volume, and in memory.
struct PlaneGeometry {
  MprView base = kAxialView;   // the orthogonal view that it is, or that was turned
  double pixel_spacing = 1;    // mm along a row
  double aspect = 1;           // a pixel's height by its width
  double thin_slab_limit = 1;  // one voxel along the normal, in mm
  ViewOrientation flips;       // that make it upright
  // From the middle of the volume that it was cut from to that of the images, in mm by axis.
  components::Vector images{};
};

// One view: its plane, how that was last shown, and the measurements on it.
class TgbMPRBuffer final : public MeasuredView {
 public:
  ReconstructedPlane& plane() { return plane_; }
  const ReconstructedPlane& plane() const { return plane_; }
  const PlaneGeometry& geometry() const { return geometry_; }
  void SetGeometry(const PlaneGeometry& geometry) { geometry_ = geometry; }
  // Its plane, slab and geometry.
  void CopyStateFrom(const TgbMPRBuffer& other);

  // Multiplies zoom and pan, from the next `Place` on. It is below 1 in all but a large cell.
  double GetDisplayScale() const { return display_scale_; }
  void SetDisplayScale(double scale) { display_scale_ = scale; }
  // Where the plane is to lie in the cell with that zoom and pan.
  Placement PlacementIn(const TgbImageMatrixCell& cell, const ViewSettings& shared) const;
  // Takes them over, with window and inversion, and answers the same.
  Placement Place(const ViewSettings& shared, const TgbImageMatrixCell& cell);
  // As it was placed last, with its own aspect and flips, and before the display scale.
  const ViewSettings& view() const { return view_; }
  // The place in the plane under a point of the window: columns from the left, and rows in the order of the
  // volume's axis. Nothing outside the plane.
  std::optional<platform::RealPoint> MapToPixel(platform::Point point) const;

  // Set whenever the cell has got a new picture.
  bool IsDrawn() const { return drawn_; }
  void SetDrawn(bool drawn) { drawn_ = drawn; }

  // Borrowed.
  void SetStatistics(TgbStatisticsFunctions* statistics) { statistics_ = statistics; }
  // Of the samples of its plane.
  void SetMeaning(const SampleMeaning& meaning) { meaning_ = meaning; }
  // That its plane was cut from. The values of one that is thicker than a voxel aren't the patient's: no
  // measurement tells them.
  const components::Slab& slab() const { return slab_; }
  void SetSlab(const components::Slab& slab) { slab_ = slab; }

 private:
  ViewSettings OwnView(ViewSettings shared) const;
  void CentrePlaneUnderMeasurements();
  PixelScale ScaleOf(MeasurementKind, const platform::RealRect&) const override;
  Samples LendSamples() const override;

  ReconstructedPlane plane_;
  PlaneGeometry geometry_;
  double display_scale_ = 1;
  ViewSettings view_;
  platform::Size placed_size_;
  PlaneGeometry placed_geometry_;
  bool drawn_ = true;
  components::Slab slab_;
  TgbStatisticsFunctions* statistics_ = nullptr;
  SampleMeaning meaning_;
};

using iMPR_BUFFER = TgbMPRBuffer;

}  // namespace NUV_image
