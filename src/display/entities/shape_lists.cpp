/*
 * Creates shapes and shutters for their lists, and makes clips out of the shutters. `ApplyClip`
 * has to come before `ApplyOppositeClip`, which uses the opening it left behind.
 */
#include "display/entities/shape_lists.h"

#include "display/entities/shape.h"

namespace NUV_image {

iSHAPE* TgbShapes::InsertShape(const platform::Pen& pen, std::int32_t index, const Figure& figure) {
  return Insert(std::make_unique<TgbImageShape>(pen, figure), index);
}

iSHAPE* TgbPixelBufferShutters::InsertShutter(std::int32_t index, const Figure& figure) {
  auto shutter = std::make_unique<TgbImageShape>(platform::Pen{platform::kWhite}, figure);
  const ShapeKind kind = shutter->GetKind();
  const bool is_opening =
      kind == ShapeKind::kRectangle || kind == ShapeKind::kEllipse || kind == ShapeKind::kPolyline;
  return is_opening ? Insert(std::move(shutter), index) : nullptr;
}

platform::Canvas TgbPixelBufferShutters::ApplyClip(const Canvas& canvas) {
  // Starts from all that the canvas lets through, and each shutter cuts it down. Without shutters
  // the clip stays whole.
  opening_.Reset(canvas.clip());
  for (const auto& shutter : *this) shutter->Confine(opening_);
  return canvas.Within(opening_);
}

platform::Canvas TgbPixelBufferShutters::ApplyOppositeClip(const Canvas& canvas) {
  surround_.Reset(canvas.Within(GetRect()).clip(), opening_);
  return canvas.Within(surround_);
}

}  // namespace NUV_image
