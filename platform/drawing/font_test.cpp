/*
 * Draws with fonts of the machine and compares whole bitmaps, or the bounds of their colours,
 * rather than fixed pictures, since the shapes depend on the fonts installed. Most expectations
 * therefore set one drawing against another: a text against its parts, a clipped one against a cut
 * copy. The rest cover measures, handles and use from two threads.
 */
#include "platform/drawing/font.h"

#include <gtest/gtest.h>

#include <future>
#include <set>

#include "tests/pictures.h"

namespace platform {
namespace {

using namespace pictures;

std::string Written(const Font& font, std::u16string_view text) {
  Bitmap bitmap({40, 24});
  font.Draw(bitmap.canvas(), {1, 1}, text, kWhite);
  return AsText(bitmap.canvas());
}

TEST(Font, HeightIsOfTheCharactersOrOfTheLine) {
  const Font font({"Courier New", -20});
  // In this face all characters are equally wide, 12 pixels at a height of 20.
  EXPECT_EQ(font.Measure(u"iW&").width, 3 * 12);
  EXPECT_GT(font.Measure(u"i").height, 20);
  // The endings are CR LF, LF and CR, which makes four lines, the third of them empty.
  EXPECT_EQ(font.WithHeight(20).Measure(u"i\r\nii\n\riii").height, 4 * 20);
  EXPECT_EQ(font.Measure(u""), Size());
  // The most negative height has no positive counterpart in 32 bits, so turning its sign round
  // must not overflow.
  EXPECT_GT(font.WithHeight(INT32_MIN).Measure(u"i").width, 0);
}

TEST(Font, DrawsWhatItMeasuresWithoutBlending) {
  const Font font({"No Such Face", -16});
  Bitmap bitmap({120, 60});
  font.Draw(bitmap.canvas(), {3, 2}, u"Wide line\nit", kWhite, kRed);
  const Rect box = Rect::At({3, 2}, font.Measure(u"Wide line\nit"));
  const Rect ink = BoundsOf(bitmap.canvas(), kWhite);
  EXPECT_EQ(BoundsOf(bitmap.canvas(), kRed), box);
  EXPECT_EQ(ink.Intersection(box), ink);
  EXPECT_GT(ink.width(), box.width() - 4);
  // The background is as wide as its own line, and "it" is narrower than the box.
  EXPECT_EQ(bitmap.canvas().At({box.right - 1, box.bottom - 1}), kBlack) << "behind the short line";
  EXPECT_EQ(AsText(bitmap.canvas()).find('?'), std::string::npos);
}

TEST(Font, HebrewAndArabicRunFromRightToLeft) {
  const Font font({"Arial", -10});
  // `seen` lists the parts from left to right. In the second case the first letter is Hebrew, so
  // the whole line runs from the right while "L4" keeps its order. In the third the digit has no
  // say, and the Hebrew letter after it decides.
  const struct {
    std::u16string_view text;
    std::vector<std::u16string_view> seen;
  } cases[] = {{u"a \u05D0\u05D1", {u"a ", u"\u05D1", u"\u05D0"}},
               {u"\u05D0\u05D1 L4 \u05D1", {u"\u05D1", u" L4 ", u"\u05D1", u"\u05D0"}},
               {u"4 \u05D0 a", {u"a ", u"\u05D0", u" 4"}}};
  for (const auto& [text, seen] : cases) {
    Bitmap wanted({40, 24});
    Point at{1, 1};
    for (const std::u16string_view part : seen) {
      font.Draw(wanted.canvas(), at, part, kWhite);
      at.x += font.Measure(part).width;
    }
    EXPECT_EQ(Written(font, text), AsText(wanted.canvas()));
  }
  // The two letters must take their joined forms, which the right-hand text names directly.
  EXPECT_EQ(Written(font, u"\u0628\u062A"), Written(font, u"\uFE91\uFE96")) << "joined";
}

TEST(Font, AClipCutsThroughCharacters) {
  const Font font({"Arial", -16});
  const Rect clip{5, 6, 19, 11};
  Bitmap whole({40, 24}), cut({40, 24}), wanted({40, 24});
  font.Draw(whole.canvas(), {1, 1}, u"WMg", kWhite);
  font.Draw(cut.canvas().Within(clip), {1, 1}, u"WMg", kWhite);
  // Cuts the finished drawing with the same clip, to catch characters that are left out or moved
  // at its edges.
  wanted.canvas().Within(clip).Draw(whole.canvas());
  EXPECT_EQ(AsText(cut.canvas()), AsText(wanted.canvas()));
}

TEST(Font, HasTheSignsThatTheEngineWrites) {
  const Font text({"Arial", -13}), marks({"Webdings", -13});
  // A sign the font lacks would look like the one for U+FFFF, and two equal looks would make the
  // set smaller. Ï and Ñ are the characters 207 and 209, which must differ between the two faces.
  const std::set looks{Written(text, u" "),  Written(text, u"\uFFFF"),
                       Written(text, u"&"),  Written(text, u"²"),
                       Written(text, u"Δ"),  Written(text, u"°"),
                       Written(marks, u"Ï"), Written(marks, u"Ñ"),
                       Written(text, u"Ï"),  Written(Font({"Arial", -13, FontDescription::kBold}), u"&")};
  EXPECT_EQ(looks.size(), 10u);
}

TEST(Font, OutlivesItsHandle) {
  const FontHandle handle = CreateFont({"Arial", -15});
  const Font font = FontOf(handle);
  EXPECT_TRUE(DeleteFont(handle));
  EXPECT_FALSE(FontOf(handle));
  EXPECT_FALSE(DeleteFont(handle));
  EXPECT_EQ(font.description().height, -15);
}

TEST(Font, IsSharedBetweenThreads) {
  // The face has its own name here, and the text holds a character that takes two UTF-16 units.
  const auto write = [] { return Written(Font({"Times New Roman", -11}), u"Аb\U0001F600ç"); };
  auto other = std::async(std::launch::async, write);
  const std::string mine = write();
  EXPECT_EQ(mine, other.get());
}

}  // namespace
}  // namespace platform
