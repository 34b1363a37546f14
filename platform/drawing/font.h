// Texts in the machine's own fonts, without blended edges. Any thread may call.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "platform/drawing/figures.h"

namespace platform {

class Typeface;

struct FontDescription {
  static constexpr std::int32_t kNormal = 400;
  static constexpr std::int32_t kBold = 700;

  // The nearest one stands in for a face that the machine lacks. In "Webdings" the characters 207 and 209 are
  // two marks.
  std::string face = "Arial";
  // In pixels. Negative: of the characters; positive: of a whole line; 0: a usual size.
  std::int32_t height = 0;
  std::int32_t weight = kNormal;
  bool italic = false;

  friend auto operator<=>(const FontDescription&, const FontDescription&) = default;
};

// A value that is cheap to copy, and to make again from the same description.
class Font {
 public:
  // No font: it measures and draws nothing.
  Font() = default;
  // No font only on a machine without any.
  explicit Font(const FontDescription& description);

  explicit operator bool() const { return typeface_ != nullptr; }
  // As it was asked for.
  FontDescription description() const;
  Font WithHeight(std::int32_t height) const;

  // The widest line by the height of all lines. A line ends in CR, LF or both.
  Size Measure(std::u16string_view text) const;
  // `corner` is the top left of what `Measure` gives. The background lies behind each line, as wide as that
  // is.
  void Draw(const Canvas& canvas, Point corner, std::u16string_view text, Color color,
            Background background = {}) const;

  friend bool operator==(const Font&, const Font&) = default;

 private:
  std::shared_ptr<Typeface> typeface_;
};

// How a host names its font to the engine. 0 is none, and no handle is given out twice.
using FontHandle = std::uint32_t;

FontHandle CreateFont(const FontDescription& description);
// Fonts that were taken from the handle stay good.
bool DeleteFont(FontHandle handle);
// No font for a handle that is unknown.
Font FontOf(FontHandle handle);

}  // namespace platform
