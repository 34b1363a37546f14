/*
 * Adds texts to a cell's layer: black letters in white boxes at the edges, and white labels over a
 * black shadow. A note is first aligned to its edge or corner and then shifted, and only after
 * that do its box or the text above it take their position from its offset. Without a font nothing
 * is added.
 */
#include "mpr/view_labels.h"

namespace NUV_image {
namespace {

using platform::kBlack;
using platform::kWhite;
using platform::Point;

constexpr std::int32_t kBoxMargin = 2;
constexpr std::int32_t kLabelGap = 4;
constexpr std::int32_t kShadowDepth = 2;

iNOTE& AddBareText(TgbImageLayer& layer, const platform::Font& font, std::u16string_view text,
                   platform::Color color) {
  iNOTE& note = *layer.Notes().AddNote(font, text);
  note.SetTransparent(true);
  note.SetTextColor(color);
  return note;
}

iNOTE& AddTextOver(TgbImageLayer& layer, const platform::Font& font, const iNOTE& shadow) {
  iNOTE& note = AddBareText(layer, font, shadow.GetText(), kWhite);
  // Up and to the left, so the shadow shows at the lower right.
  note.SetOffset(shadow.GetOffset().MovedBy({-kShadowDepth, -kShadowDepth}));
  return note;
}

void AddLetterBox(TgbImageLayer& layer, const iNOTE& letter) {
  // The longer side decides, which makes the box square: a letter of 9 by 16 gives 16 / 2 + 2 = 10
  // to each side of its centre.
  const std::int32_t half = std::max(letter.GetWidth(), letter.GetHeight()) / 2 + kBoxMargin;
  const auto box =
      platform::Rect::At(layer.GetRect().centre(), {}).MovedBy(letter.GetOffset()).Inflated(half);
  layer.Shapes().AddShape({kBlack}, figure::Rectangle{box})->SetBackgroundColor(kWhite);
}

}  // namespace

bool DrawEdgeLetters(TgbImageLayer& layer, const platform::Font& font, const EdgeLetters& letters) {
  if (!font) return false;
  const struct {
    const std::u16string& text;
    void (iNOTE::*align)();
    Point inward;
  } edges[] = {
      {letters.left, &iNOTE::AlignLeft, {10, 0}},
      {letters.right, &iNOTE::AlignRight, {-10, 0}},
      {letters.top, &iNOTE::AlignTop, {0, 7}},
      {letters.bottom, &iNOTE::AlignBottom, {0, -7}},
  };
  for (const auto& edge : edges) {
    iNOTE& note = AddBareText(layer, font, edge.text, kBlack);
    (note.*edge.align)();
    note.Offset(edge.inward.x, edge.inward.y);
    AddLetterBox(layer, note);
  }
  return true;
}

bool DrawViewLabel(TgbImageLayer& layer, const platform::Font& font, std::u16string_view text, bool lossy) {
  if (!font) return false;
  iNOTE& shadow = AddBareText(layer, font, text, kBlack);
  shadow.AlignTopLeft();
  shadow.Offset(kLabelGap, 0);

  const iNOTE& label = AddTextOver(layer, font, shadow);
  if (!lossy) return true;

  iNOTE& warning = *layer.Notes().AddNote(font, u"Lossy");
  // Offsets count between centres, so half of both widths lies between the two notes: 60 and 40
  // wide, they are 50 + 4 apart.
  warning.SetOffset(
      {label.GetOffset().x + (label.GetWidth() + warning.GetWidth()) / 2 + kLabelGap, shadow.GetOffset().y});
  warning.SetBackgroundColor(kWhite);
  warning.SetTextColor(platform::kRed);
  return true;
}

bool TgbTextControl::Draw(TgbImageLayer& layer, const platform::Font& font, std::u16string_view text,
                          std::int32_t height) {
  if (!font) return false;
  iNOTE& shadow = AddBareText(layer, font, text, kBlack);
  shadow.AlignTopLeft();
  // Negating the offset from the centre mirrors the top position to the bottom: -190 becomes 190,
  // and with a height of 20 the shadow ends at 168. The extra kShadowDepth in x brings the white
  // text back to the left edge.
  shadow.SetOffset({shadow.GetOffsetX() + kShadowDepth, -shadow.GetOffsetY() - kShadowDepth - height});
  AddTextOver(layer, font, shadow);
  return true;
}

}  // namespace NUV_image
