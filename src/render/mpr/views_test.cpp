// A volume is drawn through the worker, and each cell is held against what lies at that place of the volume.
#include "render/mpr/views.h"

#include <gmock/gmock.h>

#include "include/engine/commands.h"
#include "mpr/navigation/control.h"
#include "platform/text.h"
#include "platform/windows/messages.h"
#include "tests/image_files.h"
#include "tests/pictures.h"
#include "tests/rendering.h"

namespace NUV_image {
namespace {

using namespace mpr_change;
using namespace NUV_dicom::tags;
using enum components::SlabMode;
using platform::Point;
using platform::RealPoint;
using platform::ToReal;
using testing::HasSubstr;
using Vector = std::array<double, 3>;  // mm from the centre of the volume

// Odd counts give each axis a middle voxel, here 20, 15 and 10, which `PlaceOf` puts at 0 mm. With
// the spacing below the volume measures 41 by 46.5 by 42 mm.
constexpr std::array kVoxels{41, 31, 21};
constexpr Vector kSpacing{1, 1.5, 2};
// Grey levels for each mm. A ramp stays one when it is interpolated, so every pixel of a view can be
// foretold.
constexpr Vector kSlopes{3, -1, 2};
// Off the middle on each axis, at 10, -10.5 and 10 mm, so that a mirrored or swapped axis would
// show.
constexpr std::array kBead{30, 8, 15};
constexpr platform::Size kWindow{401, 301};

// The corner voxels lie 20, 22.5 and 20 mm from the centre, which adds up to 60 + 22.5 + 40 =
// 122.5 grey levels. The ramp thus runs from 5.5 to 250.5 and is not clipped at 0 or 255.
double RampAt(const Vector& at) { return 128 + kSlopes[0] * at[0] + kSlopes[1] * at[1] + kSlopes[2] * at[2]; }

// The division is one of integers: voxel 30 of the first axis lies at (30 - 20) * 1 = 10 mm.
Vector PlaceOf(const std::array<int, 3>& voxel) {
  Vector at;
  for (const int axis : {0, 1, 2}) at[axis] = (voxel[axis] - kVoxels[axis] / 2) * kSpacing[axis];
  return at;
}

// A voxel of grey g has the value `black + unit * g`. The defaults give 24 for grey 128, as -1000
// + 8 * 128.
struct Series {
  const char* name = "signed";
  bool head_first = false;
  int bits = 16;
  double unit = 8, black = -1000;  // the values of a grey level, and of grey 0
  bool has_bead = false;
  int broken = -1;  // a slice whose pixels are cut short
};

Attributes SliceOf(const Series& series, int z) {
  // Lets the stored words start at 0 or above when `black` is negative. The value 24 is stored as
  // 1024 with an intercept of -1000.
  const int intercept = std::min(0.0, series.black);
  // A slice has 41 * 31 = 1271 pixels, an odd number. In bytes two share a word, so the word count
  // is rounded up to 636.
  const int count = z == series.broken ? 2 : kVoxels[0] * kVoxels[1], per_word = 16 / series.bits;
  std::vector<int> words((count + per_word - 1) / per_word);
  for (int i = 0; i < count; ++i) {
    const std::array voxel{i % kVoxels[0], i / kVoxels[0], z};
    // Brighter than the ramp gets anywhere. With the default unit the bead has the value -1000 + 8
    // * 400 = 2200, on which the navigation test bases its window.
    const double grey = series.has_bead && voxel == kBead ? 400 : RampAt(PlaceOf(voxel));
    // The shift is (i % per_word) * 8. Of two bytes in a word the earlier pixel takes the low one,
    // and with 16 bits the shift is 0.
    words[i / per_word] |= (std::lround(series.black + series.unit * grey) - intercept) << i % per_word * 8;
  }
  std::string values;
  for (const int word : words) values += std::to_string(word) + '\\';
  // DICOM states the distance between rows first, so the spacing reads y before x. Slice z lies at
  // 100 + 2z mm in the patient, and the first pixel at -5 and 7, to which the navigation test adds
  // its offsets.
  return GreyImage(kVoxels[0], kVoxels[1], values) +
         Attributes{{kSOPClassUID, "1.2.840.10008.5.1.4.1.1.2"},
                    {kBitsAllocated, std::to_string(series.bits)},
                    {kBitsStored, std::to_string(series.bits)},
                    {kHighBit, std::to_string(series.bits - 1)},
                    {kRescaleSlope, "1"},
                    {kRescaleIntercept, std::to_string(intercept)},
                    {kPixelSpacing, "1.5\\1"},
                    {kImageOrientationPatient, "1\\0\\0\\0\\1\\0"},
                    {kImagePositionPatient, "-5\\7\\" + std::to_string(100 + z * kSpacing[2])}};
}

struct Volume {
  explicit Volume(const Series& series = {}) : rendering(Write(series), kWindow) {
    // Maps the value of grey g back to g on the screen, so that a pixel can be compared with
    // `RampAt` directly, whatever the series stores.
    control.view().window = GreyWindow::Between(series.black, series.black + 255 * series.unit);
    control.SetZoom(5);
    control.RefreshViews();
  }

  ndl::ImageSetFiles Write(const Series& series) {
    std::vector<std::string> paths;
    for (int z = 0; z < kVoxels[2]; ++z)
      paths.push_back(WriteDicomFile(folder, std::to_string(z), SliceOf(series, z)));
    // The files arrive in the opposite order, while their positions stay the same. The expected
    // picture does not change, so the order has to come from the positions.
    if (series.head_first) std::ranges::reverse(paths);
    return {paths, std::vector<std::int32_t>(paths.size())};
  }

  template <OperationKind kKind>
  bool Run(const OperationParameters<kKind>& parameters, TgbImageMatrixCell& cell, TgbImageInstance& image) {
    // Waits for the worker, so that the cells can be read as soon as this returns. It is false
    // when the request is not taken, and also when waiting reports a failure.
    return rendering.pool.PostImageRequest(TgbImageOperationContext<kKind>(parameters), cell, image) &&
           rendering.pool.Wait();
  }
  // Each change is a request of its own, finished before the next is posted. The first that fails
  // ends the list, and the changes before it stay in force.
  bool Do(std::initializer_list<MprChange> changes) {
    return std::ranges::all_of(changes, [&](const MprChange& change) {
      return Run<OperationKind::kMPR>({change}, *control.GetCell(0), control);
    });
  }

  TgbImageMatrixCell& Cell(MprView view) const { return *control.GetViewCell(view); }
  TgbImageLayer& Layer(MprView view, int layer = kImageLayer) const {
    return Cell(view).Layers().GetLayer(layer);
  }
  // The window with nothing but that in it.
  static platform::Bitmap Drawn(iDISPLAY_ENTITY& entity) {
    platform::Bitmap picture(kWindow);
    entity.Draw(picture.canvas());
    return picture;
  }

  // Of the volume's centre.
  RealPoint CentreIn(MprView view) const {
    return ToReal(Cell(view).GetRect().centre()) +
           control.view().pan * control.GetBuffer(view).GetDisplayScale();
  }
  // The zoom counts for samples along the horizontal axis of the view, so it is divided by their
  // spacing. At the same zoom and display scale a sagittal view, with 1.5 mm between its columns,
  // has two thirds of the pixels per mm of an axial one.
  double PixelsPerMm(MprView view) const {
    const MprView base = view == kObliqueView ? control.GetObliqueBase() : view;
    return control.GetZoom() * control.GetBuffer(view).GetDisplayScale() /
           kSpacing[kViewAxes[base].horizontal];
  }
  // A step on the screen, as it runs in an orthogonal view.
  static Vector InVolume(MprView view, RealPoint step) {
    // Screen y grows downwards, as the volume's y does in an axial view. In the other two views
    // the vertical axis is z, which grows upwards, hence the sign: one step down in a coronal view
    // is -1 mm in z.
    Vector along{};
    along[kViewAxes[view].horizontal] = step.x;
    along[kViewAxes[view].vertical] = view == kAxialView ? step.y : -step.y;
    return along;
  }
  // The way back from `InVolume`, with the centre and the scale added. The coordinate along the
  // view's normal has no effect, so a place beside the slab is projected onto it.
  RealPoint InWindow(MprView view, const Vector& at) const {
    const auto [horizontal, vertical, normal] = kViewAxes[view];
    return CentreIn(view) +
           RealPoint{at[horizontal], view == kAxialView ? at[vertical] : -at[vertical]} * PixelsPerMm(view);
  }

  // The largest difference from the ramp, in a view whose centre, right and down are these.
  double ErrorOf(MprView view, const Vector& centre, const Vector& right, const Vector& down) const {
    // Only the pixel buffers are drawn, so lines, texts and measurements cannot disturb the
    // comparison.
    platform::Bitmap picture = Drawn(Layer(view).PixelBuffers());
    const platform::Rect& rect = Cell(view).GetRect();
    double error = 0;
    int compared = 0;
    for (int y = rect.top; y < rect.bottom; ++y) {
      for (int x = rect.left; x < rect.right; ++x) {
        // Takes the middle of the pixel and turns its distance from the volume's centre into mm to
        // the right and down.
        const auto [u, v] = (RealPoint{x + 0.5, y + 0.5} - CentreIn(view)) * (1 / PixelsPerMm(view));
        Vector at;
        for (const int axis : {0, 1, 2}) at[axis] = centre[axis] + u * right[axis] + v * down[axis];
        // The volume reaches at least 20.5 mm from its centre on each axis. Staying within 16 mm
        // keeps the edges and the empty surroundings out.
        if (std::ranges::any_of(at, [](double mm) { return std::abs(mm) > 16; })) continue;
        error = std::max(error, std::abs((picture.canvas().At({x, y}) & 0xFF) - RampAt(at)));
        // Fewer than 100 compared pixels count as an error of 255, so a picture that is missing or
        // far out of place cannot pass by having nothing to compare. The allowance below is one
        // pixel along the steepest slope: at 6 pixels per mm it is 3 / 6 = 0.5 grey levels.
        ++compared;
      }
    }
    // A pixel to the side is no error.
    return compared < 100 ? 255 : error - kSlopes[0] / PixelsPerMm(view);
  }
  // For an upright plane at `position` mm along the normal of the view. An oblique view that is
  // not turned has the directions of its base.
  double ErrorOf(MprView view, double position) const {
    const MprView base = view == kObliqueView ? control.GetObliqueBase() : view;
    Vector centre{};
    centre[kViewAxes[base].normal] = position;
    return ErrorOf(view, centre, InVolume(base, {1, 0}), InVolume(base, {0, 1}));
  }

  std::string TextsOf(MprView view, int layer) const {
    std::string texts;
    for (const auto& note : Layer(view, layer).Notes()) texts += platform::Narrow(note->GetText()) + '|';
    return texts;
  }

  // Members are built in the order they are declared. `Write` needs the folder while `rendering`
  // is being built, and the control refers to the images and the matrix of `rendering`, so it must
  // come last and go first.
  ScratchFolder folder;
  Rendering rendering;
  TgbDrawMPRControl control{rendering.images, rendering.matrix, platform::Font(platform::FontDescription())};
};

constexpr double kRounding = 1.5;

TEST(MprViews, ShowTheVolumeUprightAndInProportion) {
  // The last series runs from 5000 + 200 * 5.5 = 6100 to 55100, so its words would change sign in
  // the middle of the ramp if they were read as signed.
  const Series cases[] = {
      {},
      {.name = "head first", .head_first = true},
      {.name = "bytes", .bits = 8, .unit = 1, .black = 0},
      {.name = "words on both sides of 32768", .unit = 200, .black = 5000},
  };
  for (const Series& series : cases) {
    SCOPED_TRACE(series.name);
    Volume volume(series);
    // Nothing has been cut yet.
    ASSERT_TRUE(volume.Do({Zoom{6}}));
    for (const MprView view : kAllViews) EXPECT_LT(volume.ErrorOf(view, 0), kRounding) << +view;

    // So far in that the cells cut the pictures off.
    ASSERT_TRUE(volume.Do({Move{kAxialView, 6}, Move{kCoronalView, -9}, Move{kSagittalView, 4},
                           Pan{{22, -30}}, Zoom{12}, ObliqueBase{kCoronalView}}));
    // The list follows the numbers of the views. The fourth entry repeats -9, since the oblique
    // view is an unturned copy of its coronal base.
    for (const MprView view : kAllViews)
      EXPECT_LT(volume.ErrorOf(view, std::array{6, -9, 4, -9}[view]), kRounding) << +view;
  }
}

TEST(MprViews, ProjectTheirSlabs) {
  Volume volume;
  // Five voxels each.
  ASSERT_TRUE(
      volume.Do({Thickness{kAxialView, 10}, Thickness{kCoronalView, 7.5}, Thickness{kSagittalView, 5}}));
  // On a ramp the mean of a slab equals its middle, while the extremes lie two voxels away in a
  // slab of five. The second number tells how far uphill the value that is shown lies.
  for (const auto& [mode, voxels_uphill] :
       {std::pair{kMiddle, 0}, {kMinimum, -2}, {kMean, 0}, {kMaximum, 2}}) {
    ASSERT_TRUE(volume.Do({SlabMode{mode}}));
    for (const MprView view : kAllViews) {
      const VolumeAxis normal = kViewAxes[view % kObliqueView].normal;
      // Uphill follows the sign of the slope. The coronal maximum is at 2 * -1.5 = -3 mm, as the
      // ramp falls along y. The remainder above gives the oblique view the axes of the axial one,
      // its base at this point.
      const double shown = voxels_uphill * std::copysign(kSpacing[normal], kSlopes[normal]);
      EXPECT_LT(volume.ErrorOf(view, shown), kRounding) << static_cast<int>(mode) << ' ' << +view;
    }
  }
  // The oblique view copies the state of its new base, and its thickness text must come along.
  ASSERT_TRUE(volume.Do({ObliqueBase{kCoronalView}}));
  for (const MprView view : {kCoronalView, kObliqueView})
    EXPECT_THAT(volume.TextsOf(view, kImageLayer), HasSubstr("Thickness:7.50 mm"));
  EXPECT_EQ(volume.TextsOf(kSagittalView, kAnnotationLayer), "A|P|H|F|Sagittal|Sagittal|");
}

TEST(MprViews, KeepTheirSlabsInsideTheVolume) {
  // The sagittal slab lies across x, where the volume runs from -20.5 to 20.5 mm. Around -8 there
  // is room for 2 * (20.5 - 8) = 25 mm, and a slab of 11 mm can go no further than 20.5 - 5.5 =
  // 15. `MoveAll` does leave a slab outside at 99, where its thickness comes down to 1 mm.
  const struct {
    std::vector<MprChange> changes;
    double position, thickness;
  } cases[] = {
      {{Thickness{kSagittalView, 99}}, 0, 41},
      {{Move{kSagittalView, -8}, Thickness{kSagittalView, 99}}, -8, 25},
      {{Thickness{kSagittalView, 11}, Move{kSagittalView, 99}}, 15, 11},
      {{MoveAll{{0, 0, 99}}, Thickness{kSagittalView, 5}}, 99, 1},
  };
  Volume volume;
  volume.control.StoreViewParameters();
  for (const auto& c : cases) {
    volume.control.StoreSecondViewParameters();
    for (const MprChange& change : c.changes) ASSERT_TRUE(volume.Do({change}));
    EXPECT_EQ(volume.control.planes().slabs[kSagittalView].position, c.position);
    EXPECT_EQ(volume.control.GetThickness(kSagittalView), c.thickness);
  }
}

TEST(MprViews, RefuseWhatMakesNoSense) {
  Volume volume;
  // A zoom must be above 0, the oblique view has no slab of its own to move, and the axial view is
  // the base here, so it holds no line that could turn it.
  for (const MprChange& change :
       std::initializer_list<MprChange>{Zoom{0}, Move{kObliqueView, 1}, Turn{kAxialView, 30}}) {
    EXPECT_FALSE(volume.Do({change}));
  }
  // The zoom is still the one from the constructor of `Volume`, so the refused changes left
  // nothing behind.
  EXPECT_EQ(volume.control.GetZoom(), 5);
  EXPECT_FALSE(volume.control.GetObliquePlane());
  // This image is no MPR control, so the cast in `SetUp` fails and nothing is run.
  EXPECT_FALSE(volume.Run<OperationKind::kMPR>({}, volume.Cell(kAxialView), volume.rendering.image()));
}

TEST(MprViews, TheObliqueViewIsThePlaneOfTheTurnedLine) {
  Volume volume;
  ASSERT_TRUE(volume.Do(
      {Move{kAxialView, 4}, Move{kCoronalView, -3}, Move{kSagittalView, 5}, Pan{{20, 12}}, Zoom{8}}));
  // Takes each base with each of the other two views. The expected plane is worked out from the
  // ends of the line on the screen, so line and plane are held against each other and not against
  // the angle.
  for (const MprView base : kOrthogonalViews) {
    for (const MprView view : kOrthogonalViews) {
      if (view == base) continue;
      SCOPED_TRACE(testing::Message() << "base " << +base << ", line in " << +view);
      ASSERT_TRUE(volume.Do({ObliqueBase{base}, Turn{view, 35}}));
      const TgbLineControl& line = volume.control.GetLine(view);
      const RealPoint run = ToReal(line.GetEndB()) - ToReal(line.GetEndA());
      const Vector along = Volume::InVolume(view, run * (1 / run.Length()));
      Vector centre{};
      // The turned plane still goes through the slab position of its base. Along the other two
      // axes the centre of the picture stays that of the volume.
      centre[kViewAxes[base].normal] = volume.control.planes().slabs[base].position;
      EXPECT_LT((ToReal(line.GetCenter()) - volume.InWindow(view, centre)).Length(), 2);

      // A turn in a view goes about that view's normal, so the axis of the base that equals this
      // normal stays. With an axial base, a line in the coronal view turns the rows, and one in
      // the sagittal view turns the columns.
      const bool rows_turn = kViewAxes[base].horizontal != kViewAxes[view].normal;
      EXPECT_LT(volume.ErrorOf(kObliqueView, centre, rows_turn ? along : Volume::InVolume(base, {1, 0}),
                               rows_turn ? Volume::InVolume(base, {0, 1}) : along),
                kRounding);
    }
  }
  // The same base stays turned, also when its lines have gone.
  ASSERT_TRUE(volume.Do({Zoom{7}, ObliqueBase{kSagittalView}}));
  EXPECT_TRUE(volume.control.GetObliquePlane());
  // Going to another base and back drops the turn. What shows is the upright sagittal plane at 5
  // mm again.
  ASSERT_TRUE(volume.Do({ObliqueBase{kAxialView}, ObliqueBase{kSagittalView}}));
  EXPECT_LT(volume.ErrorOf(kObliqueView, 5), kRounding);
}

TEST(MprViews, LinesAndTargetsMarkWhereTheSlabsLie) {
  Volume volume;
  TgbDrawMPRControl& control = volume.control;
  const auto red_in = [&](MprView view) {
    return pictures::BoundsOf(Volume::Drawn(volume.Layer(view).Shapes()).canvas(), platform::kRed);
  };
  // The axial slab is moved and thickened last, so its edges are what the other two views mark.
  // They lie 6 mm to each side of 8, at 14 and 2 mm.
  ASSERT_TRUE(volume.Do({Pan{{-14, 10}}, Move{kCoronalView, 6}, Move{kSagittalView, -7}, Move{kAxialView, 8},
                         Thickness{kAxialView, 12}}));
  EXPECT_TRUE(red_in(kAxialView).IsEmpty());
  for (const MprView view : {kCoronalView, kSagittalView}) {
    EXPECT_NEAR(red_in(view).top, volume.InWindow(view, {0, 0, 14}).y, 1);
    // The bottom of the bounds is one past the last red row, hence the 1 taken off.
    EXPECT_NEAR(red_in(view).bottom - 1, volume.InWindow(view, {0, 0, 2}).y, 1.5);
    EXPECT_TRUE(control.GetLine(view).HitTest(volume.InWindow(view, {9, 9, 8}).Rounded()));
  }

  // The navigation message is posted to this thread, so that the test can take it from its own
  // queue below.
  control.SetNotifyThreadId(platform::CurrentThreadId());
  control.SetBusy(true);
  ASSERT_TRUE(volume.Do({RefreshWithTargets{}}));
  for (const MprView view : kOrthogonalViews) {
    // Each target marks the point where the three planes meet: x from the sagittal, y from the
    // coronal and z from the axial slab.
    EXPECT_LT((ToReal(red_in(view).centre()) - volume.InWindow(view, {-7, 6, 8})).Length(), 1.5) << +view;
  }
  // Moving a slab also ends the busy state, so the zoom further down leaves neither targets nor
  // lines.
  ASSERT_TRUE(volume.Do({Move{kAxialView, 0}}));
  EXPECT_TRUE(platform::TakeMessage(Command::kNavigationTarget));
  ASSERT_TRUE(volume.Do({Zoom{4}}));
  for (const MprView view : kOrthogonalViews) EXPECT_TRUE(volume.Layer(view).Shapes().IsEmpty());
}

TEST(MprViews, ChangePlacesWithTheLargeOne) {
  Volume volume;
  TgbDrawMPRControl& control = volume.control;
  volume.rendering.matrix.SetGap(1);
  control.SetLayout(kSagittalView);
  ASSERT_TRUE(control.Refresh({0, 0, 1000, 600}));
  EXPECT_EQ(volume.Cell(kSagittalView).GetRect(), (platform::Rect{1, 1, 749, 599}));
  EXPECT_EQ(volume.Cell(kCoronalView).GetRect(), (platform::Rect{750, 200, 999, 398}));
  EXPECT_EQ(control.FindViewAt({800, 10}), kAxialView);

  control.Refresh(platform::Rect::At({}, kWindow));
  // The active view moves into the large cell at index 0 when the layout is made anew, and the
  // sagittal view gets index 2 in exchange.
  control.SetActiveCell(control.GetViewCellIndex(kCoronalView));
  ASSERT_TRUE(volume.Do({Relayout{}}));
  EXPECT_EQ(control.GetViewCellIndex(kCoronalView), 0);
  EXPECT_EQ(control.GetViewCellIndex(kSagittalView), 2);

  // The axial view, in its small cell, is the first to touch a side.
  ASSERT_TRUE(volume.Do({Zoom{control.ComputeViewScale()}}));
  // The volume is 31 * 1.5 = 46.5 mm high in the axial view, which at this scale fills the height
  // of its cell but for a few pixels.
  EXPECT_NEAR(46.5 * volume.PixelsPerMm(kAxialView), volume.Cell(kAxialView).GetRect().height(), 4);
  for (const MprView view : kAllViews) EXPECT_LT(volume.ErrorOf(view, 0), kRounding) << +view;
}

TEST(MprViews, SpanAPartnersLengthAndPassOverABrokenImage) {
  Volume volume({.broken = 19});
  ASSERT_TRUE(volume.Do({Refresh{}}));
  // The stack now spans 27 slices, from -2 to 24, of which the volume fills 0 to 20. The planes
  // already cut have the wrong size, so even a zoom has to cut them again.
  volume.control.SetSliceBase(-2);
  volume.control.SetSliceLimit(27);
  ASSERT_TRUE(volume.Do({Zoom{5}}));
  const ReconstructedPlane& plane = volume.control.GetBuffer(kCoronalView).plane();
  std::string from_below;
  // Row 0 is the top of the picture, so reading from the last row starts at slice -2.
  for (int row = plane.size().height - 1; row >= 0; --row) {
    const auto at = [&](int column) { return SampleAt(plane.layout(), plane.bytes(), {column, row}); };
    // Neighbours on the ramp differ, while a row without an image has a single value. Expected are
    // two empty rows, slices 0 to 18, a gap for the broken slice 19, then slice 20 and four more
    // empty rows.
    from_below += at(0) == at(1) ? '.' : '#';
  }
  EXPECT_EQ(from_below, "..###################.#....");
}

TEST(MprViews, StayInThePatientWhenAPartnerMovesTheMiddle) {
  const struct {
    RealPoint shift;
    SliceRange slices;
  } cases[] = {{{}, {-2, 27}}, {{6, -3}, {0, 21}}, {{-4, 1.5}, {-9, 30}}, {{}, {0, 21}}};
  // Both are in mm from the first centre and ordered x, y, z, so `planes` repeats the sagittal,
  // coronal and axial moves made below.
  const Vector planes{5, -3, 4}, voxel{6, 0, 8};
  Volume volume;
  TgbDrawMPRControl& control = volume.control;
  ASSERT_TRUE(volume.Do({Move{kSagittalView, 5}, Move{kCoronalView, -3}, Move{kAxialView, 4}}));
  const Measurement& point = *control.GetBuffer(kCoronalView)
                                  .AddMeasurement(volume.Cell(kCoronalView), MeasurementType::kPixelValue,
                                                  volume.InWindow(kCoronalView, voxel));
  control.SetBusy(true);
  for (const auto& [shift, slices] : cases) {
    SCOPED_TRACE(testing::Message() << shift.x << ' ' << slices.base << ' ' << slices.count);
    control.GetImageStack().imageSet().hybridShift().Set(shift.x, shift.y, /*enabled=*/true);
    control.SetSliceBase(slices.base);
    control.SetSliceLimit(slices.count);
    ASSERT_TRUE(volume.Do({Refresh{}}));
    // How far the patient rises against the middle of the stack. For slices -2 to 24 it is (10.5 +
    // 2 - 13.5) * 2 = -2 mm: the middle went up by one slice, so each voxel now lies 2 mm lower.
    const double rise = (kVoxels[2] / 2.0 - slices.base - slices.count / 2.0) * kSpacing[2];
    const auto in_volume = [&](const Vector& at) {
      return Vector{at[0] + shift.x, at[1] + shift.y, at[2] + rise};
    };
    for (const MprView view : kOrthogonalViews) {
      // The new centre of the volume in the old coordinates, which is the opposite of the way the
      // voxels went. Along its normal each view must still show the plane it had.
      Vector centre{-shift.x, -shift.y, -rise};
      centre[kViewAxes[view].normal] = planes[kViewAxes[view].normal];
      EXPECT_LT(volume.ErrorOf(view, centre, Volume::InVolume(view, {1, 0}), Volume::InVolume(view, {0, 1})),
                kRounding);
      const auto target =
          pictures::BoundsOf(Volume::Drawn(volume.Layer(view).Shapes()).canvas(), platform::kRed);
      EXPECT_LT((ToReal(target.centre()) - volume.InWindow(view, in_volume(planes))).Length(), 1.5);
    }
    EXPECT_LT((point.GetCentre() - volume.InWindow(kCoronalView, in_volume(voxel))).Length(), 2);
    // At x 6, y -3 and z 8 the grey is 128 + 18 + 3 + 16 = 165, and -1000 + 8 * 165 = 320. The
    // point must keep this value through all the shifts.
    EXPECT_EQ(platform::Narrow(point.GetText()), "320");
  }
}

TEST(MprViews, MeasurementsTellMillimetresAndStayOnTheirVoxels) {
  Volume volume;
  TgbDrawMPRControl& control = volume.control;
  ASSERT_TRUE(volume.Do({Refresh{}}));
  for (const MprView view : kOrthogonalViews) {
    SCOPED_TRACE(+view);
    TgbMPRBuffer& buffer = control.GetBuffer(view);
    Measurement& line =
        *buffer.AddMeasurement(volume.Cell(view), MeasurementType::kLength, volume.CentreIn(view));
    // Brings the second end to 9 mm right and 12 mm down of the centre, for a length of 15 mm in
    // each view, whatever the spacing of its rows and columns.
    RealPoint step =
        volume.CentreIn(view) + RealPoint{9, 12} * volume.PixelsPerMm(view) - line.GetPoints()[1];
    line.ResizeAt(line.GetPoints()[1], step);
    EXPECT_NEAR(std::stod(platform::Narrow(line.GetText())), 15, 0.01);
  }

  const Vector voxel{6, 0, 8};
  const Measurement& point = *control.GetBuffer(kCoronalView)
                                  .AddMeasurement(volume.Cell(kCoronalView), MeasurementType::kPixelValue,
                                                  volume.InWindow(kCoronalView, voxel));
  // The coronal plane is still at y 0, so the grey is 128 + 18 + 16 = 162 and the value -1000 + 8
  // * 162 = 296.
  EXPECT_EQ(platform::Narrow(point.GetText()), "296");

  control.SetLayout(kCoronalView);
  // Applied without drawing, so that the measurement has to catch up with the pan, the zoom and
  // the new layout together.
  ASSERT_TRUE(ApplyChange(control, Pan{{30, 8}}));
  ASSERT_TRUE(volume.Do({Zoom{3}, Relayout{}, Move{kCoronalView, 3}}));
  EXPECT_LT((point.GetCentre() - volume.InWindow(kCoronalView, voxel)).Length(), 2);
  // Moving the plane by 3 mm along y lowers the grey by 3, to 159, which gives 272.
  EXPECT_EQ(platform::Narrow(point.GetText()), "272");
  ASSERT_TRUE(volume.Do({Thickness{kCoronalView, 3}}));
  // The slab is now two voxels thick, and the text for a single pixel value is empty.
  EXPECT_EQ(platform::Narrow(point.GetText()), "");
}

TEST(MprViews, MeasurementsOnTheObliqueViewStayAndTellOfItsNewPlane) {
  Volume volume;
  ASSERT_TRUE(volume.Do({Refresh{}, ObliqueBase{kAxialView}}));
  // A point 6 mm below the centre lies at y 6 on the axial base, where the grey is 122 and the
  // value -24.
  const RealPoint at = volume.CentreIn(kObliqueView) + RealPoint{0, 6} * volume.PixelsPerMm(kObliqueView);
  TgbMPRBuffer& buffer = volume.control.GetBuffer(kObliqueView);
  const Measurement& point =
      *buffer.AddMeasurement(volume.Cell(kObliqueView), MeasurementType::kPixelValue, at);
  const auto value = [&] { return platform::Narrow(point.GetText()); };
  EXPECT_EQ(value(), "-24");
  // The move alone redraws only the axial view, so the oblique one needs a refresh of its own. At
  // z 4 the grey rises by 8 to 130, which gives 40.
  ASSERT_TRUE(volume.Do({Move{kAxialView, 4}, RefreshOblique{}}));
  EXPECT_EQ(value(), "40");
  // Half a turn in the sagittal view brings y -6 under the point. The grey is 128 + 6 + 8 = 142
  // and the value 136.
  ASSERT_TRUE(volume.Do({Turn{kSagittalView, 180}}));
  EXPECT_EQ(value(), "136");

  Measurement& line = *buffer.AddMeasurement(volume.Cell(kObliqueView), MeasurementType::kLength, at);
  RealPoint step = at + RealPoint{3, 4} * volume.PixelsPerMm(kObliqueView) - line.GetPoints()[1];
  line.ResizeAt(line.GetPoints()[1], step);
  const RealPoint end = line.GetPoints()[1];
  for (const MprView base : kOrthogonalViews) {
    for (const MprView view : kOrthogonalViews) {
      if (view == base) continue;
      SCOPED_TRACE(testing::Message() << +base << " turned in " << +view);
      ASSERT_TRUE(volume.Do({ObliqueBase{base}, Turn{view, 1}}));
      EXPECT_LT((line.GetPoints()[1] - end).Length(), 1);
      // The line keeps its place on the screen, while the scale follows the base. Columns of a
      // sagittal base are 1.5 mm apart instead of 1, so the same pixels measure 5 * 1.5 = 7.5 mm.
      EXPECT_EQ(platform::Narrow(line.GetText()), base == kSagittalView ? "7.50 mm" : "5.00 mm");
    }
  }
}

// Of equally bright pixels the first one wins, going row by row from the top left corner. The
// pixels are compared as whole colour values, which for greys sorts them by brightness.
Point BrightestOf(const platform::Canvas& canvas) {
  Point brightest;
  for (int y = 0; y < canvas.size().height; ++y) {
    for (int x = 0; x < canvas.size().width; ++x) {
      if (canvas.At({x, y}) > canvas.At(brightest)) brightest = {x, y};
    }
  }
  return brightest;
}

TEST(MprNavigation, APickFindsTheBrightestVoxelFromEverySide) {
  Volume volume({.head_first = true, .has_bead = true});
  TgbMPRNavigationControl control(volume.rendering.images, {}, platform::CurrentThreadId());
  control.SetCellRect(kWindow);
  // The bead, at 2200, gets the top of the window, while the ramp ends at 1004 and stays below
  // half the brightness.
  control.view().window = GreyWindow::Between(0, 2200);
  const auto run = [&](auto step) {
    return volume.Run<OperationKind::kMPRNavigation>({step}, *control.GetCell(), control);
  };
  ASSERT_TRUE(control.EnsureObliqueBuffers());
  // The buffers exist now but hold no projection, so there is nothing to draw.
  EXPECT_FALSE(run(navigation_step::Redraw{}));

  const StackVolume stack(control);
  TgbComObliqueOperationsClient client;
  ASSERT_TRUE(client.Create());
  components::IObliqueOperations& oblique = *client.GetOperationsInterface();
  // Angles go to the nearest of twelve positions, 30 degrees apart. 350 wraps round to 0, 105 is
  // exactly half way and goes down to 3, 106 goes up to 4, and -30 is the same as 330, position
  // 11.
  for (const auto& [degrees, index] : {std::pair{350, 0}, {105, 3}, {106, 4}, {-30, 11}}) {
    SCOPED_TRACE(degrees);
    control.SelectObliqueByAngle(degrees);
    ASSERT_EQ(control.GetImageIndex(), index);
    // The test computes the projection itself, with the angle of the chosen position and not the
    // one asked for, just as the picture is later searched.
    TgbObliqueBuffer& projection = *control.GetObliques().At(index);
    projection.angle = index * control.GetAngleStep();
    ASSERT_TRUE(oblique.SetVolume(stack.description()) &&
                oblique.SetPlane(control.GetProjection(projection.angle)));
    oblique.ComputePass(projection.plane.Resize({oblique.GetWidth(), oblique.GetHeight()}, true), 0);

    ASSERT_TRUE(run(navigation_step::Redraw{}));
    const Point bead = BrightestOf(Volume::Drawn(control.GetMatrix()).canvas());
    // Slice 15 lies above the middle slice 10, so the bead must be in the upper half although the
    // files came head first.
    EXPECT_LT(bead.y, kWindow.height / 2);
    EXPECT_FALSE(run(navigation_step::Pick{{bead.x, 1}}));
    ASSERT_TRUE(run(navigation_step::Pick{bead}) && control.SendTriangulationPoint());
    // The point arrives in patient coordinates. The bead is at x 25 and y 19, and along z anywhere
    // between 130 and 132 mm is accepted, the 2 mm that belong to its slice.
    const auto [x, y, z] =
        platform::TakeMessage(Command::kTriangulationPoint)->ObjectAs<TriangulationMessage>()->point;
    EXPECT_EQ(x, -5 + kBead[0] * kSpacing[0]);
    EXPECT_EQ(y, 7 + kBead[1] * kSpacing[1]);
    EXPECT_NEAR(z, 100 + (kBead[2] + 0.5) * kSpacing[2], kSpacing[2] / 2);
  }
}

}  // namespace
}  // namespace NUV_image
