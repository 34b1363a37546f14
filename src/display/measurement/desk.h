#pragma once

#include "platform/real_geometry.h"

namespace NUV_image_impl {

// The rectangle of the window in which a set of measurements lies: that of its cell. Empty at first.
struct MeasurementDesk {
  double x = 0;
  double y = 0;
  double width = 0;
  double height = 0;

  platform::RealPoint corner() const { return {x, y}; }
  platform::RealPoint centre() const { return {x + width / 2, y + height / 2}; }
  bool HasExtent() const { return width != 0 && height != 0; }

  void SetRect(const platform::Rect& rect) {
    *this = {1.0 * rect.left, 1.0 * rect.top, 1.0 * rect.width(), 1.0 * rect.height()};
  }
  void OffsetRect(double dx, double dy, double more_width = 0, double more_height = 0) {
    *this = {x + dx, y + dy, width + more_width, height + more_height};
  }
};

using iMEASUREMENT_OBJECT_SET_DESK = MeasurementDesk;

}  // namespace NUV_image_impl
