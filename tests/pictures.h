// Small pictures as texts: a character for each pixel, and "/" between the rows.
#pragma once

#include <algorithm>
#include <string>
#include <string_view>

#include "platform/drawing/canvas.h"

namespace pictures {

using platform::kRed;
// Green is the middle byte and blue the highest of the three, so red and green can be joined with
// `|` to make yellow.
inline constexpr platform::Color kGreen = 0x00FF00;
inline constexpr platform::Color kBlue = 0xFF0000;

// Read in both directions, by `FromText` and `AsText`, so each letter and each colour may occur
// only once.
inline constexpr std::pair<char, platform::Color> kLegend[] = {
    {'.', platform::kBlack}, {'#', platform::kWhite}, {'r', kRed}, {'g', kGreen}, {'b', kBlue},
    {'y', kRed | kGreen}};

inline platform::Bitmap FromText(std::string_view text,
                                 platform::RowOrder order = platform::RowOrder::kBottomUp) {
  // Without a slash `find` gives a huge number, and the minimum makes the whole text one row.
  // Every row but the last has a slash, so one is added to the length: ".#/#." has 5 characters
  // and width 2, thus (5 + 1) / (2 + 1) = 2 rows. All rows must be equally long.
  const int width = std::min(text.find('/'), text.size());
  platform::Bitmap bitmap({width, static_cast<int>(text.size() + 1) / (width + 1)}, order);
  for (int i = 0; i < std::ssize(text); ++i) {
    // A slash stands in column `width`, but isn't in the legend, so nothing is drawn outside the
    // picture. In ".#/#." the character 3 lands in column 0 of row 1.
    for (const auto& [letter, color] : kLegend) {
      if (letter == text[i])
        bitmap.canvas().Fill(platform::Rect::At({i % (width + 1), i / (width + 1)}, {1, 1}), color);
    }
  }
  return bitmap;
}

inline std::string AsText(const platform::Canvas& canvas) {
  std::string text;
  for (int y = 0; y < canvas.size().height; ++y) {
    if (y > 0) text += '/';
    for (int x = 0; x < canvas.size().width; ++x) {
      const auto* known =
          std::ranges::find(kLegend, canvas.At({x, y}), [](auto entry) { return entry.second; });
      // Only exact colours have a letter; a blended one shows as "?".
      text += known == std::end(kLegend) ? '?' : known->first;
    }
  }
  return text;
}

// What `draw` makes of a black canvas of the size of the picture `like`.
template <typename Draw>
std::string Drawn(std::string_view like, Draw draw) {
  // Only the size of `like` is used, so the result can be compared with `like` itself.
  platform::Bitmap bitmap(FromText(like).size());
  draw(bitmap.canvas());
  return AsText(bitmap.canvas());
}

// Around all pixels of that colour; all zeros without any.
inline platform::Rect BoundsOf(const platform::Canvas& canvas, platform::Color color) {
  std::vector<platform::Point> corners;
  for (int y = 0; y < canvas.size().height; ++y) {
    for (int x = 0; x < canvas.size().width; ++x) {
      // Adds the pixel's far corner too, so the right and bottom edges lie just beyond it: a lone
      // pixel at (2,3) gives (2,3) and (3,4).
      if (canvas.At({x, y}) == color) corners.insert(corners.end(), {{x, y}, {x + 1, y + 1}});
    }
  }
  return platform::BoundingRect(corners);
}

}  // namespace pictures
