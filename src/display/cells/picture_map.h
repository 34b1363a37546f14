#pragma once

#include "platform/real_geometry.h"

namespace NUV_image {

// Where a picture lies in the window. Points of the picture count its pixels from the top left corner of the
// first, so that the centre of that is (0.5, 0.5). A point of the window stands for the centre of its pixel.
struct PictureMap {
  using RealPoint = platform::RealPoint;

  RealPoint ToWindow(RealPoint in_picture) const { return origin + steps(in_picture); }
  RealPoint ToPicture(RealPoint in_window) const { return StepInPicture(in_window - origin); }
  RealPoint StepInPicture(RealPoint step) const {
    const auto [right, down] = steps;
    const double area = right.x * down.y - right.y * down.x;
    return {(step.x * down.y - step.y * down.x) / area, (step.y * right.x - step.x * right.y) / area};
  }

  RealPoint origin;
  platform::LinearMap steps;  // by a column and by a row; each runs along an axis of the window
};

}  // namespace NUV_image
