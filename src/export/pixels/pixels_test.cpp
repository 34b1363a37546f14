/*
 * Runs each pixel step on pictures small enough to work out by hand, and the whole rendering on a
 * sample file whose results are known by digest. Two helpers turn lists of numbers into pictures
 * and back in the sample type of the layout, so the tables of cases can state plain values for
 * bytes, words, signed words and planes alike.
 */
#include <gtest/gtest.h>

#include "export/pixels/burning.h"
#include "export/pixels/on_screen.h"
#include "export/pixels/zoom.h"
#include "stack/instance_stack.h"
#include "tests/probe/sha1.h"

namespace NUV_image {
namespace {

using Values = std::vector<std::int32_t>;

Picture Made(const FrameLayout& layout, const Values& values) {
  Picture picture(layout);
  picture.VisitSamples([&](auto samples) { std::ranges::copy(values, samples.begin()); });
  return picture;
}

// Taken by value because visiting the samples needs a picture that isn't const.
Values ValuesOf(Picture picture) {
  return picture.VisitSamples([](auto samples) { return Values(samples.begin(), samples.end()); });
}

TEST(OnScreen, RendersARealImage) {
  ndl::TanDICOMInstanceStack stack;
  ASSERT_TRUE(stack.Load({{SAMPLE_FOLDER "/test_files/MR_small.dcm"}, {0}}));
  const ndl::FrameHandle frame = stack.AcquireFrame(0);
  const TgbImageOnScreen on_screen{
      {.size = {64, 64}, .bits_allocated = 16, .is_signed = true}, {16}, {64, 64}};
  // Only an exact 90 turns the image: the next double above it must give the digest of the upright
  // one.
  for (const auto& [rotation, digest] :
       {std::pair{0.0, "3a2d8e32680f"}, {90, "7f0ba55047b5"}, {std::nextafter(90, 91), "3a2d8e32680f"}}) {
    const auto rendered = on_screen.Render(frame->GetPixels(), {.orientation = {rotation}},
                                           GreyWindow::Between(-200, 1400), false, 1);
    EXPECT_EQ(probe::Sha1(rendered.value().picture.bytes()).substr(0, 12), digest);
  }
}

TEST(OnScreen, PlacesTheVisiblePart) {
  // The frame is read bottom up, so 1 to 4, stored last, form the top row. Centred in a cell of 4
  // x 4, the image covers the two middle rows.
  const Picture frame = Made({.size = {4, 2}}, {5, 6, 7, 8, 1, 2, 3, 4});
  // In the cropped case the image is 8 x 4 after the zoom and its columns 2 to 5 are visible. They
  // come from the two middle columns of the frame, so the first row runs from 2 to 3.
  const struct {
    const char* name;
    TgbImageOnScreen::View view;
    bool invert;
    Values want;
  } cases[] = {
      {"centred", {}, false, {0, 0, 0, 0, 1, 2, 3, 4, 5, 6, 7, 8, 0, 0, 0, 0}},
      {"inverted", {}, true, {0, 0, 0, 0, 254, 253, 252, 251, 250, 249, 248, 247, 0, 0, 0, 0}},
      {"an odd width loses a column",
       {.pan = {-1, -1}},
       false,
       {2, 3, 0, 0, 6, 7, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}},
      {"the pan turns and flips too",
       {.pan = {0, -1}, .orientation = {90, true}},
       false,
       {1, 5, 0, 0, 2, 6, 0, 0, 3, 7, 0, 0, 4, 8, 0, 0}},
      {"cropped before the zoom", {.zoom = {2, 2}}, false, {2, 2, 2, 3, 3, 3, 3, 4, 4, 4, 4, 5, 6, 6, 6, 7}},
      {"out of sight", {.pan = {3, 0}}, false, {}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    const auto rendered = TgbImageOnScreen{frame.layout(), {}, {4, 4}}.Render(
        frame.bytes(), c.view, GreyWindow::Between(0, 255), c.invert, 1);
    // An image that isn't to be seen is compared as an empty list.
    EXPECT_EQ(rendered ? ValuesOf(rendered->picture) : Values{}, c.want);
  }
}

TEST(WindowLevel, SpreadsTheWindowOverTheStoredBits) {
  // A window is its width and then its centre. With {200, 0} and 12 bits it starts at -100, so a
  // sample of 0 gives 100 * 4095 / 200 = 2047.5, cut to 2047. Kept signed, the same sample counts
  // from -2048 and gives -1.
  const struct {
    const char* name;
    bool is_signed;
    TgbWindowLevelLimitation output;
    GreyWindow window;
    Values values, want;
  } cases[] = {
      {"far below the values", false, {16}, {131070, 0}, {0, 65534, 65535}, {32767, 65534, 65535}},
      {"signed to unsigned", true, {12}, {200, 0}, {-200, 0, 900}, {0, 2047, 4095}},
      {"kept signed", true, {12, true}, {200, 0}, {-200, 0, 900}, {-2048, -1, 2047}},
      {"backwards", false, {12}, {-50, 75}, {10, 70, 900}, {0, 0, 0}},
      {"no width", false, {12}, {0, 7}, {1, 7, 9}, {1, 7, 9}},
  };
  for (auto c : cases) {
    SCOPED_TRACE(c.name);
    Picture picture = Made({.size = {3, 1}, .bits_allocated = 16, .is_signed = c.is_signed}, c.values);
    // The window without a width is the one case whose values stay as they are, so a change of
    // values stands for success.
    EXPECT_EQ(c.output.Apply(picture, c.window), c.want != c.values);
    EXPECT_EQ(ValuesOf(picture), c.want);
  }
}

TEST(Zoom, InterpolatesEveryLayout) {
  // In the signed case -4.5 is expected as -5, so halves go down, not towards zero. The centre is
  // 24 and not the exact mean of 25, because the rows are interpolated first, to -5 and 54, and
  // then the column between them.
  const struct {
    const char* name;
    FrameLayout layout;
    TgbRealValuePoint zoom;
    Values values, want;
  } cases[] = {
      {"signed", {{2, 2}, 1, 16, true}, {1.5, 1.5}, {-9, 0, 9, 100}, {-9, -5, 0, 0, 24, 50, 9, 54, 100}},
      {"one pixel", {{1, 1}}, {2, 2}, {7}, {7, 7, 7, 7}},
      {"interleaved", {{2, 1}, 3}, {1.5, 1}, {0, 10, 20, 2, 30, 60}, {0, 10, 20, 1, 20, 40, 2, 30, 60}},
      {"planar",
       {{2, 1}, 3, 8, false, true},
       {1.5, 1},
       {0, 2, 10, 30, 20, 60},
       {0, 1, 2, 10, 20, 30, 20, 40, 60}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    EXPECT_EQ(ValuesOf(TgbImageRowZoom::Zoom(Made(c.layout, c.values), c.zoom)), c.want);
  }
}

TEST(Burning, CopiesAllButTheKeyInTheTargetsOwnForm) {
  constexpr platform::Color kKey = 0x010101;
  platform::Bitmap drawing({3, 1});
  drawing.canvas().Plot({0, 0}, kKey);
  drawing.canvas().Plot({1, 0}, platform::MakeColor(0, 255, 0));
  drawing.canvas().Plot({2, 0}, platform::kRed);
  // Grey targets expect the luminance of green and red, 149 and 76. Words expect 257 times that,
  // as 65535 / 255 = 257. The first pixel has the key's colour, so its old samples stay, in the
  // planar case the first of each plane.
  const struct {
    FrameLayout layout;
    Values values, want;
  } cases[] = {
      {{{3, 1}}, {9, 9, 9}, {9, 149, 76}},
      {{{3, 1}, 1, 16}, {1100, 100, 500}, {1100, 149 * 257, 76 * 257}},
      {{{3, 1}, 3}, Values(9, 9), {9, 9, 9, 0, 255, 0, 255, 0, 0}},
      {{{3, 1}, 3, 8, false, true}, Values(9, 9), {9, 0, 255, 9, 255, 0, 9, 0, 0}},
  };
  for (const auto& c : cases) {
    Picture target = Made(c.layout, c.values);
    TgbCopyPixelsToBufferFilteredByColor{kKey}.Copy(drawing.canvas(), target);
    EXPECT_EQ(ValuesOf(target), c.want);
  }
}

}  // namespace
}  // namespace NUV_image
