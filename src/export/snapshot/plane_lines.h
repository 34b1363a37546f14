// Where the current plane shows as a line in the pictures of a snapshot.
#pragma once

#include <array>
#include <optional>

#include "export/reslice/current_plane.h"
#include "include/engine/reslice_records.h"

namespace NUV_image {

// The plane of a view in the middle of a picture.
struct FittedView {
  // So that it fills the picture in one direction, times `reduction`.
  static FittedView Filling(const TgbMPRBuffer& buffer, platform::Size picture, double reduction);
  FittedView(const TgbMPRBuffer& buffer, platform::Size picture, double pixels_per_column);

  platform::RealPoint picture;  // its size
  platform::RealPoint margin;   // on each side
  double pixels_per_mm;
};

// A view that shows the line, and how many mm that can move in it to each side.
struct LineView {
  MprView view;
  components::PlaneRange range;
};

// Those of the second and the third picture.
std::array<LineView, 2> ChooseLineViews(const CurrentPlane& current, double thickness);

// By how much all pictures shrink, to leave room for the ends of a turned line.
double ComputeReduction(const CurrentPlane& current, const TgbDrawMPRControlBasis& control,
                        platform::Size picture);

// From edge to edge of the picture. Nothing when it misses the view.
std::optional<SnapshotLine> PlaneLineIn(const CurrentPlane& current, const LineView& shown,
                                        const FittedView& fit);

}  // namespace NUV_image
