/*
 * Keeps the measured box of a text and its corner, and draws the text there. A new font or text is
 * measured and then placed; a new offset only needs placing. Painting uses the stored corner and
 * size and measures nothing.
 */
#include "display/entities/note.h"

namespace NUV_image {

bool TgbImageNote::SetFont(const platform::Font& font) {
  if (!font) return false;
  font_ = font;
  Measure();
  return true;
}

void TgbImageNote::SetText(std::u16string_view text) {
  text_ = text;
  Measure();
}

void TgbImageNote::SetOffset(platform::Point offset) {
  offset_ = offset;
  UpdatePlacement();
}

void TgbImageNote::Measure() {
  // Odd extents grow by one, 7 to 8, so that half the box is a whole number of pixels.
  const auto even = [](std::int64_t extent) { return platform::Saturate(extent + extent % 2); };
  const platform::Size size = font_.Measure(text_);
  size_ = {even(size.width), even(size.height)};
  UpdatePlacement();
}

bool TgbImageNote::PaintWithin(const Canvas& canvas, const Rect& clip, RasterOp) {
  // Clipped to the box too, so nothing is drawn outside the measured size.
  font_.Draw(canvas.Within(clip).Within(Rect::At(corner_, size_)), corner_, text_, text_color_,
             OpaqueBackground());
  return true;
}

bool TgbImageNote::PaintAlone(const Canvas& canvas, RasterOp) {
  std::ranges::fill(canvas.bytes(), 0);
  font_.Draw(canvas, {}, text_, text_color_, OpaqueBackground());
  return true;
}

iNOTE* TgbNotes::AddNote(const platform::Font& font, std::u16string_view text, std::int32_t index) {
  return font ? Insert(std::make_unique<TgbImageNote>(font, text), index) : nullptr;
}

}  // namespace NUV_image
