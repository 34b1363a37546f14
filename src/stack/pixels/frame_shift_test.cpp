/*
 * Checks `ApplyHybridShift` on tiny frames in grey, signed, interleaved and planar layouts. Each
 * case goes through two calls: without a spacing the frame must stay as it is, and with one it
 * must match the expected bytes.
 */
#include "stack/pixels/frame_shift.h"

#include <gtest/gtest.h>

#include "tests/wire.h"

namespace ndl {
namespace {

// Downward moves bytes towards the start of the frame. In "left and down", -2 mm is one column and
// 0.5 mm one row, so 0601 comes to the front and 01 fills the rest.
TEST(FrameShift, MovesWholePixelsAndFillsWithTheSmallestSample) {
  const SampleLayout bytes = {3, 2, 1, 8, false};
  // A column is 2 mm wide and a row 0.5 mm high.
  const struct {
    const char* name;
    SampleLayout layout;
    double horizontal, downward;
    const char *before, *after;
  } cases[] = {
      {"right", bytes, 3.1, 0, "020304 050601", "010102 010105"},
      {"left and down", bytes, -2, 0.5, "020304 050601", "060101 010101"},
      {"up", bytes, 0, -0.5, "020304 050601", "010101 020304"},
      {"out of the frame", bytes, 6, 1, "020304 050601", "020304 050601"},
      {"signed words", {3, 1, 1, 16, false}, 2, 0, "0100 0200 00FF", "00FF 0100 0200"},
      {"triples", {2, 1, 3, 8, false}, -2, 0, "000102 030405", "030405 000000"},
      {"planes", {2, 1, 3, 8, true}, -2, 0, "0003 0104 0205", "0300 0400 0500"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    TanHybridImageShift shift;
    shift.Set(c.horizontal, c.downward, false);
    Blob frame = Wire(c.before);
    ApplyHybridShift(shift, {.present = false}, c.layout, true, frame);
    EXPECT_EQ(frame, Wire(c.before));
    ApplyHybridShift(shift, {.present = true, .pixelSpacing = {0.5, 2}}, c.layout, true, frame);
    EXPECT_EQ(frame, Wire(c.after));
  }
}

}  // namespace
}  // namespace ndl
