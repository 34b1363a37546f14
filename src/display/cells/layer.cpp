/*
 * Paints pixel buffers, shapes and notes in that order, with the pixel buffers held inside the
 * shutters if there are any. A set paints its visible layers the same way, one over the other.
 * Painting answers false as soon as one step fails, and what would come later is then not drawn.
 */
#include "display/cells/layer.h"

namespace NUV_image {

void TgbImageLayer::SetRect(const Rect& rect) {
  pixel_buffers_.SetRect(rect);
  shapes_.SetRect(rect);
  notes_.SetRect(rect);
  shutters_.SetRect(rect);
}

std::int32_t TgbImageLayer::GetMaxWidth() const {
  return std::max({pixel_buffers_.GetMaxWidth(), shapes_.GetMaxWidth(), notes_.GetMaxWidth()});
}

std::int32_t TgbImageLayer::GetMaxHeight() const {
  return std::max({pixel_buffers_.GetMaxHeight(), shapes_.GetMaxHeight(), notes_.GetMaxHeight()});
}

bool TgbImageLayer::IsEmpty() const {
  return pixel_buffers_.IsEmpty() && shapes_.IsEmpty() && notes_.IsEmpty() && shutters_.IsEmpty();
}

void TgbImageLayer::Clear() {
  pixel_buffers_.Clear();
  shapes_.Clear();
  notes_.Clear();
  shutters_.Clear();
}

void TgbImageLayer::SetVisible(bool visible) {
  // Reaches the three drawn groups; the shutters are not among them.
  EntityGroup::SetVisible(visible);
  visible_ = visible;
}

bool TgbImageLayer::Paint(const Canvas& canvas, const std::optional<Rect>& clip, RasterOp op) {
  if (shutters_.IsEmpty()) return EntityGroup::Paint(canvas, clip, op);
  return PaintThroughShutters(canvas, clip, op) && shapes_.Paint(canvas, clip, op) &&
         notes_.Paint(canvas, clip, op);
}

bool TgbImageLayer::PaintThroughShutters(const Canvas& canvas, const std::optional<Rect>& clip, RasterOp op) {
  // Without a clip the layer's whole rectangle is the limit.
  const Canvas opening = shutters_.ApplyClip(canvas.Within(clip.value_or(GetRect())));
  FillBackground(shutters_.ApplyOppositeClip(canvas));
  // Inside the opening, only what the buffers leave uncovered is filled, before they are painted.
  for (const Rect& rest : GetRect().Without(pixel_buffers_.Cover(clip, op)))
    FillBackground(opening.Within(rest));
  return pixel_buffers_.Paint(opening, clip, op);
}

platform::Rect TgbImageLayer::Cover(const std::optional<Rect>& clip, RasterOp op) const {
  return shutters_.IsEmpty() ? pixel_buffers_.Cover(clip, op) : GetRect();
}

bool TgbImageLayersSet::Paint(const Canvas& canvas, const std::optional<Rect>& clip, RasterOp op) {
  // Being hidden counts as success, so a hidden layer does not keep the ones above it from being
  // painted.
  return !visible_ ||
         All([&](iDISPLAY_ENTITY& layer) { return !layer.IsVisible() || layer.Paint(canvas, clip, op); });
}

bool TgbImageLayersSet::DrawToBuffer(platform::MutableBytes pixels, RasterOp op) {
  return !visible_ || EntityGroup::DrawToBuffer(pixels, op);
}

}  // namespace NUV_image
