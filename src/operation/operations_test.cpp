// The operations that no command leads to, or whose effect a host can't see by itself.
#include <gtest/gtest.h>

#include "mpr/views/control.h"
#include "operation/cells/labels.h"
#include "operation/coupling/planes.h"
#include "operation/drawing.h"
#include "operation/layout.h"
#include "operation/mpr/navigation.h"
#include "operation/mpr/views.h"
#include "operation/presentation.h"
#include "operation/tools/magnifying.h"
#include "operation/tools/measuring.h"
#include "tests/image_files.h"
#include "tests/pictures.h"
#include "tests/rendering.h"

namespace NUV_image {
namespace {

using namespace NUV_dicom::tags;
using enum EngineMessage;
using NUV_dicom::TanTag;
using platform::Rect;

// Group and element of each tag are written as one number, the group in the upper 16 bits.
constexpr TanTag kWindowWidth = 0x0028'1051;
constexpr TanTag kLeftEdge = 0x0018'1602, kRightEdge = 0x0018'1604, kUpperEdge = 0x0018'1606,
                 kLowerEdge = 0x0018'1608;

// Two cells of 32 x 32, each filled by a white image. The first has a shutter over its left half.
class Operations : public testing::Test {
 protected:
  Operations() {
    rendering_.matrix.SetActiveCell(0, 0);
    EXPECT_TRUE(Run<kFitAll>());
  }

  template <EngineMessage kMessage>
  bool Run(IMAGE_ENGINE_OPERATION<kMessage> operation = {}, SizeMode mode = SizeMode::kFree) {
    return operation.Execute(
        {rendering_.pool, back_buffer_, painted_, told_, cancelled_, window_.handle(), 0, mode});
  }

  // Reads the pixels back from the window, so an expectation covers what was painted there and not
  // what merely waits in the back buffer.
  Rect InWindow(platform::Color color) {
    return pictures::BoundsOf(platform::ReadWindow(window_.handle())->canvas(), color);
  }

  ndl::ImageSetFiles Files() const {
    // Centre 50 and width 100 put the window at about 0 to 100, so the grey 900 lies far above it
    // and comes out white.
    const Attributes white =
        GreyImage(2, 2, "900\\900\\900\\900") + Attributes{{kWindowCenter, "50"}, {kWindowWidth, "100"}};
    // Both vertical edges are 2, which leaves column 2 alone visible. Fitted, each column is 16
    // pixels wide, so the first 16 of the cell are dark.
    const Attributes shutter{{kShutterShape, "RECTANGULAR"},
                             {kLeftEdge, "2"},
                             {kRightEdge, "2"},
                             {kUpperEdge, "1"},
                             {kLowerEdge, "2"}};
    return {{WriteDicomFile(folder_, "a", white + shutter), WriteDicomFile(folder_, "b", white)}, {0, 0}};
  }

  // Must stay declared before `rendering_`: members are initialised in the order of their
  // declaration, and `Files()` writes into this folder while `rendering_` is being set up.
  const ScratchFolder folder_;
  Rendering rendering_{Files(), {32, 32}, {2, 1}};
  platform::Window window_{platform::OffScreen{{64, 32}}, {}};
  platform::Bitmap back_buffer_;
  bool painted_ = false;
  ToldNotices told_;
  std::atomic<bool> cancelled_ = false;
};

// What is white after fitting: the first cell from 16 to 32, beside its shutter, and the second
// from 32 to 64.
constexpr Rect kFitted{16, 0, 64, 32};

TEST_F(Operations, ACurveIsDrawnOverTheCells) {
  const double scale = 1;
  TgbDrawCurveControl control(&scale);
  control.SetRect({0, 0, 64, 32});
  control.EnsureLayer(kImageLayer).Shapes().AddShape({platform::kRed}, figure::Line{{20, 5}, {50, 5}});
  EXPECT_FALSE(Run<kCurve>());
  EXPECT_TRUE(Run<kCurve>({&control, {}}));
  EXPECT_EQ(InWindow(platform::kRed), (Rect{20, 5, 50, 6}));
  EXPECT_EQ(InWindow(platform::kWhite), kFitted);
}

TEST_F(Operations, ShuttersComeBackWithoutANewPicture) {
  // With the shutter gone from the layer, a repaint shows the first cell white from 0 on.
  // `kShutter` then has to bring the edge back to 16.
  rendering_.matrix.GetCell(0).EnsureLayer(kImageLayer).Shutters().Clear();
  EXPECT_TRUE(Run<kRepaint>());
  EXPECT_EQ(InWindow(platform::kWhite), (Rect{0, 0, 64, 32}));
  EXPECT_TRUE(Run<kShutter>());
  EXPECT_EQ(InWindow(platform::kWhite), kFitted);
}

TEST_F(Operations, OnlyTheFittingModeTakesThePanBackAndFitsNewCells) {
  // At zoom 8 a picture is 16 pixels wide and high, in its cell from 8 to 24. The pan moves it to
  // 10 to 26 across and 11 to 27 down. The first shows its right half from 18, the second ends at
  // 32 + 26 = 58.
  ASSERT_TRUE(rendering_.Draw(view_change::Zoom{8}) && rendering_.Draw(view_change::Pan{{2, 3}}));
  EXPECT_TRUE(Run<kSetSizeMode>({}, SizeMode::kTrueSize));
  EXPECT_EQ(InWindow(platform::kWhite), (Rect{18, 11, 58, 27}));
  // The pan is gone but the zoom of 8 remains: the first picture has its middle at 16, the second
  // ends at 32 + 24 = 56.
  EXPECT_TRUE(Run<kSetSizeMode>({}, SizeMode::kFit));
  EXPECT_EQ(InWindow(platform::kWhite), (Rect{16, 8, 56, 24}));
  // The rectangle is the one that the matrix has already, yet the resize fits the pictures anew,
  // from 16 pixels back to 32.
  EXPECT_TRUE(Run<kResize>({rendering_.matrix.GetRect()}));
  EXPECT_EQ(InWindow(platform::kWhite), kFitted);
}

TEST_F(Operations, LeavingTheSingleCellBringsTheGridBackAndNeverEnlarges) {
  // The point lies in the second cell. Enlarged to 64 x 32, it shows its square picture 32 pixels
  // wide in the middle, 16 to 48, and without a shutter.
  ASSERT_TRUE(Run<kToggleSingleCell>({{40, 5}}));
  EXPECT_EQ(InWindow(platform::kWhite), (Rect{16, 0, 48, 32}));
  // The second turn finds no enlarged cell, where a toggle would enlarge one. The operation must
  // succeed and leave the grid alone.
  for (int time = 0; time < 2; ++time) {
    EXPECT_TRUE(Run<kLeaveSingleCell>());
    EXPECT_EQ(InWindow(platform::kWhite), kFitted);
  }
}

TEST_F(Operations, ACaptionHasTheNumberTheWarningsAndTheMarksOfItsImage) {
  const TgbImageEngineCellSpecialSymbols captions(platform::Font(platform::FontDescription{}));
  TgbImageMatrixCell& cell = rendering_.matrix.GetCell(1);
  TgbImageInstance& image = rendering_.images.GetInstance(1);
  const auto caption = [&] {
    captions.DrawImageNumber({cell, image});
    std::u16string texts;
    for (const auto& note : cell.EnsureLayer(kImageLayer).Notes()) texts += note->GetText();
    return texts;
  };
  EXPECT_EQ(caption(), u"2\\2");
  rendering_.module().SetSharpening(1);
  EXPECT_EQ(caption(), u"2\\2 Sharpening ");
  image.SetKeepsOwnView(true);
  EXPECT_EQ(caption(), u"2\\2 Sharpening Ï");
  image.SetMarked(true);
  EXPECT_EQ(caption(), u"2\\2 Sharpening ÏÑ");
  cell.SetRect({0, 0, 16, 32});
  EXPECT_EQ(caption(), u"2 Sharpening ÏÑ");
}

TEST_F(Operations, ADrawIsLeftToANewerOneButNotAcrossWhatTakesThePicture) {
  // Inverting turns the white pictures black. White that is left after an inverted draw therefore
  // means that the draw gave way to a newer one.
  const auto is_white_after = [&](bool inverted) {
    Run<kDraw>({view_change::Inversion{inverted}});
    return !InWindow(platform::kWhite).IsEmpty();
  };
  const auto post = [](EngineMessage message) {
    platform::PostToThread(platform::CurrentThreadId(), message);
  };
  for (const EngineMessage taker : {kToggleOwnView, kExportView, kPrintMatrix}) {
    ASSERT_TRUE(is_white_after(false));
    post(kDraw);
    EXPECT_TRUE(is_white_after(true));
    platform::TakeMessage(kDraw);
    // The order matters: the taker stands before the newer draw and needs the picture as it is by
    // then, so this draw may not be skipped.
    post(taker);
    post(kDraw);
    EXPECT_FALSE(is_white_after(true));
    platform::TakeMessage(kDraw);
    platform::TakeMessage(taker);
  }
}

TEST_F(Operations, TheHostHearsThatAllIsDone) {
  EXPECT_TRUE(Run<kNotifyDone>());
  const auto notice = platform::TakeMessage(Notice::kDone);
  EXPECT_TRUE(notice && notice->window == window_.handle());
}

TEST_F(Operations, MprViewsTakeTheirMeasurementsOutOfTheCellsAndKeepThem) {
  TgbDrawMPRControl views(rendering_.images, rendering_.matrix, {});
  TgbMPRBuffer& view = views.GetBuffer(kCoronalView);
  TgbImageMatrixCell& cell = *views.GetViewCell(kCoronalView);
  view.FollowPicture(cell, *rendering_.image().picture_map(), {});
  ASSERT_TRUE(view.AddMeasurement(cell, MeasurementType::kRectangle, {48, 16}));
  ASSERT_FALSE(cell.EnsureLayer(kMeasurementLayer).IsEmpty());
  EXPECT_TRUE(Run<kDetachMprMeasurements>({views}));
  EXPECT_TRUE(cell.EnsureLayer(kMeasurementLayer).IsEmpty());
  EXPECT_EQ(view.GetMeasurementObjects().Count(), 1);
}

TEST_F(Operations, TheLensReturnsToItsUsualZoomAndToThePicturesWindow) {
  TgbImageMagnifier lens;
  using namespace lens_change;
  // The order carries the test: the usual zoom is set to 3, then a zoom of 8 and an own window
  // replace what the lens had, and the reset has to undo both.
  for (const LensChange& change : {LensChange(Place{{48, 16}}), LensChange(UsualZoom{3}), LensChange(Zoom{8}),
                                   LensChange(Window{}), LensChange(Reset{})})
    Run<kMagnifier>({lens, change});
  EXPECT_TRUE(lens.settings.zoom == 3 && lens.settings.follows_image);
}

TEST_F(Operations, AVolumeStoresItsOptionAndANavigationViewItsZoom) {
  ndl::ImageSetFiles files;
  for (const std::string z : {"0", "2", "4", "6"}) {
    const Attributes place{{kPixelSpacing, "2\\2"},
                           {kImageOrientationPatient, "1\\0\\0\\0\\1\\0"},
                           {kImagePositionPatient, "0\\0\\" + z}};
    files.fileNames.push_back(WriteDicomFile(folder_, "slice" + z, GreyImage(2, 2, "9\\8\\7\\6") + place));
    files.frameNumbers.push_back(0);
  }
  Rendering volume(files, {16, 16}, {2, 2});
  // `Run` would use the pool of `rendering_`, so this setting is built by hand around the
  // volume's.
  const OperationSetting setting{volume.pool, back_buffer_, painted_, told_, cancelled_, window_.handle()};
  TgbDrawMPRControl views(volume.images, volume.matrix, {});
  MprSight sight;
  for (const MprStep& step : {MprStep(mpr_step::Prepare{}), MprStep(MprChange(mpr_change::Option{3})),
                              MprStep(MprChange(mpr_change::Turns{}))})
    EXPECT_TRUE((IMAGE_ENGINE_OPERATION<kMprView>{views, sight, step}.Execute(setting)));
  EXPECT_EQ(views.GetMPROption66(), 3);

  TgbMPRNavigationControl navigation(volume.images, {32, 32}, 0);
  EXPECT_TRUE(IMAGE_ENGINE_OPERATION<kMprSequence>{navigation}.Execute(setting));
  for (const NavigationStep& step :
       {NavigationStep(navigation_step::Angle{0}), NavigationStep(navigation_step::Zoom{3})})
    IMAGE_ENGINE_OPERATION<kMprNavigation>{navigation, step}.Execute(setting);
  EXPECT_EQ(navigation.view().zoom, 3);
}

TEST_F(Operations, ALinkedSetReplacesThatOfTheModule) {
  IMAGE_PLANE_DATA run{};
  run.depth = 6;
  run.step.z = 2;
  TgbLinkedImageSet own, partners;
  own.SetPlanes(std::array{run, run});
  partners.SetPlanes(std::array{run});
  EXPECT_FALSE(Run<kTakeLinkedSet>({partners}));
  // The module gets the address of `own`, so the exchange is to be seen in `own` itself.
  rendering_.module().SetLinkedImageSet(&own);
  EXPECT_TRUE(Run<kTakeLinkedSet>({partners}));
  // A run 6 deep in steps of 2 has three places, 0 to 2, so 3 is beyond the one run that is left.
  EXPECT_TRUE(own.Locate(2) && !own.Locate(3));
}

}  // namespace
}  // namespace NUV_image
