/*
 * Measures and draws text line by line with the glyphs of a shared typeface, and keeps the table
 * that gives fonts a number. Measure and Draw split the text with the same TakeLine and add up the
 * same advances from CharactersOf, which puts the characters in the order they are seen; that is
 * what makes a drawing fit its measure. Without a typeface both loops end before they begin.
 */
#include "platform/drawing/font.h"

#include <fribidi/fribidi.h>

#include <algorithm>
#include <vector>

#include "platform/drawing/typeface.h"
#include "platform/text.h"
#include "platform/windows/handle_table.h"

namespace platform {
namespace {

// Takes the line and its ending off the front of `text`, so a loop over text that isn't empty
// always gets on. CR LF is one ending, LF CR is two with an empty line between, and an ending at
// the very end starts no further line.
std::u16string_view TakeLine(std::u16string_view& text) {
  const std::u16string_view line = text.substr(0, text.find_first_of(u"\r\n"));
  text.remove_prefix(line.size());
  if (text.starts_with(u'\r')) text.remove_prefix(1);
  if (text.starts_with(u'\n')) text.remove_prefix(1);
  return line;
}

// From left to right, as they are seen. Those of a Hebrew or an Arabic word are stored the other way round,
// and so are the words of a line that begins with such a letter.
std::vector<FriBidiChar> CharactersOf(std::u16string_view line) {
  constexpr FriBidiChar kFirstFromTheRight = 0x590;
  std::vector<FriBidiChar> stored;
  while (!line.empty()) stored.push_back(TakeCharacter(line));
  // Text without letters from the right is in the right order already and needs no library call.
  if (std::ranges::all_of(stored, [](FriBidiChar c) { return c < kFirstFromTheRight; })) return stored;
  std::vector<FriBidiChar> seen(stored.size());
  // Weak: the first letter with a direction decides for the line, and left to right holds just
  // when there is none.
  FriBidiParType direction = FRIBIDI_PAR_WLTR;
  if (fribidi_log2vis(stored.data(), stored.size(), &direction, seen.data(), nullptr, nullptr, nullptr) == 0)
    return stored;
  std::erase(seen, FriBidiChar{FRIBIDI_CHAR_FILL});  // the rest of two letters that were joined
  return seen;
}

std::int32_t WidthOf(Typeface& typeface, std::u16string_view line) {
  std::int64_t width = 0;
  for (const char32_t character : CharactersOf(line)) width += typeface.GlyphOf(character).advance;
  return Saturate(width);
}

void DrawGlyphs(const Canvas& canvas, Typeface& typeface, Point at, std::u16string_view line, Color color) {
  for (const char32_t character : CharactersOf(line)) {
    // Nothing more is looked up beyond the right side of the clip, however long the line.
    if (at.x >= canvas.clip().right) break;
    const Glyph& glyph = typeface.GlyphOf(character);
    canvas.Stamp(at, glyph.ink, glyph.bounds, color);
    at.x = Saturate(std::int64_t{at.x} + glyph.advance);
  }
}

using FontHandles = HandleTable<const Font>;

}  // namespace

Font::Font(const FontDescription& description) : typeface_(Typeface::Get(description)) {}

FontDescription Font::description() const { return typeface_ ? typeface_->description() : FontDescription(); }

Font Font::WithHeight(std::int32_t height) const {
  FontDescription resized = description();
  resized.height = height;
  // No font stays no font, instead of turning into one with the default description.
  return typeface_ ? Font(resized) : Font();
}

Size Font::Measure(std::u16string_view text) const {
  Size size;
  while (typeface_ && !text.empty()) {
    size.width = std::max(size.width, WidthOf(*typeface_, TakeLine(text)));
    size.height = Saturate(std::int64_t{size.height} + typeface_->line_height());
  }
  return size;
}

void Font::Draw(const Canvas& canvas, Point corner, std::u16string_view text, Color color,
                Background background) const {
  while (typeface_ && !text.empty() && corner.y < canvas.clip().bottom) {
    const std::u16string_view line = TakeLine(text);
    const std::int32_t height = typeface_->line_height();
    // Goes first, as it would cover the characters.
    if (background) canvas.Fill(Rect::At(corner, {WidthOf(*typeface_, line), height}), *background);
    DrawGlyphs(canvas, *typeface_, corner, line, color);
    corner.y += height;
  }
}

FontHandle CreateFont(const FontDescription& description) {
  const Font font(description);
  return font ? FontHandles::Instance().Add(std::make_shared<Font>(font)) : 0;
}

bool DeleteFont(FontHandle handle) { return FontHandles::Instance().Remove(handle) != nullptr; }

Font FontOf(FontHandle handle) {
  const auto font = FontHandles::Instance().Find(handle);
  // The copy shares the typeface, which is why it outlives the handle.
  return font ? *font : Font();
}

}  // namespace platform
