/*
 * Measures how far a point is from what a sketch draws, by treating strokes and the ellipse's rim
 * alike as paths of straight pieces.
 */
#include "components/visual_object/sketch.h"

#include <numbers>

namespace visual_object {
namespace {

double DistanceToPath(RealPoint p, std::span<const RealPoint> path) {
  // Stays infinite for a path of fewer than two points, so that nothing can hit it.
  double least = HUGE_VAL;
  for (std::size_t i = 1; i < path.size(); ++i)
    least = std::min(least, DistanceToSegment(p, path[i - 1], path[i]));
  return least;
}

// Within a pixel of an ellipse that is several screens wide.
std::vector<RealPoint> RimOf(const RealRect& box) {
  constexpr int kSides = 256;
  const RealPoint radii{box.width() / 2, box.height() / 2};
  std::vector<RealPoint> rim;
  // The last step repeats the first point and so closes the rim.
  for (int i = 0; i <= kSides; ++i)
    rim.push_back(box.centre() + Stretched(Polar(2 * std::numbers::pi * i / kSides), radii));
  return rim;
}

}  // namespace

double Sketch::DistanceTo(RealPoint p) const {
  // Only the rim counts: the centre of a circle of radius 100 is about 100 away.
  double least = ellipse ? DistanceToPath(p, RimOf(*ellipse)) : HUGE_VAL;
  for (const Stroke& stroke : strokes) {
    if (stroke.style != Stroke::kDotted) least = std::min(least, DistanceToPath(p, stroke.points));
  }
  return least;
}

}  // namespace visual_object
