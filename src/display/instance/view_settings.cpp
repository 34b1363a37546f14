#include "display/instance/view_settings.h"

namespace NUV_image {
namespace {

TgbRealValuePoint Turned(TgbRealValuePoint step, double rotation) {
  if (rotation == 90) return {-step.y, step.x};
  if (rotation == 180) return {-step.x, -step.y};
  if (rotation == 270) return {step.y, -step.x};
  return step;
}

TgbRealValuePoint Mirrored(TgbRealValuePoint step, const ViewOrientation& orientation) {
  return {orientation.flip_horizontal ? -step.x : step.x, orientation.flip_vertical ? -step.y : step.y};
}

}  // namespace

TgbRealValuePoint ViewOrientation::ToScreen(TgbRealValuePoint step) const {
  return Mirrored(Turned(step, rotation), *this);
}

TgbRealValuePoint ViewOrientation::ToImage(TgbRealValuePoint step) const {
  // Not by 360 degrees less: next to a quarter turn, that difference can round to one.
  const TgbRealValuePoint mirrored = Mirrored(step, *this);
  return Turned(IsSideways() ? mirrored * -1 : mirrored, rotation);
}

}  // namespace NUV_image
