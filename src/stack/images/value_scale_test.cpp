/*
 * Checks which scale ValueScale::For picks for sets of images, from the stored bits and the
 * rescaling of each.
 */
#include "stack/images/value_scale.h"

#include <gtest/gtest.h>

namespace ndl {
namespace {

// The spread holds plain numbers, so the table of the rescaling may end with this function.
ValueSpread SpreadOf(int bits_stored, bool is_signed, double slope, double intercept) {
  TanDICOMImageViewImagePixelMacro pixels;
  pixels.bitsStored = bits_stored;
  pixels.pixelRepresentation = is_signed;
  const auto rescale = TanModalityLUTFactory::CreateRescale(ModalityLUTType::kNone, slope, intercept);
  return ValueSpread::Of(rescale.get(), pixels);
}

TEST(ValueScale, IsTheIdentityWhereWholeValuesWillDo) {
  const double hot = 8e5 / 32767, cold = 2e3 / 32767;
  // "MR" reaches about 10238 in steps of 2.5, which whole numbers in a word can stand for, so the
  // identity stays. "beyond unsigned words" runs from -70 to 1310630: in steps of 20 it would
  // begin at -4 and end above 32767, so the base moves to -70.
  const struct {
    const char* name;
    std::vector<ValueSpread> images;
    int bits;
    double step, base;
  } cases[] = {
      {"CT", {SpreadOf(12, false, 1, -1024)}, 16, 1, 0},
      {"CT of 16 bits", {SpreadOf(16, false, 1, -1024)}, 16, 1, 0},
      {"CT of signed words", {SpreadOf(16, true, 1, -1024)}, 16, 1, 0},
      {"MR", {SpreadOf(12, false, 2.5, 0)}, 16, 1, 0},
      {"PET with low values", {SpreadOf(16, true, 0.6, 0), SpreadOf(16, true, cold, 0)}, 16, 1, 0},
      {"PET", {SpreadOf(16, true, cold, 0), SpreadOf(16, true, hot, 0)}, 16, hot, 0},
      {"a tiny slope", {SpreadOf(16, false, 5e-6, 0)}, 16, 5e-6, 0},
      {"beyond unsigned words", {SpreadOf(16, false, 20, -70)}, 16, 20, -70},
      {"below signed words", {SpreadOf(16, false, 1, -65535)}, 16, 1, -65535},
      {"bytes", {SpreadOf(8, false, 1, 0)}, 8, 1, 0},
      {"signed bytes", {SpreadOf(8, true, 1, 0)}, 8, 1, -128},
      {"rescaled bytes", {SpreadOf(8, false, 8, -1024)}, 8, 8, -1024},
      {"a slope that is no number", {SpreadOf(16, false, 1e308, 0)}, 16, 1, 0},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    const ValueScale scale = ValueScale::For(c.images, c.bits);
    // The step may come from a division and is compared with a tolerance, the base exactly.
    EXPECT_DOUBLE_EQ(scale.step, c.step);
    EXPECT_EQ(scale.base, c.base);
  }
}

}  // namespace
}  // namespace ndl
