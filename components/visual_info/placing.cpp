#include "components/visual_info/placing.h"

#include <cmath>

namespace visual_info {
namespace {

using NUV_image_com::Corner;
using platform::Font;
using platform::Point;
using platform::Rect;

// Pixels. The font grows more slowly than the cell, so that a large cell shows more image, not more text.
constexpr std::int32_t kSmallestFont = 11;
constexpr std::int32_t kLargestFont = 24;
constexpr double kFontPerRootOfSide = 0.62;

constexpr std::int32_t kShadow = 1;
constexpr char16_t kEllipsis = u'\u2026';
// Fewer say nothing.
constexpr std::size_t kFewestCharacters = 6;
// Of a line that doesn't fit. It may be as long as a file, and each try measures all of it.
constexpr std::size_t kMostCharacters = 256;

bool HasDigit(std::u16string_view word) { return word.find_first_of(u"0123456789") != word.npos; }

// Empty when too little of it fits.
std::u16string Shortened(const std::u16string& line, const Font& font, std::int32_t width) {
  if (font.Measure(line).width <= width) return line;
  std::size_t length = std::min(line.size(), kMostCharacters);
  const auto shortened = [&] { return line.substr(0, length) + kEllipsis; };
  while (length > 0 && font.Measure(shortened()).width > width) --length;
  // Part of a number would be another number, and behind a whole one an ellipsis looks like digits left out.
  const std::size_t word = line.rfind(u' ', length - 1) + 1;
  if (word < length && HasDigit(line.substr(word, line.find(u' ', length) - word))) length = word;
  return length < kFewestCharacters ? u"" : shortened();
}

void AddNote(NUV_image::iNOTES& notes, const Font& font, const std::u16string& text, platform::Color color,
             Point anchor, bool ends_at_anchor) {
  NUV_image::iNOTE* note = notes.AddNote(font, text);
  if (!note) return;
  const auto [width, height] = note->GetSize();
  const Point centred = NUV_image::CornerAt(notes.GetRect(), {width, height}, {});
  note->SetOffset(anchor.MovedBy({-centred.x, -centred.y}).MovedBy({ends_at_anchor ? -width : 0, 0}));
  note->SetTextColor(color);
  note->SetTransparent(true);
}

}  // namespace

Font FontFor(const Rect& text_rect) {
  const double side = std::min(text_rect.width(), text_rect.height());
  const std::int32_t height = platform::Truncate(kFontPerRootOfSide * std::sqrt(side) + 0.5);
  return Font({.height = -std::clamp(height, kSmallestFont, kLargestFont)});
}

void PlaceLines(std::vector<std::u16string> lines, Corner corner, const Rect& text_rect, const Font& font,
                NUV_image::iNOTES& notes) {
  if (!font || text_rect.IsEmpty()) return;
  const bool at_right = corner == Corner::kTopRight || corner == Corner::kBottomRight;
  const bool at_bottom = corner == Corner::kBottomLeft || corner == Corner::kBottomRight;
  // An orientation letter and its box reach less than a line to either side of the middle.
  const std::int32_t line_height = font.Measure(u"X").height;
  const platform::Size room = {text_rect.width() / 2 - line_height, text_rect.height() / 2 - line_height};

  for (std::u16string& line : lines) line = Shortened(line, font, room.width);
  std::erase(lines, u"");
  const std::int32_t count = std::clamp<std::int32_t>(room.height / line_height, 0, lines.size());
  Point anchor = {at_right ? text_rect.right - kShadow : text_rect.left,
                  at_bottom ? text_rect.bottom - kShadow - count * line_height : text_rect.top};
  for (const std::u16string& line :
       at_bottom ? std::span(lines).last(count) : std::span(lines).first(count)) {
    AddNote(notes, font, line, platform::kBlack, anchor.MovedBy({kShadow, kShadow}), at_right);
    AddNote(notes, font, line, platform::kWhite, anchor, at_right);
    anchor.y += line_height;
  }
}

}  // namespace visual_info
