/*
 * Tries the text functions at their edges: signed bytes, the switch to exponents, texts that are
 * only partly numbers, and codes that the code page lacks.
 */
#include "platform/text.h"

#include <gtest/gtest.h>

#include <cmath>

namespace platform {
namespace {

using namespace std::literals;

TEST(Text, TrimsControlCharactersButNotAccents) {
  // The `sv` suffix keeps the zero byte in the text, so that it gets trimmed as well.
  EXPECT_EQ(Trim("\t 1.2 3\0 "sv), "1.2 3");
  EXPECT_EQ(Trim("\xE9t\xE9"), "\xE9t\xE9");
  EXPECT_EQ(Trim("  "), "");
}

TEST(Text, WritesHexadecimal) {
  EXPECT_EQ(Hex(8, 4), "0008");
  EXPECT_EQ(Hex(0x7FE00010, 4), "7FE00010");
}

TEST(Text, WritesNumbers) {
  // At 15 significant digits 999999999999999 just fits and stays plain, while 1e15 would need a
  // sixteenth and gets an exponent.
  const std::pair<double, const char*> cases[] = {
      {512, "512"},       {0.1 + 0.2, "0.3"}, {-0.0, "0"},         {1.0 / 3, "0.333333333333333"},
      {1e15, "1E15"},     {0.0001, "0.0001"}, {1.5e-7, "1.5E-7"},  {999999999999999, "999999999999999"},
      {-1e300, "-1E300"}, {NAN, "NAN"},       {-INFINITY, "-INF"},
  };
  for (const auto& [number, text] : cases) EXPECT_EQ(NumberToText(number), text);
}

TEST(Text, ReadsWholeNumbersOnly) {
  EXPECT_EQ(TextToNumber(" +1.5E2 "), 150);
  EXPECT_EQ(TextToNumber("-.25"), -0.25);
  for (const char* text : {"", "1,5", "1x", "+-1", "nan", "1e999"}) EXPECT_FALSE(TextToNumber(text)) << text;
}

TEST(Text, EveryByteSurvivesWidening) {
  std::string all;
  for (int byte = 0; byte < 256; ++byte) all += static_cast<char>(byte);
  EXPECT_EQ(Narrow(Widen(all)), all);
  EXPECT_EQ(Widen("\x80\xE9"), u"\u20AC\u00E9");
  // 0x4E2D isn't in the code page, and byte 0x80 is taken by 0x20AC, so neither can be written.
  EXPECT_EQ(Narrow(u"a\u4E2D\x0080"), "a??");
}

}  // namespace
}  // namespace platform
