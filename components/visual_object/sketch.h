#pragma once

#include <optional>
#include <vector>

#include "components/visual_object/plane.h"

namespace visual_object {

// What a figure looks like, before it is put into pixels.
struct Sketch {
  struct Stroke {
    enum Style { kSolid, kDotted, kFilled };  // a dotted one is only a guide, and can't be hit

    std::vector<RealPoint> points;
    Style style = kSolid;
  };

  // A place for the text: beside `at`, on the side of `away`; without that, centred on it.
  struct Spot {
    RealPoint at;
    RealPoint away;
  };

  // To the nearest stroke or rim.
  double DistanceTo(RealPoint p) const;

  std::vector<Stroke> strokes;
  std::optional<RealRect> ellipse;
  std::vector<Spot> spots;  // at least one; the best comes first
};

}  // namespace visual_object
