#pragma once

#include "display/entities/entities.h"
#include "include/components/shapes.h"

namespace NUV_image {

class TgbShapes final : public TgbImageEntities<iSHAPE, iSHAPES> {
 public:
  iSHAPE* InsertShape(const platform::Pen& pen, std::int32_t index, const Figure& figure) override;
};

// The openings through which a layer's pixel buffers show. They aren't drawn themselves.
class TgbPixelBufferShutters final : public TgbImageEntities<iSHAPE> {
 public:
  // The new shutter, which the list owns. Null for a figure other than a rectangle, an ellipse or a polyline,
  // and when `InsertEntity` refuses the index.
  iSHAPE* InsertShutter(std::int32_t index, const Figure& figure);
  iSHAPE* AddShutter(const Figure& figure) { return InsertShutter(kAtEnd, figure); }

  // `canvas`, clipped to what lies inside every shutter. Good until the next call.
  Canvas ApplyClip(const Canvas& canvas);
  // ... and to what that opening leaves of the list's rectangle.
  Canvas ApplyOppositeClip(const Canvas& canvas);

  std::int32_t GetUserValue() const { return user_value_; }
  void SetUserValue(std::int32_t value) { user_value_ = value; }

 private:
  platform::Region opening_;
  platform::Region surround_;
  std::int32_t user_value_ = 0;
};

using iSHUTTERS = TgbPixelBufferShutters;

}  // namespace NUV_image
