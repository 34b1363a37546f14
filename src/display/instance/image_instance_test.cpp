/*
 * Checks the module and the stack of instances against small files that the tests write
 * themselves, so that loading, decoding and attaching run for real. Most tests open a set through
 * the fixture, then ask the module for ranges, windows, geometry or palettes, or change a view and
 * let the stack hand it on. Some open several sets in turn on the same objects, which also shows
 * whether something of an earlier set stays behind.
 */
#include <gmock/gmock.h>

#include "display/instance/image_instance_stack.h"
#include "stack/instance_stack.h"
#include "tests/image_files.h"

namespace NUV_image {
namespace {

using namespace NUV_dicom::tags;
using testing::ElementsAre;

constexpr NUV_dicom::TanTag kReferencedSOPClassUID = 0x0008'1150, kReferencedSOPInstanceUID = 0x0008'1155;
constexpr NUV_dicom::TanTag kWindowWidth = 0x0028'1051, kRescaleSlope = 0x0028'1053;
constexpr NUV_dicom::TanTag kWindowExplanation = 0x0028'1055, kContentLabel = 0x0070'0080;
constexpr NUV_dicom::TanTag kCreationDate = 0x0070'0082, kCreationTime = 0x0070'0083;

const Attributes kTwelveBits = {{kBitsStored, "12"}, {kHighBit, "11"}};

Attributes Windows(const std::string& centres, const std::string& widths) {
  return {{kWindowCenter, centres}, {kWindowWidth, widths}};
}

Attributes Rescaled(const std::string& slope, const std::string& intercept) {
  return {{kRescaleSlope, slope}, {kRescaleIntercept, intercept}};
}

Attributes Slice(const std::string& z, const std::string& spacing = "0.5\\0.5") {
  return {{kPixelSpacing, spacing},
          {kImageOrientationPatient, "1\\0\\0\\0\\1\\0"},
          {kImagePositionPatient, "10\\20\\" + z}};
}

class Instances : public testing::Test {
 protected:
  // Images of 2 by 2 pixels from 10 to 40. For nothing there is a file that doesn't exist.
  void Open(const std::vector<std::optional<Attributes>>& images,
            const std::vector<Attributes>& states = {}) {
    ndl::ImageSetFiles files;
    for (const auto& more : images) {
      const std::string name = "image" + std::to_string(files.fileNames.size());
      files.fileNames.push_back(
          more ? WriteDicomFile(folder_, name, GreyImage(2, 2, "10\\20\\30\\40") + *more) : name);
      files.frameNumbers.push_back(0);
    }
    for (const Attributes& state : states)
      files.presentationStateFiles.push_back(WriteDicomFile(folder_, "state", state));
    ASSERT_TRUE(stack_.Load(files)) << stack_.GetLastErrorText();
    // AttachImageSet takes a window of its own only for images already loaded, so without this
    // wait the starting windows would depend on timing.
    stack_.WaitUntilIdle();
    ASSERT_TRUE(images_.AttachImageSet(stack_));
  }
  std::vector<int> Order() {
    std::vector<int> order;
    for (int i = 0; i < images_.GetCount(); ++i) order.push_back(images_.GetInstance(i).GetImageIndex());
    return order;
  }
  ViewSettings& View(int position) { return images_.GetInstance(position).view(); }

  // Destroyed from the bottom up: the instances go before the loader that they borrow, and the
  // loader before the folder of its files.
  ScratchFolder folder_;
  ndl::TanDICOMInstanceStack stack_;
  TgbImageInstanceStack images_;
  TgbImageInstanceModule& module_ = images_.GetModule();
};

// The expected ends are those of the samples. For CT, 0 to 4095 less 1024 gives -1024 to 3071. In
// the last case the highest value is 4095 / 8192, below one half, so the whole picture would round
// to 0; the range stays that of the stored 0 to 4095.
TEST_F(Instances, TheValueRangeFollowsBitsAndRescale) {
  const struct {
    const char* name;
    Attributes image;
    int low, high;
    bool is_signed;
  } cases[] = {
      {"plain", kTwelveBits, 0, 4095, false},
      {"signed", kTwelveBits + Attributes{{kPixelRepresentation, "1"}}, -32768, 32767, true},
      {"CT", kTwelveBits + Rescaled("1", "-1024"), -1024, 3071, true},
      {"beyond a word", Rescaled("2", "5"), 0, 65535, false},
      {"a slope that leaves no range", kTwelveBits + Rescaled("0.0001220703125", "0"), 0, 4095, false},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    Open({c.image});
    EXPECT_EQ(module_.GetMinValue(), c.low);
    EXPECT_EQ(module_.GetMaxValue(), c.high);
    EXPECT_EQ(module_.IsOutputSigned(0), c.is_signed);
  }
}

TEST_F(Instances, AStateWithoutARescaleDoesntKeepTheLastOne) {
  const Attributes reference = {{kReferencedSOPClassUID, "1.2.840.10008.5.1.4.1.1.7"},
                                {kReferencedSOPInstanceUID, "1.2.3"}};
  const Attributes state = {
      {kSOPClassUID, "1.2.840.10008.5.1.4.1.1.11.1"},
      {kSOPInstanceUID, "1.9"},
      {kInstanceNumber, "1"},
      {kContentLabel, "RAW"},
      {kCreationDate, "20240102"},
      {kCreationTime, "030405"},
      {kPresentationLUTShape, "IDENTITY"},
      Sequence(kReferencedSeriesSequence,
               {{{kSeriesInstanceUID, "1.2"}, Sequence(kReferencedImageSequence, {reference})}})};
  // The image has an intercept of -1024, the state has no rescale. Under the state the stored
  // minimum of 10 is expected, and under the default again 10 - 1024 = -1014.
  Open({kTwelveBits + Rescaled("1", "-1024")}, {state});
  EXPECT_EQ(module_.GetPresentationStateLabels(0), "DEFAULT\nRAW\n");

  module_.SelectPresentationState(0, 1);
  EXPECT_EQ(module_.GetPresentationStateIndex(0), 1);
  EXPECT_FALSE(module_.IsOutputSigned(0));
  EXPECT_EQ(module_.GetMinValue(), 0);
  EXPECT_EQ(module_.GetStackMinimum(), 10);
  // Only 0 and 1 exist. Asking for 2 is expected to lead to the default state, not to keep 1.
  module_.SelectPresentationState(0, 2);
  EXPECT_EQ(module_.GetLastSelectedPresentationState(), 0);
  EXPECT_EQ(module_.GetRescaleIntercept(), -1024);
  EXPECT_EQ(module_.GetStackMinimum(), -1014);
}

TEST_F(Instances, GeometryComesFromTheFirstTwoImages) {
  // 0.500003 is expected to be read as 0.5. The first two slices are 5 - 3 = 2 mm apart, so three
  // of them make 6 mm, and the centre lies at 5 - 6 / 2 = 2.
  Open({Slice("5", "0.500003\\0.5"), Slice("3"), Slice("1")});
  EXPECT_EQ(module_.GetRowSpacing(), 0.5);
  EXPECT_EQ(module_.GetDepthMm(), 6);
  EXPECT_EQ(module_.GetCentreX(), 10.5);
  EXPECT_EQ(module_.GetCentreZ(), 2);
  EXPECT_TRUE(module_.IsVolume());

  // Two rows of 0.25 mm make the height of 0.5. The third slice lies 10 mm from the second instead
  // of 2, and the pixels aren't square.
  Open({Slice("5", "0.25\\0.5"), Slice("3"), Slice("-7")});
  EXPECT_EQ(module_.GetHeightMm(), 0.5);
  EXPECT_FALSE(module_.IsVolume());
  Open({Slice("5"), Slice("3") + Attributes{{kImageOrientationPatient, "1\\0\\0\\0\\0\\1"}}});
  EXPECT_FALSE(module_.IsVolume());
  // Zero vectors give the planes no direction in which they could be stacked.
  const Attributes undirected = {{kImageOrientationPatient, "0\\0\\0\\0\\0\\0"}};
  Open({Slice("5") + undirected, Slice("3") + undirected});
  EXPECT_FALSE(module_.IsVolume());
  // A single slice has no neighbour to tell the distance.
  Open({Slice("5")});
  EXPECT_FALSE(module_.IsVolume());
}

TEST_F(Instances, ACalibrationEndsWithItsSet) {
  Open({Attributes{}});
  module_.GetCalibration(0).SetReference(5, u"cm");
  module_.GetCalibration(0).Calibrate(3, 4, 1);
  // The second set uses the name image0 again. Calibrations are kept by object name, so one that
  // outlived its set could be found once more.
  Open({Attributes{}});
  EXPECT_FALSE(module_.GetCalibration(0).IsCalibrated());
}

TEST_F(Instances, AnImageThatCantBeDecodedKeepsNobodyWaiting) {
  Open({kTwelveBits, kTwelveBits + Attributes{{kPixelData, "8\\9\\9\\90", "OW"}}, std::nullopt});
  // The second image brings the 8 and the 90. The missing third one adds nothing.
  EXPECT_EQ(module_.GetStackMinimum(), 8);
  EXPECT_EQ(module_.GetStackMaximum(), 90);
  EXPECT_EQ(module_.GetImageValueSpan(0), 30);
  // -1 and 3 lie outside the set, and 2 has no file. For these the span falls back to that of the
  // 12 stored bits, 4095 - 0.
  for (const int image : {-1, 2, 3}) {
    module_.SelectPresentationState(image, 0);
    module_.SelectVOI(image, 0);
    EXPECT_EQ(module_.GetImageValueSpan(image), 4095);
    EXPECT_EQ(module_.GetPresentationStateIndex(image), -1);
    EXPECT_EQ(module_.GetVOIIndex(image), -1);
    EXPECT_EQ(module_.GetPresentationStateLabels(image), "");
    EXPECT_FALSE(module_.HaveEqualPresentationStates(0, image));
  }
}

TEST_F(Instances, ASetOpensAlthoughItsFirstImageLacksItsFrame) {
  const std::string file = WriteDicomFile(folder_, "image", GreyImage(1, 1, "7") + kTwelveBits);
  // The file has one frame, number 0, but the first image asks for frame 1. The test doesn't wait
  // for the loader, so the module's own wait for the first image is tried as well.
  ASSERT_TRUE(stack_.Load({{file, file}, {1, 0}}));
  ASSERT_TRUE(images_.AttachImageSet(stack_));
  EXPECT_EQ(module_.GetMaxValue(), 4095);
  EXPECT_FALSE(images_.GetInstance(0).GetStackImage());
  EXPECT_TRUE(images_.GetInstance(1).GetStackImage());
}

TEST_F(Instances, VOIItemsAreListedSelectedAndSwitchedOff) {
  Open({Windows("25\\200", "11\\200") + Attributes{{kWindowExplanation, "SOFT\\BONE"}}});
  EXPECT_EQ(module_.GetVOILutList(0), u"0SOFT\n0BONE\n");
  EXPECT_EQ(module_.GetVOIWindow(0), (GreyWindow{11, 25}));
  EXPECT_EQ(module_.GetDefaultWindowHigh(), 30);
  module_.SelectVOI(0, 1);
  // The second item spans 100 to 300, but the lower bound also takes in the pixels, which begin at
  // 10.
  EXPECT_EQ(module_.GetWindowLow(0), 10);
  EXPECT_EQ(module_.GetWindowHigh(0), 300);
  module_.DisableVOI(0);
  EXPECT_EQ(module_.GetVOIUpperBound(0), 65535);
  // There is no item 2: the index is expected to stay at 1, and the item to be shown again.
  module_.SelectVOI(0, 2);
  EXPECT_EQ(module_.GetVOIIndex(0), 1);
  EXPECT_TRUE(module_.IsVOIShown(0));
}

TEST_F(Instances, StartWithTheirOwnWindowAndFollowTheLeadingImage) {
  Open({kTwelveBits, Windows("500", "1000"), kTwelveBits, Windows("50", "100")});
  EXPECT_EQ(View(0).window, (GreyWindow{4096, 2048}));
  EXPECT_EQ(View(2).window, (GreyWindow{1000, 500}));
  EXPECT_TRUE(View(2).auto_window && !View(1).auto_window);
  EXPECT_EQ(View(2).displayed_area, (platform::Rect{0, 0, 2, 2}));

  // A window written straight into a view doesn't count as the user's choice. Only the zoom
  // reaches image 3, which keeps its own 100 at 50.
  View(1).zoom = 3;
  View(1).window = {7, 8};
  images_.GetInstance(1).GetPresentationStateProperty().SetGeometryShared(true);
  images_.PropagateViewSettings(1);
  EXPECT_EQ(View(3).zoom, 3);
  EXPECT_EQ(View(3).window, (GreyWindow{100, 50}));
  EXPECT_TRUE(View(0).auto_window);

  // Now the module knows the window as chosen, so propagation hands it on and image 0 ends up
  // equal to image 1.
  module_.ChooseWindow({View(1).window, 1});
  images_.PropagateViewSettings(1);
  EXPECT_EQ(View(0), View(1));

  // Inversion isn't geometry: it still travels, while the new zoom of 5 stays behind and image 0
  // keeps 3.
  images_.GetInstance(1).GetPresentationStateProperty().SetGeometryShared(false);
  View(1).zoom = 5;
  View(1).inverted = true;
  images_.PropagateViewSettings(1);
  EXPECT_TRUE(View(0).inverted && View(0).zoom == 3);
}

TEST_F(Instances, TheSubsetGathersTheMarkedAndPutsThemBack) {
  Open(std::vector<std::optional<Attributes>>(6, Attributes{}));
  for (const int marked : {1, 2, 5}) images_.GetInstance(marked).SetMarked(true);
  images_.SetSubsetMode(true);
  images_.SetSubsetMode(true);
  EXPECT_THAT(Order(), ElementsAre(1, 2, 5));
  images_.SetSubsetMode(false);
  EXPECT_THAT(Order(), ElementsAre(0, 1, 2, 3, 4, 5));
  EXPECT_THROW(images_.GetInstance(6), std::out_of_range);
  // Six images have the positions 0 to 5, so this removes nothing. The next call closes the gap at
  // 1, and the remaining image indexes stay as they were.
  images_.RemoveInstance(6);
  images_.RemoveInstance(1);
  EXPECT_THAT(Order(), ElementsAre(0, 2, 3, 4, 5));
}

TEST_F(Instances, TheFirstOneWithAMaskIsFound) {
  // Eight samples make two frames of 2 by 2. DICOM counts frames from 1, so the mask is the second
  // one, while the image opened is the first.
  const Attributes masked{{kNumberOfFrames, "2"},
                          {kPixelData, "1\\2\\3\\4\\5\\6\\7\\8", "OW"},
                          Sequence(0x0028'6100, {{{0x0028'6101, "AVG_SUB"}, {0x0028'6110, "2"}}})};
  Open({Attributes{}, Attributes{}});
  EXPECT_EQ(module_.FindImageWithMaskOperations(), -1);
  Open({Attributes{}, masked});
  EXPECT_EQ(module_.FindImageWithMaskOperations(), 1);
}

TEST_F(Instances, AnIndependentImageKeepsItsPalette) {
  Open({Attributes{}, Attributes{}});
  EXPECT_EQ(module_.GetPaletteTableOfImage(0), nullptr);
  for (int n = 0; n < 300; ++n) {
    // It takes two bytes to tell 300 tables apart; one would repeat itself after 256.
    module_.GetPaletteStorage().AddTable({std::uint8_t(n), std::uint8_t(n >> 8)});
    images_.GetInstance(0).SetKeepsOwnView(false);
    // Clearing the flag hands over the current palette, so image 1 takes its last one at n = 7 and
    // holds it from 8 on.
    images_.GetInstance(1).SetKeepsOwnView(n > 7);
  }
  EXPECT_EQ(module_.GetPaletteTableOfImage(0), module_.GetCurrentPaletteTable());
  // This is expected to make the table of n = 7 current again rather than a new one, and that is
  // the table image 1 has kept.
  module_.GetPaletteStorage().AddTable({7});
  EXPECT_EQ(module_.GetPaletteTableOfImage(1), module_.GetCurrentPaletteTable());
}

TEST(Calibration, NeedsAReferenceLengthAndALine) {
  TgbImageCalibration calibration;
  // This call has no reference length yet, and the next has a line without length. Neither may
  // calibrate.
  calibration.Calibrate(30, 40, 1);
  calibration.SetReference(10, u"mm");
  calibration.Calibrate(0, 0, 1);
  EXPECT_FALSE(calibration.IsCalibrated());
  // The line is 50 long on screen, which is 25 at zoom 2, and 10 mm / 25 = 0.4. The sign of its
  // direction doesn't matter.
  calibration.Calibrate(30, -40, 2);
  EXPECT_TRUE(calibration.IsCalibrated());
  EXPECT_EQ(calibration.GetPixelSizeX(), 0.4);
}

}  // namespace
}  // namespace NUV_image
