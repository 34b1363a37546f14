/*
 * Gives all figures their shared handling of points: picking a handle, dragging, and mapping about
 * the centre.
 */
#include "components/visual_object/figure.h"

namespace visual_object {

Figure::Handle Figure::HandleAt(RealPoint at) const {
  const std::vector<RealPoint> handles = Handles();
  Handle nearest;
  double least = kReach;
  for (std::size_t i = 0; i < handles.size(); ++i) {
    const double distance = (handles[i] - at).Length();
    // A handle exactly 5 away still counts, since only a greater distance is skipped.
    if (distance > least) continue;
    least = distance;
    nearest = i;
  }
  return nearest;
}

RealPoint Figure::Drag(Handle handle, RealPoint, RealPoint step) {
  if (handle) {
    points_[*handle] = points_[*handle] + step;
  } else {
    Transform({}, step);
  }
  return step;
}

void Figure::Transform(const platform::LinearMap& map, RealPoint step) {
  // Taken before the loop, because moving the points moves the bounds too.
  const RealPoint centre = bounds().centre();
  for (RealPoint& point : points_) point = map.About(centre, point) + step;
}

}  // namespace visual_object
