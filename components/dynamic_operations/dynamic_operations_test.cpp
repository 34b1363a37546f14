/*
 * Creates the component's grey, interleaved and planar colour classes by class id and checks the
 * answers and pixels that their interfaces give. The tests call Configure before they work on
 * pixels, and most size their buffers by asking GetOutputSize. Pictures are stored with the bottom
 * row first, so the wanted lists read from the bottom up, while y in rectangles and lens positions
 * grows downwards. Where an outcome is too large to write out, a test compares two routes to the
 * same pixels, or works the result out anew by brute force.
 */
#include "include/components/dynamic_operations.h"

#include <gmock/gmock.h>

#include <random>
#include <vector>

#include "platform/com/com_client.h"

namespace components {
namespace {

using platform::Rect;
using testing::ElementsAre;
using Pixels = std::vector<std::uint8_t>;

// A failed Create is reported with EXPECT, since the ASSERT macros return from the function and a
// constructor doesn't allow that. The using-declaration lets the tests call Get directly.
struct Object : nuv_com::component_client<kDynamicOperationsLibrary> {
  explicit Object(const platform::Guid& class_id) { EXPECT_TRUE(Create(class_id)) << error_text(); }
  using component_client::Get;
};

// The interfaces take untyped bytes even for 16-bit samples, so the samples are passed in the byte
// order of the machine.
template <typename T>
std::uint8_t* BytesOf(std::vector<T>& samples) {
  return reinterpret_cast<std::uint8_t*>(samples.data());
}

TEST(GreyLevels, SpreadsTheWindowAndRoundsHalvesUp) {
  const Object object(CLSID_DynamicOperationsGrey16);
  IGreyLevels& grey = *object.Get<IGreyLevels>();
  const struct {
    const char* name;
    bool is_signed;
    float intercept;
    Pixels want;
  } cases[] = {
      {"signed", true, 0, {0, 0, 0, 25, 26, 32, 128, 255, 255}},
      {"unsigned", false, 0, {255, 255, 255, 255, 255, 32, 128, 255, 255}},
      {"signed by its rescale", false, -1024, {0, 0, 0, 25, 26, 32, 128, 255, 255}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    // The window runs from 600 - 800 = -200 to 1400, so a level is (value + 200) * 255 / 1600.
    // That gives 25.34 for -41 and exactly 25.5 for -40, which must become 26. Read as unsigned,
    // the negative samples lie far above the window and turn white.
    std::vector<std::int16_t> frame = {-32768, -201, -200, -41, -40, 0, 600, 1400, 32767};
    ASSERT_TRUE(grey.Configure(1, 3, 3, c.is_signed, 15, 1, c.intercept));
    // Source and destination are one buffer, so this also checks that windowing in place works.
    // Sizes and the answer count samples: 9, although the frame has 18 bytes.
    EXPECT_EQ(grey.ApplyWindow(BytesOf(frame), grey.GetOutputSize(), BytesOf(frame), 600, 1600), 9);
    EXPECT_EQ(Pixels(BytesOf(frame), BytesOf(frame) + 9), c.want);
  }
}

// The automatic window spans the values found: 10 to 210 gives centre 110 and width 200, and 60
// becomes 50 * 255 / 200 = 63.75, so 64. A flat picture still gets a width of 2, as 0 would be no
// usable window.
TEST(GreyLevels, FindsAWindowForGreyAndLeavesColourAlone) {
  const struct {
    platform::Guid class_id;
    int samples;
    Pixels frame, want;
    double centre, width;
  } cases[] = {
      {CLSID_DynamicOperationsGrey8, 1, {10, 210, 60}, {0, 255, 64}, 110, 200},
      {CLSID_DynamicOperationsGrey8, 1, {7, 7, 7}, {0, 0, 0}, 8, 2},
      {CLSID_DynamicOperationsRgb, 3, {1, 128, 254}, {1, 128, 254}, 127.5, 255},
  };
  // Each case is copied, because its frame is overwritten in place.
  for (auto c : cases) {
    const Object object(c.class_id);
    IGreyLevels& grey = *object.Get<IGreyLevels>();
    // The samples are declared signed, yet 8-bit ones must stay unsigned: as a signed byte 210
    // would be -46, and the centre would not be 110.
    ASSERT_TRUE(grey.Configure(c.samples, 1, 3 / c.samples, /*is_signed=*/true, 7, 1, 0));
    EXPECT_EQ(grey.ApplyAutomaticWindow(c.frame.data(), 3, c.frame.data()), 3);
    EXPECT_EQ(c.frame, c.want);
    EXPECT_EQ(grey.GetCentreUsed(), c.centre);
    EXPECT_EQ(grey.GetWidthUsed(), c.width);
  }
}

// Rectangles are relative to the centre of the view, and that centre is also the pan. A side of 90
// panned by 60 spans 15 to 105 and stays whole in a view 100 wide. Panned by 30 in a view 80 high,
// it spans -15 to 75 and is cut at 40. An image out of sight keeps the one pixel nearest to the
// view, so the result is never empty.
TEST(Zoom, CutsToTheViewOnlyWhereTheImageIsLarger) {
  const Object object(CLSID_DynamicOperationsGrey8);
  IZoom& zoom = *object.Get<IZoom>();
  const struct {
    const char* name;
    int side;
    double factor;
    Rect view, want;
  } cases[] = {
      {"larger", 512, 0.5, {-50, -40, 50, 40}, {-50, -40, 50, 40}},
      {"larger, panned", 512, 0.5, {-30, -50, 70, 30}, {-50, -40, 50, 40}},
      {"smaller, panned", 64, 1, {-30, -40, 70, 40}, {-12, -32, 52, 32}},
      {"higher only, panned far", 90, 1, {10, -10, 110, 70}, {15, -15, 105, 40}},
      {"panned out of sight", 512, 0.5, {950, -1040, 1050, -960}, {872, -873, 873, -872}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    Rect rect;
    ASSERT_TRUE(zoom.Configure(c.view.left, c.view.top, c.view.right, c.view.bottom, c.side, c.side));
    ASSERT_TRUE(zoom.GetOutputRect(c.factor, &rect));
    EXPECT_EQ(rect, c.want);
    Pixels source(c.side * c.side, 9), zoomed(zoom.GetOutputSize(c.factor));
    EXPECT_EQ(zoom.Zoom(source.data(), zoomed.data(), c.factor), c.want.size().Area());
    // A flat source must stay flat, so a pixel read from beyond the image or left unwritten would
    // show up here.
    EXPECT_THAT(zoomed, testing::Each(9));
  }
}

TEST(Zoom, InterpolatesBetweenPixelCentres) {
  const Object object(CLSID_DynamicOperationsGrey8);
  IZoom& zoom = *object.Get<IZoom>();
  // The upper row is 160, 240. The columns of the result lie 0, 0.25, 0.75 and 1 of the way from
  // the left pixel to the right one, which gives 160, 180, 220, 240 at the top. The row below
  // takes a quarter of the lower source row: 160 * 0.75 + 0 * 0.25 = 120.
  const Pixels source = {0, 80, 160, 240};
  Pixels zoomed(8);
  // Panned one down: the view holds the upper two of four rows.
  ASSERT_TRUE(zoom.Configure(-2, 0, 2, 2, 2, 2));
  ASSERT_EQ(zoom.Zoom(source.data(), zoomed.data(), 2), 8);
  EXPECT_THAT(zoomed, ElementsAre(120, 140, 180, 200, 160, 180, 220, 240));
}

// Windowing the whole frame and then zooming must match the single call byte for byte. That holds
// for factors of 1 and more; below 1 the window is applied to means of the raw samples, so the
// roundings differ.
TEST(Zoom, WindowsOnTheWayToTheSamePixels) {
  constexpr int kRows = 45, kColumns = 60;
  // Three bytes for each pixel are enough for the largest format here; the grey ones read only the
  // beginning.
  Pixels frame(3 * kRows * kColumns);
  std::ranges::generate(frame, std::minstd_rand());
  const struct {
    platform::Guid class_id;
    int samples;
    bool is_signed;
    double centre, width;
  } formats[] = {{CLSID_DynamicOperationsGrey8, 1, false, 100, 150},
                 {CLSID_DynamicOperationsGrey16, 1, false, 30000, 50000},
                 {CLSID_DynamicOperationsGrey16, 1, true, -500, 50000},
                 {CLSID_DynamicOperationsRgb, 3, false, 100, 150},
                 {CLSID_DynamicOperationsPlanarRgb, 3, false, 100, 150}};
  const platform::RealPoint factors[] = {{1, 1}, {2.6, 9}, {1.3, 1}};
  for (const auto& f : formats) {
    const Object object(f.class_id);
    IGreyLevels& grey = *object.Get<IGreyLevels>();
    IZoom& zoom = *object.Get<IZoom>();
    ASSERT_TRUE(grey.Configure(f.samples, kRows, kColumns, f.is_signed, 15, 1, 0));
    Pixels levels(grey.GetOutputSize());
    ASSERT_TRUE(grey.ApplyWindow(frame.data(), levels.size(), levels.data(), f.centre, f.width));
    for (const auto [x, y] : factors) {
      // The view is 40 by 30, smaller than the image at each factor. The pans leave it within the
      // image, take it across an edge, or move it out of sight.
      for (const int pan : {0, 13, -70, 900}) {
        SCOPED_TRACE(testing::Message() << &f - formats << " at " << x << ", " << y << " by " << pan);
        ASSERT_TRUE(zoom.Configure(pan - 20, -pan - 15, pan + 20, -pan + 15, kRows, kColumns));
        Pixels want(zoom.GetOutputSizeXY(x, y)), got(want.size());
        ASSERT_TRUE(zoom.ZoomXY(levels.data(), want.data(), x, y));
        ASSERT_TRUE(zoom.WindowAndZoomXY(frame.data(), f.is_signed, f.centre, f.width, got.data(), x, y));
        EXPECT_EQ(got, want);
      }
    }
  }
}

// Each source pixel is cut into parts by parts pieces, small enough that a piece never straddles
// two pixels of the result. At 0.4 a half pixel covers 0.2 of a result pixel, so five of them fill
// one side. Plain sums of the pieces then give the exact mean.
TEST(Zoom, MakesASmallerPixelTheMeanOfAllThatItCovers) {
  // The image has an edge that is less than half a pixel of the result.
  constexpr int kRows = 46, kColumns = 61;
  const struct {
    platform::RealPoint factor;
    int parts;  // so many for each pixel fall into a whole pixel of the result
  } zooms[] = {{{0.4, 0.4}, 2}, {{0.1, 0.8}, 4}, {{0.05, 0.05}, 1}};
  const struct {
    platform::Guid class_id;
    int planes, channels;
    bool is_signed;
    double centre, width;
  } formats[] = {{CLSID_DynamicOperationsGrey16, 1, 1, false, 300, 250},
                 {CLSID_DynamicOperationsGrey16, 1, 1, true, -10, 700},
                 {CLSID_DynamicOperationsGrey8, 1, 1, false, 127.5, 255},
                 {CLSID_DynamicOperationsRgb, 1, 3, false, 100, 150},
                 {CLSID_DynamicOperationsPlanarRgb, 3, 1, false, 100, 150}};
  for (const auto& f : formats) {
    const Object object(f.class_id);
    IZoom& zoom = *object.Get<IZoom>();
    const bool words = f.class_id == CLSID_DynamicOperationsGrey16;
    std::vector<std::int16_t> values(f.planes * f.channels * kRows * kColumns);
    std::minstd_rand random;
    // Grey words run from 0 to 599, or from -300 to 299 when signed, so both windows are exceeded
    // and the clamping is tested too.
    for (auto& value : values) value = words ? random() % 600 - (f.is_signed ? 300 : 0) : random() % 256;
    Pixels bytes(values.begin(), values.end());
    const std::uint8_t* frame = words ? BytesOf(values) : bytes.data();
    for (const auto& z : zooms) {
      SCOPED_TRACE(testing::Message() << &f - formats << " at " << z.factor.x);
      // The view of 100 by 100 is larger than the zoomed image in each case, so nothing is cut off
      // and the sums may cover the whole source.
      ASSERT_TRUE(zoom.Configure(-50, -50, 50, 50, kRows, kColumns));
      Rect rect;
      ASSERT_TRUE(zoom.GetOutputRectXY(z.factor.x, z.factor.y, &rect));
      Pixels got(zoom.GetOutputSizeXY(z.factor.x, z.factor.y));
      ASSERT_TRUE(
          zoom.WindowAndZoomXY(frame, f.is_signed, f.centre, f.width, got.data(), z.factor.x, z.factor.y));
      // Each part of a pixel goes to where its centre falls. Rows count from the top.
      std::vector<double> sums(got.size()), counts(got.size());
      for (int plane = 0; plane < f.planes; ++plane) {
        for (int y = 0; y < kRows * z.parts; ++y) {
          for (int x = 0; x < kColumns * z.parts; ++x) {
            // At 0.4 the 61 columns cover 24.4 pixels of the result. Pieces that fall beyond its
            // last column or row are counted in that last one.
            const int column = std::min<int>((x + 0.5) / z.parts * z.factor.x, rect.width() - 1);
            const int row = std::min<int>((y + 0.5) / z.parts * z.factor.y, rect.height() - 1);
            for (int channel = 0; channel < f.channels; ++channel) {
              // Turns a row counted from the top into its place in a picture stored bottom row
              // first. The one formula serves both colour layouts, as either the planes or the
              // channels are 1.
              const auto index = [&](int r, int c, int rows, int columns) {
                return ((plane * rows + rows - 1 - r) * columns + c) * f.channels + channel;
              };
              const int to = index(row, column, rect.height(), rect.width());
              sums[to] += values[index(y / z.parts, x / z.parts, kRows, kColumns)];
              ++counts[to];
            }
          }
        }
      }
      for (std::size_t i = 0; i < got.size(); ++i) {
        const double level = (sums[i] / counts[i] - f.centre + f.width / 2) * 255 / f.width;
        // Rounding to the nearest level is off by at most 0.5, and the rest allows for arithmetic
        // in float.
        ASSERT_NEAR(got[i], std::clamp(level, 0.0, 255.0), 0.51) << i;
      }
    }
  }
}

TEST(Turning, MovesWholePixelsInEveryLayout) {
  // Pixel n has the samples n, n + 10 and n + 20.
  const auto grey = [](const Pixels& pixels) { return pixels; };
  const auto interleaved = [](const Pixels& pixels) {
    Pixels samples;
    for (const int n : pixels) {
      for (const int colour : {0, 10, 20}) samples.push_back(n + colour);
    }
    return samples;
  };
  const auto planar = [](const Pixels& pixels) {
    Pixels samples;
    for (const int colour : {0, 10, 20}) {
      for (const int n : pixels) samples.push_back(n + colour);
    }
    return samples;
  };
  // Lambdas without captures convert to plain function pointers, which lets the three share one
  // array.
  const std::pair<platform::Guid, Pixels (*)(const Pixels&)> layouts[] = {
      {CLSID_DynamicOperationsGrey16, grey},
      {CLSID_DynamicOperationsRgb, interleaved},
      {CLSID_DynamicOperationsPlanarRgb, planar}};
  for (const auto& [class_id, lay_out] : layouts) {
    const Object object(class_id);
    // The picture is 3 wide and 2 high, one byte for each sample even for the 16-bit class:
    // turning and flipping work on samples that are already windowed. An angle of 45 must give an
    // unchanged copy.
    const Pixels source = lay_out({1, 2, 3, 4, 5, 6});
    const auto turned = [&](double angle) {
      IRotation& rotation = *object.Get<IRotation>();
      EXPECT_TRUE(rotation.Configure(7, 7, 10, 9, 0, 0));
      Pixels result(rotation.GetOutputSize(angle));
      EXPECT_EQ(rotation.Rotate(source.data(), result.data(), angle), source.size());
      return result;
    };
    const auto flipped = [&](IFlip* flip) {
      Pixels result = source;
      EXPECT_TRUE(flip->Configure(2, 3) && flip->Flip(result.data(), result.size()));
      return result;
    };
    EXPECT_EQ(turned(90), lay_out({4, 1, 5, 2, 6, 3}));
    EXPECT_EQ(turned(270), lay_out({3, 6, 2, 5, 1, 4}));
    EXPECT_EQ(turned(45), source);
    EXPECT_EQ(flipped(object.Get<IVerticalFlip>()), lay_out({4, 5, 6, 1, 2, 3}));
    EXPECT_EQ(flipped(object.Get<IHorizontalFlip>()), lay_out({3, 2, 1, 6, 5, 4}));

    Rect rect{10, 20, 13, 22};
    // Needs the size that the calls of turned have configured on this same object. The 3 by 2
    // rectangle becomes 2 by 3, and its corner stays because the halved sides are equal in whole
    // numbers.
    EXPECT_TRUE(object.Get<IRotation>()->GetOutputRect(90, &rect));
    EXPECT_EQ(rect, (Rect{10, 20, 12, 23}));
  }
}

TEST(Magnifier, ShowsWhatItCoversAndTheBackgroundBesideTheImage) {
  const Object object(CLSID_DynamicOperationsGrey16);
  IMagnifier& lens = *object.Get<IMagnifier>();
  // From the top the rows begin with 5, 50, 10 and 1. The lens is 4 by 2, and at {1, -1} it covers
  // columns 1 to 4 of the upper two rows. Column 4 doesn't exist, so it shows the background.
  std::vector<std::uint16_t> frame = {1, 2, 3, 4, 10, 20, 30, 40, 50, 90, 130, 170, 5, 6, 7, 8};
  ASSERT_TRUE(lens.Configure(1, 4, 4, 15, false, /*scale=*/1, /*aspect=*/1, 127.5, 255, 1, 0));
  lens.SetBackground(255);
  const Rect size{0, 0, 4, 2};
  Pixels shown(lens.GetOutputSize(&size));

  EXPECT_EQ(lens.MagnifyWithImageWindow(BytesOf(frame), {1, -1}, shown.data(), 1, 1), 4 | 2 << 16);
  EXPECT_THAT(shown, ElementsAre(90, 130, 170, 255, 6, 7, 8, 255));
  // The window halves the values, and zoom 2 interpolates the halves. The first pixel lies 0.75 of
  // the way from column 0 to 1 and from the top row to the next: 19.5 * 0.25 + 34.5 * 0.75 =
  // 30.75, so 31.
  EXPECT_EQ(lens.Magnify(BytesOf(frame), {0, -1}, shown.data(), 2, 255, 510), 4 | 2 << 16);
  EXPECT_THAT(shown, ElementsAre(31, 38, 46, 54, 12, 15, 18, 21));
}

TEST(DynamicOperations, RefuseNonsenseWithAText) {
  const Object object(CLSID_DynamicOperationsGrey8);
  std::uint8_t pixels[4] = {};
  IGreyLevels& grey = *object.Get<IGreyLevels>();
  EXPECT_STREQ(grey.GetLastErrorText(), "");
  EXPECT_FALSE(grey.Configure(3, 2, 2, false, 7, 1, 0));
  // 65535 * 65535 exceeds the largest 32-bit answer. The failed call leaves no size behind, so the
  // next one has to answer 0.
  EXPECT_FALSE(grey.Configure(1, 65535, 65535, false, 7, 1, 0));
  EXPECT_EQ(grey.ApplyAutomaticWindow(pixels, 4, pixels), 0);
  ASSERT_TRUE(grey.Configure(1, 2, 2, false, 7, 1, 0));
  EXPECT_EQ(grey.ApplyWindow(nullptr, 4, pixels, 0, 10), 0);
  EXPECT_EQ(grey.ApplyWindow(pixels, 3, pixels, 0, 10), 0);
  EXPECT_EQ(grey.ApplyWindow(pixels, 4, pixels, 0, 0), 0);
  EXPECT_STRNE(grey.GetLastErrorText(), "");

  IZoom& zoom = *object.Get<IZoom>();
  EXPECT_FALSE(zoom.Configure(0, 0, 0, 5, 2, 2));
  ASSERT_TRUE(zoom.Configure(-1, -1, 1, 1, 2, 2));
  for (const double factor : {0.0, -1.0, std::numeric_limits<double>::quiet_NaN()}) {
    EXPECT_EQ(zoom.Zoom(pixels, pixels, factor), 0);
  }
  // However large the factor, the result is bounded by the 2 by 2 view.
  EXPECT_EQ(zoom.GetOutputSize(1e300), 4);
  // The flip has not been configured itself, and the sizes given to the other interfaces don't
  // count for it.
  EXPECT_EQ(object.Get<IVerticalFlip>()->Flip(pixels, 4), 0);
}

}  // namespace
}  // namespace components
