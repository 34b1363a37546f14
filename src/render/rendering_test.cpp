/*
 * Draws small generated images into the cells of a matrix and checks the pixels, view settings and
 * texts that result. Most images are black with one white pixel off the centre, so that its place
 * in the picture tells how the image was zoomed, panned, turned and mirrored. Places are compared
 * as centres of gravity, which work at any zoom. The tests share only the helpers and a fixture
 * that writes the files; each makes its own rendering environment.
 */
#include "tests/rendering.h"

#include <gmock/gmock.h>

#include <set>

#include "tests/image_files.h"

namespace NUV_image {
namespace {

using namespace NUV_dicom::tags;
using namespace view_change;
using platform::Color;
using platform::Point;
using platform::Size;
using Kind = OperationKind;

constexpr NUV_dicom::TanTag kWindowWidth = 0x0028'1051, kWindowExplanation = 0x0028'1055;
constexpr Color kRed = 0x0000FF;
constexpr Color kGreen = 0x00FF00;
// The sides differ and the mark's centre lies 7 columns left of and 7.5 rows above the middle, so
// a wrong turn or flip moves it.
constexpr Size kImage{37, 30};
constexpr Point kMark{11, 7};

class Render : public testing::Test {
 protected:
  // Black images with one white pixel. A name in brackets is that of a file that doesn't exist.
  ndl::ImageSetFiles Files(std::vector<std::string> names, const Attributes& more = {}) {
    // The pixel values form one DICOM string, in which a backslash separates them.
    std::string values;
    for (int i = 0; i < kImage.Area(); ++i)
      values += i == kMark.y * kImage.width + kMark.x ? "1000\\" : "0\\";
    for (std::string& name : names) {
      // A name in brackets is passed on as it is, with nothing written, so that opening it fails.
      if (name[0] != '(')
        name = WriteDicomFile(folder_, name, GreyImage(kImage.width, kImage.height, values) + more);
    }
    return {names, std::vector<std::int32_t>(names.size())};
  }

  // As a member of the fixture it outlives whatever a test body builds on its files.
  ScratchFolder folder_;
};

// The centre of gravity of what `weight` finds in the picture.
TgbRealValuePoint CentreOf(platform::Bitmap picture, int (*weight)(Color)) {
  double sum = 0, sum_x = 0, sum_y = 0;
  for (int y = 0; y < picture.size().height; ++y) {
    for (int x = 0; x < picture.size().width; ++x) {
      const int here = weight(picture.canvas().At({x, y}));
      // Weighs pixels at their centres, so that the result can be compared with positions in
      // continuous coordinates.
      sum += here, sum_x += here * (x + 0.5), sum_y += here * (y + 0.5);
    }
  }
  // When nothing was found this is 0 / 0. The NaN fails both comparisons of IsNear, so a mark that
  // is missing can't pass.
  return {sum_x / sum, sum_y / sum};
}

// Reads the lowest byte, which is red. That is enough for a grey picture, where the three are
// equal.
int Brightness(Color color) { return color & 0xFF; }
// The colour is a template argument because CentreOf takes a plain function pointer, which can't
// carry a captured value.
template <Color kColor>
int Is(Color color) {
  return color == kColor;
}
// Finds the opening of a shutter that paints everything else green.
int IsNotGreen(Color color) { return color != kGreen; }

MATCHER_P2(IsNear, want, tolerance, "") {
  *result_listener << "at " << arg.x << ", " << arg.y << " in place of " << want.x << ", " << want.y;
  return std::abs(arg.x - want.x) <= tolerance && std::abs(arg.y - want.y) <= tolerance;
}

// Takes the white pixel's place as drawn, checks it against a calculation, and then uses it as the
// reference for the overlay, the annotation and the shutter. Each of these marks the same image
// pixel in its own coordinate convention.
TEST_F(Render, APixelItsOverlayItsAnnotationAndItsShutterLandTogether) {
  ndl::iDICOM_OVERLAY overlay;
  const std::uint8_t one_bit[] = {1, 0};
  // The origin is the row and then the column, counted from 1, so the mark at (11, 7) is row 8,
  // column 12.
  ASSERT_TRUE(overlay.SetFromBits({'G', kMark.y + 1, kMark.x + 1}, one_bit, {1, 1}));
  ndl::iGRAPHIC_ANNOTATION annotation;
  const ndl::GRAPHIC_POINT_DATA middle[] = {{kMark.x + 0.5, kMark.y + 0.5}};
  annotation.GetGraphicObjects().Append(
      {ndl::AnnotationUnits::kPixel, ndl::GraphicType::kPoint, false, middle});
  // Both corners name the same pixel, which leaves an opening of exactly that pixel.
  const ndl::i2D_POINT<int> corners[] = {{kMark.x + 1, kMark.y + 1}, {kMark.x + 1, kMark.y + 1}};
  ndl::iSHUTTER shutter(ndl::ShutterShape::kRectangular, {.color = {0, 255, 0}}, corners);

  Rendering rendering(Files({"a"}), {121, 90});
  rendering.matrix.SetDisplayScale(0.5);
  rendering.module().SetOverlayColor(kRed);
  rendering.module().SetGraphicAnnotationColor(kGreen);
  auto& objects = rendering.stack.GetImage(0).ActiveRecord().Objects;
  objects.Overlay.Insert(overlay, ndl::kAtEnd);
  objects.GraphicAnnotation.Insert(annotation, ndl::kAtEnd);
  const platform::FontHandle font = platform::CreateFont({});

  const struct {
    double zoom, aspect;
    bool layers_follow_image;
  } views[] = {{4.2, 1, true}, {7.4, 0.8, true}, {7.4, 1.5, false}};
  const Point axes[] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};  // where the image's x points, turn by turn
  for (const auto& v : views) {
    for (int variant = 0; variant < 16; ++variant) {
      // The two low bits are the quarter turns and the next two the flips: variant 13 is one turn,
      // mirrored and flipped.
      const int turns = variant % 4;
      const bool mirrored = variant & 4, flipped = variant & 8;
      SCOPED_TRACE(testing::Message() << v.aspect << ": " << 90 * turns << ' ' << mirrored << ' ' << flipped);
      rendering.module().SetLayersFollowImage(v.layers_follow_image);
      ViewSettings& view = rendering.image().view();
      // The pan goes back to zero because Pan adds to what the view already has.
      view.zoom = v.zoom, view.aspect = v.aspect, view.pan = {};
      view.orientation = {90.0 * turns, mirrored, flipped};
      // The shutter of the round before would cover the picture in green, and the new one would be
      // added to it.
      objects.Shutter.Clear();
      ASSERT_TRUE(rendering.Draw(Pan{{14, -10}}));

      // The display scale of 0.5 halves zoom and pan alike. In the first view dx is -7 * 4.2 / 2 =
      // -14.7 and dy is -7.5 * 4.2 / 2 = -15.75, so without a turn the mark is expected at (52.3,
      // 24.25).
      const double dx = (kMark.x + 0.5 - kImage.width / 2.0) * v.zoom / v.aspect / 2;
      const double dy = (kMark.y + 0.5 - kImage.height / 2.0) * v.zoom / 2;
      const Point along = axes[turns], down = axes[(turns + 1) % 4];
      const TgbRealValuePoint mark = CentreOf(rendering.Picture(), Brightness);
      // The signs apply to the offset after the turn, so mirroring works along the axes of the
      // screen and not those of the image.
      EXPECT_THAT(mark, IsNear(TgbRealValuePoint{60 + 7 + (mirrored ? -1 : 1) * (dx * along.x + dy * down.x),
                                                 45 - 5 + (flipped ? -1 : 1) * (dx * along.y + dy * down.y)},
                               0.8));
      ASSERT_TRUE(rendering.Run<Kind::kOverlay>());
      EXPECT_THAT(CentreOf(rendering.Picture(), Is<kRed>), IsNear(mark, 0.52));
      ASSERT_TRUE(rendering.Run<Kind::kAnnotation>({{}, font}));
      EXPECT_THAT(CentreOf(rendering.Picture(), Is<kGreen>), IsNear(mark, 0.52));
      // An empty item mask takes the green annotation away again, as IsNotGreen would otherwise
      // miss the pixels under it.
      ASSERT_TRUE(rendering.Run<Kind::kAnnotation>({{0}, font}));
      objects.Shutter.Insert(shutter, ndl::kAtEnd);
      ASSERT_TRUE(rendering.Run<Kind::kShutter>());
      EXPECT_THAT(CentreOf(rendering.Picture(), IsNotGreen), IsNear(mark, 0.52));
    }
  }
  platform::DeleteFont(font);
}

TEST_F(Render, NeverMakesMoreThanTheCellCanShow) {
  constexpr double kInfinity = std::numeric_limits<double>::infinity();
  Rendering rendering(Files({"a"}), {101, 80});
  // `want` is the size of the picture that is kept, not of the zoomed image, which at a zoom of
  // 1e6 would be 37 million columns wide. Without a size the drawing has to fail, as it does for
  // numbers that aren't finite and for an aspect of zero.
  const struct {
    const char* name;
    ViewSettings view;
    std::optional<Size> want;
  } cases[] = {
      {"huge, turned and flipped", {.zoom = 1e6, .orientation = {90, true, true}}, Size{101, 80}},
      {"beyond any number", {.zoom = 1e300, .pan = {1e300, -1e300}}, Size{101, 80}},
      {"panned out of sight", {.zoom = 10, .pan = {5000, 0}}, Size{1, 80}},
      {"zoomed to nothing", {.zoom = 0}, Size{16, 13}},
      {"another angle", {.orientation = {45}}, kImage},
      {"endless zoom", {.zoom = kInfinity}, std::nullopt},
      {"no aspect", {.aspect = 0}, std::nullopt},
      {"no window", {.window = {kInfinity - kInfinity, 0}}, std::nullopt},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    rendering.image().view() = c.view;
    const bool drawn = rendering.Draw();
    auto& pictures = rendering.matrix.GetCell(0).Layers().GetLayer(kImageLayer).PixelBuffers();
    EXPECT_EQ(drawn ? std::optional(pictures.GetEntity(0)->GetSize()) : std::nullopt, c.want);
  }
}

TEST_F(Render, StoresTheWindowThatItDrewWith) {
  Rendering rendering(Files({"a"}, {{kBitsStored, "12"}, {kHighBit, "11"}}), {20, 20});
  const ViewSettings& view = rendering.image().view();
  ASSERT_TRUE(rendering.Draw());
  // The window found automatically spans the values in the image, 0 to 1000.
  EXPECT_EQ(view.window, (GreyWindow{1000, 500}));
  EXPECT_TRUE(view.auto_window);
  // The width of 1.5 is stored as 2, and the centre of 5000 is kept although 12 bits end at 4095.
  ASSERT_TRUE(rendering.Draw(Window{{1.5, 5000}}));
  EXPECT_EQ(view.window, (GreyWindow{2, 5000}));
  EXPECT_FALSE(view.auto_window);
  EXPECT_TRUE(view.fits_cell);
  ASSERT_TRUE(rendering.Draw(Window{{9000, 100.5}}));
  // Both bounds belong to the window: 4600 + 4399 + 1 = 9000 values.
  EXPECT_EQ(rendering.module().GetDefaultWindowLow(), -4399);
  EXPECT_EQ(rendering.module().GetDefaultWindowHigh(), 4600);
  // Unlike a change of window, a zoom ends the fitting to the cell.
  ASSERT_TRUE(rendering.Draw(Zoom{2}));
  EXPECT_FALSE(view.fits_cell);
}

TEST_F(Render, AFrameThatCantBeHadIsARedCrossAmongGoodOnes) {
  Rendering rendering(Files({"a", "b", "(missing)"}), {40, 40}, {3, 1});
  ASSERT_TRUE(rendering.pool.PostRequest(TgbImageOperationContext<Kind::kDraw>({Inversion{true}}), false));
  // One image that fails makes the whole batch report failure, though the others are drawn.
  EXPECT_FALSE(rendering.pool.Wait());
  // The change reaches the view even when the frame can't be had.
  EXPECT_TRUE(rendering.images.GetInstance(2).view().inverted);
  platform::Bitmap picture = rendering.Picture();
  // The cells are 40 pixels wide and side by side, so x = 60 is the middle of the second and x =
  // 100 that of the third. Inverted, the black image is white.
  EXPECT_EQ(picture.canvas().At({60, 20}), platform::kWhite);
  EXPECT_EQ(picture.canvas().At({100, 20}), kRed);
  // Above the middle, between the arms of the cross.
  EXPECT_EQ(picture.canvas().At({100, 5}), platform::kBlack);
}

TEST_F(Render, AnOverlayNeedsThePictureOfThePresentView) {
  ndl::iDICOM_OVERLAY overlay;
  const std::uint8_t one_bit[] = {1, 0};
  ASSERT_TRUE(overlay.SetFromBits({'R', 1, 1}, one_bit, {1, 1}));
  Rendering rendering(Files({"a"}), {100, 100});
  // Succeeds without any picture, since there is nothing to paint yet.
  EXPECT_TRUE(rendering.Run<Kind::kOverlay>());
  rendering.stack.GetImage(0).ActiveRecord().Objects.Overlay.Insert(overlay, ndl::kAtEnd);
  EXPECT_FALSE(rendering.Run<Kind::kOverlay>());
  ASSERT_TRUE(rendering.Draw());
  // Changes the view without drawing, so the picture in the cell no longer matches it.
  rendering.image().SetZoom(2);
  EXPECT_FALSE(rendering.Run<Kind::kOverlay>());
}

TEST_F(Render, CornerTextsFollowTheView) {
  const Attributes window{{kWindowCenter, "1"}, {kWindowWidth, "9"}, {kWindowExplanation, "LUNG"}};
  Rendering rendering(Files({"a"}, window), {400, 400});
  rendering.module().SetDrawOptionA(true);
  rendering.module().SetDrawOptionB(false);
  rendering.matrix.SetDisplayScale(0.5);
  auto& layers = rendering.matrix.GetCell(0).Layers();
  // The set also sorts the texts, which is why the expected lists are in alphabetical order and
  // not in that of the screen.
  const auto texts_after = [&](const ViewChange& change) {
    EXPECT_TRUE(rendering.Draw(change));
    std::set<std::u16string> texts;  // each has a shadow
    for (const auto& note : layers.GetLayer(kInformationLayer).Notes()) texts.emplace(note->GetText());
    return texts;
  };
  using testing::ElementsAre;
  // Width 9 and centre 1 are the file's own window, so its explanation is shown. It goes once the
  // window differs.
  EXPECT_THAT(texts_after(Window{{9, 1}}), ElementsAre(u"Image 1", u"LUNG", u"W 9 C 1", u"Zoom 50%"));
  EXPECT_THAT(texts_after(Window{{789, 456}}), ElementsAre(u"Image 1", u"W 789 C 456", u"Zoom 50%"));
  ndl::TanStackViewPresentationStateSet& states = rendering.stack.GetImage(0);
  states.InsertPresentationState(ndl::kAtEnd).Label = "KEY";
  states.ActiveIndex = 1;
  // The display scale counts in the text: a zoom of 3 reads as 150%.
  EXPECT_THAT(texts_after(Zoom{3}), ElementsAre(u"Image 1", u"KEY", u"W 789 C 456", u"Zoom 150%"));
  // The texts are kept up to date even while their layer is hidden.
  EXPECT_FALSE(layers.GetLayer(kInformationLayer).IsVisible());
}

TEST_F(Render, ThePoolReachesTheVisibleCells) {
  Rendering rendering(Files({"a", "b", "c"}), {20, 20}, {2, 2});
  const auto pan_by_one = [&](bool force) {
    // A request that isn't accepted has no batch to wait for.
    if (rendering.pool.PostRequest(TgbImageOperationContext<Kind::kDraw>({Pan{{1, 0}}}), force)) {
      EXPECT_TRUE(rendering.pool.Wait());
    }
    std::vector<double> pans;
    for (int i = 0; i < 3; ++i) pans.push_back(rendering.images.GetInstance(i).view().pan.x);
    return pans;
  };
  using testing::ElementsAre;
  rendering.images.GetInstance(1).SetKeepsOwnView(true);
  // The image that keeps its own view is passed over unless the request is forced.
  EXPECT_THAT(pan_by_one(false), ElementsAre(1, 0, 1));
  EXPECT_THAT(pan_by_one(true), ElementsAre(2, 1, 2));
  rendering.matrix.SetActiveCellByIndex(1);
  rendering.matrix.SetMaximized(true);
  // Maximized, only the active cell is visible. Its image keeps its own view, so without force no
  // pan changes.
  EXPECT_THAT(pan_by_one(false), ElementsAre(2, 1, 2));
  EXPECT_THAT(pan_by_one(true), ElementsAre(2, 2, 2));

  // A refused batch leaves no report behind that the next one could take for its own.
  ASSERT_TRUE(rendering.pool.Stop());
  EXPECT_FALSE(rendering.pool.PostRedrawAll(false));
  ASSERT_TRUE(rendering.pool.Start(platform::CurrentThreadId()));
  // Had the refused batch left a report behind, the wait could end before the pan was applied.
  EXPECT_THAT(pan_by_one(true), ElementsAre(2, 3, 2));
}

TEST_F(Render, TheWorkerDoesntStartOnPixelsThatTheComponentLacks) {
  const Attributes wide = {{kColumns, "4"}, {kBitsAllocated, "32"}, {kBitsStored, "32"}, {kHighBit, "31"}};
  // The failure has to surface while the environment is being built, before anything is drawn.
  EXPECT_THROW(Rendering(Files({"a"}, wide), {20, 20}), std::runtime_error);
}

}  // namespace
}  // namespace NUV_image
