/*
 * Runs tables of texts through the integer and decimal conversions and compares the results
 * exactly, unreadable and oversized input included.
 */
#include "element/number_texts.h"

#include <gtest/gtest.h>

namespace NUV_utility {
namespace {

TEST(NumberTexts, Integers) {
  // What follows the leading digits is dropped, and 2147483648, one more than an int holds, gives
  // 0.
  const std::pair<const char*, int> cases[] = {
      {"-12", -12},      {" -12 ", -12},
      {"+7", 7},         {"1.5", 1},
      {"512.0", 512},    {"3\\4", 3},
      {"ab", 0},         {"", 0},
      {"-", 0},          {"0000000000000000042", 42},
      {"2147483648", 0}, {"-2147483648", INT32_MIN},
  };
  for (const auto& [text, number] : cases) EXPECT_EQ(TanStr2Int(text).ToInt(), number) << text;
}

TEST(NumberTexts, Decimals) {
  // A comma is the decimal point in 0,488 but a thousands mark in 1,024.5, where a point follows.
  const std::pair<const char*, double> cases[] = {
      {"+1.5E+3", 1500}, {"-0.25", -0.25}, {" -1.5e-3", -0.0015},
      {"1.2.3", 1.23},   {"40\\400", 40},  {"", 0},
      {"5.", 5},         {"1e-400", 0},    {"0.000000000000000000125", 1.25e-19},
      {"0,488", 0.488},  {"-1,5E2", -150}, {"1,024.5", 1024.5},
  };
  for (const auto& [text, number] : cases) EXPECT_EQ(TanStr2Float(text).ToDouble(), number) << text;
  EXPECT_THROW(TanStr2Float("-").ToDouble(), std::invalid_argument);
  // Too large a number throws, while the too small 1e-400 above gives 0.
  EXPECT_THROW(TanStr2Float("1e400").ToDouble(), std::invalid_argument);
  EXPECT_THROW(TanStr2Float("1E").ToDouble(), std::invalid_argument);
}

}  // namespace
}  // namespace NUV_utility
