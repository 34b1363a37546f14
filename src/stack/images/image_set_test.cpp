// What a set makes of its files before any pixel is read.
#include "stack/images/image_set.h"

#include <gmock/gmock.h>

#include <cmath>
#include <functional>

#include "stack/images/volume.h"
#include "tests/enhanced_image.h"
#include "tests/image_files.h"

namespace ndl {
namespace {

using namespace NUV_dicom::tags;

// The first spacing lies between rows and the second between columns, so a pixel is 0.6 wide and
// 0.5 high. The default orientation is axial: slices are stacked along z.
Attributes Plane(const std::string& position, const std::string& orientation = "1\\0\\0\\0\\1\\0") {
  return {{kPixelSpacing, "0.5\\0.6"},
          {kImagePositionPatient, position},
          {kImageOrientationPatient, orientation}};
}

// Loads files written to a scratch folder into one set, which is cleared before each load so that
// a test can go through many cases in a loop. The set has an empty `request_image`, and calling
// that would throw, so no test here may make an image ask for its decoding. After a load of four
// images, 0, 1 and 3 have been prepared and 2 has not, unless the set begins with it; many tests
// rely on this.
class ImageSet : public testing::Test {
 protected:
  // The four frames of one file, of two columns and one row each.
  void LoadFrames(const Attributes& more) {
    const std::string file =
        WriteDicomFile(folder_, "frames", GreyImage(2, 1, "1\\2\\3\\4\\5\\6\\7\\8", 4) + more);
    Load({std::vector(4, file), {0, 1, 2, 3}});
  }
  void LoadSlices(const std::vector<Attributes>& slices) {
    ImageSetFiles files;
    for (const Attributes& slice : slices) {
      // The name is made before the push, so the files are called "0", "1" and so on, and none
      // overwrites another.
      files.fileNames.push_back(
          WriteDicomFile(folder_, std::to_string(files.fileNames.size()), GreyImage(1, 1, "0") + slice));
      files.frameNumbers.push_back(0);
    }
    Load(files);
  }
  void Load(const ImageSetFiles& files) {
    set_.Clear();
    ASSERT_TRUE(set_.Initialize(files, folder_.Path("")));
  }

  ScratchFolder folder_;
  TanDICOMInstanceStackImageSet set_{nullptr};
};

TEST_F(ImageSet, ReadsAFileOnceForAllItsFrames) {
  // The second attribute is the Frame Increment Pointer, written as two decimal numbers: 24 is
  // 0x0018 and 4195 is 0x1063, the tag of the frame time beside it.
  LoadFrames({{0x0018'1063, "33.9"}, {0x0028'0009, "24\\4195"}});
  EXPECT_FALSE(set_.At(2).IsComplete());
  // With the file gone, frame 2 can come only from what was kept in memory when the first frames
  // were read.
  std::filesystem::remove(folder_.Path("frames"));
  ASSERT_TRUE(set_.PrepareImage(2));
  EXPECT_EQ(set_.At(0).frameTime(), 0);
  EXPECT_EQ(set_.At(2).frameTime(), 33.9);
  EXPECT_EQ(set_.At(2).sopInstanceUID(), "1.2.3");
}

TEST_F(ImageSet, AnImageWithoutItsFrameGetsNoRecord) {
  const std::string file = WriteDicomFile(folder_, "image", GreyImage(1, 1, "0"));
  // Image 0 asks for frame -1, image 2 for a second frame that the file lacks, and image 3 has no
  // frame number at all. Image 1 alone can be prepared, which is enough for `Initialize` to
  // succeed.
  Load({{file, file, file, file}, {-1, 0, 1}});
  for (const std::int32_t index : {0, 1, 2, 3}) {
    EXPECT_EQ(set_.PrepareImage(index), index == 1);
    EXPECT_EQ(set_.At(index).Records.empty(), index != 1);
  }
}

TEST_F(ImageSet, AnEnhancedFrameHasItsOwnGroupsAndTheRestFromItsFile) {
  using namespace enhanced;
  // Frames 0 and 1 bring a rescale of their own, frame 2 a window, and frame 3 nothing. The window
  // of 64 and the rescale of slope 1 and intercept 5 belong to the file as a whole.
  const Attributes file = {
      {kWindowCenter, "64"},
      {0x0028'1051, "128"},
      {kRescaleIntercept, "5"},
      {0x0028'1053, "1"},
      {0x0018'1600, "CIRCULAR"},
      {0x0018'1610, "1\\1"},
      {0x0018'1612, "1"},
      Sequence(kMaskSubtractionSequence, {{{0x0028'6101, "AVG_SUB"}, {0x0028'6110, "1"}}}),
      Sequence(kPerFrameFunctionalGroupsSequence,
               {{Rescale("32", "0")}, {Rescale("64", "0")}, {Window("7", "8")}, {}})};
  // The shared groups are missing, empty, or present without window and rescale. In each case the
  // values of the file must fill the gap.
  for (const Attributes& shared :
       {Attributes{},
        {Sequence(kSharedFunctionalGroupsSequence, {})},
        {Sequence(kSharedFunctionalGroupsSequence,
                  {Without(Without(kShared, Window("", "").tag), Rescale("", "").tag)})}}) {
    SCOPED_TRACE(Dumped(shared));
    LoadFrames(file + shared);
    // Frame 2 shows the mix: its center of 7 is its own, while slope 1 and intercept 5 come from
    // the file.
    const struct {
      double slope, intercept, center;
    } frames[] = {{32, 0, 64}, {64, 0, 64}, {1, 5, 7}, {1, 5, 64}};
    for (std::int32_t index = 0; const auto& frame : frames) {
      ASSERT_TRUE(set_.PrepareImage(index));
      const auto& record = set_.At(index).ActiveRecord();
      EXPECT_EQ(*record.LookupTables.ModalityLUT.GetActive().GetFormula(),
                ndl_impl::RescaleFormula(frame.slope, frame.intercept));
      EXPECT_EQ(record.LookupTables.VOILUT.GetActive().GetFormula()->center, frame.center);
      EXPECT_EQ(record.Objects.Shutter.Count(), 1);
      // The mask is frame 1, counted from 1, which is index 0. It isn't subtracted from itself.
      EXPECT_EQ(record.Operations.MaskOperations.IsShown(), index > 0);
      ++index;
    }
  }
}

TEST_F(ImageSet, FramesShareTheirTablesAlsoUnderASteepSlope) {
  constexpr NUV_dicom::TanTag kVOILUTSequence = 0x0028'3010, kDescriptor = 0x0028'3002, kData = 0x0028'3006;
  // The slope is 20. The table has 2 entries of 16 bits, the first for the value 0.
  LoadFrames({{kRescaleIntercept, "0"},
              {0x0028'1053, "20"},
              Sequence(kVOILUTSequence, {{{kDescriptor, "2\\0\\16"}, {kData, "7\\8"}}})});
  ASSERT_TRUE(set_.PrepareImage(2));
  const auto table = [&](std::int32_t index) {
    return &set_.At(index).ActiveRecord().LookupTables.VOILUT.At(0);
  };
  // Compares addresses: equal copies would fail. Image 0 was prepared by the load, image 2 just
  // now.
  EXPECT_EQ(table(0), table(2));
}

TEST_F(ImageSet, PlanesWithoutFramesLieOverEveryFrame) {
  // A plane of one row and two columns, with one bit for each pixel. `frames` is the number of
  // frames it covers, and `bits` has them one after another, the lowest bit first.
  const auto plane = [](NUV_dicom::TanTag group, const char* frames, const char* bits) -> Attributes {
    return {{group + 0x10, "1"},    {group + 0x11, "2"},  {group + 0x15, frames}, {group + 0x40, "G"},
            {group + 0x50, "1\\1"}, {group + 0x100, "1"}, {group + 0x102, "0"},   {group + 0x3000, bits}};
  };
  // Group 0x6000 covers two frames with the 4 bits of 5, two for each. Group 0x6002 loses its
  // number of frames and so lies over all four.
  LoadFrames(plane(0x6000'0000, "2", "5") + Without(plane(0x6002'0000, "", "3"), 0x6002'0015));
  for (const std::int32_t index : {0, 1, 2, 3}) {
    ASSERT_TRUE(set_.PrepareImage(index));
    const auto& overlays = set_.At(index).ActiveRecord().Objects.Overlay;
    // Images 0 and 1 have both planes, 2 and 3 just that of group 0x6002. It has plane index 1 and
    // comes first everywhere, because `OverlaysOf` inserts planes without frames before those with
    // them.
    EXPECT_EQ(overlays.Count(), index < 2 ? 2 : 1);
    EXPECT_EQ(overlays.Front().GetPlaneIndex(), 1);
  }
}

TEST_F(ImageSet, RefusesThousandsOfWindowsForThousandsOfFrames) {
  constexpr std::int32_t kFrames = 10'000;
  const auto repeated = [](std::int32_t count) {
    // A count of 3 gives "1\1\1": the first number is there already, and the loop adds two.
    std::string numbers = "1";
    while (--count > 0) numbers += "\\1";
    return numbers;
  };
  // With 10,000 frames, 10 windows make 100,000 pairs and 1000 windows make 10 million. The second
  // file is refused as it is read, by the frames it has, although the set asks for a single one.
  for (const std::int32_t windows : {10, 1000}) {
    const std::string file =
        WriteDicomFile(folder_, "frames",
                       GreyImage(1, 1, repeated(kFrames), kFrames) +
                           Attributes{{kWindowCenter, repeated(windows)}, {0x0028'1051, repeated(windows)}});
    // Not through `Load`, which insists on success.
    set_.Clear();
    EXPECT_EQ(set_.Initialize({{file}, {0}}, folder_.Path("")), windows == 10);
  }
}

TEST_F(ImageSet, BeginsWhereSubtractionDoes) {
  constexpr NUV_dicom::TanTag kOperation = 0x0028'6101, kRange = 0x0028'6102, kMaskFrames = 0x0028'6110,
                              kOffset = 0x0028'6120;
  // The range counts from 1, so "3\4" starts at index 2, while "5\9" lies beyond the four frames
  // and leaves 0. Without a range the set begins at 1, behind the mask. An offset of 3 takes the
  // mask from three frames earlier, which index 3 is the first to have; with -2 the mask lies
  // later, and index 0 has one.
  const struct {
    Attributes mask;
    std::int32_t start;
  } cases[] = {
      {{{kOperation, "AVG_SUB"}, {kRange, "3\\4"}, {kMaskFrames, "1"}}, 2},
      {{{kOperation, "AVG_SUB"}, {kRange, "5\\9"}, {kMaskFrames, "1"}}, 0},
      {{{kOperation, "AVG_SUB"}, {kMaskFrames, "1"}}, 1},
      {{{kOperation, "AVG_SUB"}, {kMaskFrames, "1\\2"}}, 0},
      {{{kOperation, "TID"}, {kOffset, "3"}}, 3},
      {{{kOperation, "TID"}, {kOffset, "-2"}}, 0},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(Dumped(c.mask));
    LoadFrames({Sequence(kMaskSubtractionSequence, {c.mask})});
    EXPECT_EQ(set_.currentImage(), c.start);
    EXPECT_TRUE(set_.At(c.start).IsComplete() && set_.At(1).IsComplete());
  }
}

TEST_F(ImageSet, KnowsWhatAPixelMeasures) {
  constexpr NUV_dicom::TanTag kRegions = 0x0018'6011, kUnitX = 0x0018'6024, kDeltaX = 0x0018'602C,
                              kDeltaY = 0x0018'602E;
  const Attributes doppler = {{0x0018'6016, "3"},  {0x0018'6018, "10"}, {0x0018'601A, "20"},
                              {0x0018'601C, "30"}, {0x0018'601E, "40"}, {kUnitX, "4"},
                              {0x0018'6026, "9"},  {kDeltaX, "0.25"},   {kDeltaY, "-2"}};
  // A width of 0 can't measure seconds, so this region is dropped. With its unit set to 0 as well
  // it is kept and counts pixels, with a delta of 1.
  const Attributes flat = doppler + Attributes{{kDeltaX, "0"}};
  // The spacing at the detector, rows first: regions made from it have 0.25 across and 0.2 down. A
  // magnification of 2 halves both, to 0.125 and 0.1, and turns detector millimetres into
  // millimetres.
  const Attributes imager = {{0x0018'1164, "0.2\\0.25"}};
  const struct {
    const char* name;
    Attributes attributes;
    // Regions of the whole image span 2 columns and 1 row, the size of a frame in `LoadFrames`. An
    // empty list means that nothing can be measured.
    TanDICOMImageViewMeasurementRegions regions;
  } cases[] = {
      {"ultrasound",
       imager + Attributes{Sequence(
                    kRegions, {Without(doppler, kDeltaY), doppler, flat, flat + Attributes{{kUnitX, "0"}}})},
       {{1, 10, 20, 30, 40, 0.25, -2, u"seconds", u"cm\xB2/sec"},
        {1, 10, 20, 30, 40, 1, -2, u"pixels", u"cm\xB2/sec"}}},
      {"plane",
       Plane("0\\0\\0") + imager + Attributes{Sequence(kRegions, {flat})},
       {{1, 0, 0, 2, 1, 0.6, 0.5, u"mm", u"mm"}}},
      {"a delta that is no number", {Sequence(kRegions, {doppler + Attributes{{kDeltaY, "nan"}}})}, {}},
      {"an X-ray", imager, {{1, 0, 0, 2, 1, 0.25, 0.2, u"detector mm", u"detector mm"}}},
      {"one with a spacing that repeats the detector's",
       imager + Attributes{{kPixelSpacing, "0.20\\0.25"}},
       {{1, 0, 0, 2, 1, 0.25, 0.2, u"detector mm", u"detector mm"}}},
      {"one that was calibrated",
       imager + Attributes{{kPixelSpacing, "0.1\\0.125"}},
       {{1, 0, 0, 2, 1, 0.125, 0.1, u"mm", u"mm"}}},
      {"one with its magnification",
       imager + Attributes{{0x0018'1114, "2"}},
       {{1, 0, 0, 2, 1, 0.125, 0.1, u"mm", u"mm"}}},
      {"one without directions",
       Plane("0\\0\\0", "0\\0\\0\\0\\0\\0") + Attributes{{0x0018'1164, "0.5\\0.6"}},
       {{1, 0, 0, 2, 1, 0.6, 0.5, u"detector mm", u"detector mm"}}},
      {"one spacing", {{kPixelSpacing, "0.2"}}, {}},
      {"a spacing of 0", Plane("0\\0\\0") + Attributes{{kPixelSpacing, "0.5\\0"}}, {}},
      {"none", {}, {}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    LoadFrames(c.attributes);
    EXPECT_EQ(set_.measurementRegions(), c.regions);
  }
  // The ultrasound case again, as its regions are read once for the file. Other images get regions
  // made anew for each call of `RegionsOf`.
  LoadFrames(cases[0].attributes);
  EXPECT_EQ(&set_.At(0).measurementRegions(), &set_.At(1).measurementRegions()) << "a copy for each frame";
}

TEST_F(ImageSet, FindsTheTableHeightOfAHybridStudy) {
  const Attributes genie = {{0x0011'0012, "GEMS_GENIE_1", "LO"}, {0x0011'1231, "first", "LO"}};
  const Attributes hybrid = {{0x0031'0010, "GEHC_HYBRID_01", "LO"}, {0x0031'1002, "second", "LO"}};
  const Attributes height = {{0x0018'1130, "120.5"}};
  // The first private value wins over the second, which counts when the first is missing. The
  // height may also lie inside a sequence. Without either private value it is left at 0, though
  // the file has one.
  const struct {
    Attributes attributes;
    const char* value;
    double height;
  } cases[] = {
      {genie + hybrid + height, "first", 120.5},
      {Without(genie, 0x0011'1231) + hybrid + Attributes{Sequence(0x0054'0052, {height})}, "second", 120.5},
      {height, "", 0},
  };
  for (const auto& c : cases) {
    LoadFrames(c.attributes);
    EXPECT_EQ(set_.hybridInfo().hybridValue, c.value);
    EXPECT_EQ(set_.hybridInfo().height, c.height);
  }
}

TEST_F(ImageSet, FindsAnIrregularSliceWhicheverNeighbourIsReadLast) {
  for (const auto& [last, irregular] : {std::pair("0\\9\\-12.29", false), {"0\\9\\-12.31", true}}) {
    // Each step goes 3 along y and 4 along z, so it is 5 long. The last one is about 5.235 long
    // and passes, or 5.251 and doesn't.
    LoadSlices({Plane("0\\0\\0"), Plane("0\\3\\-4"), Plane("0\\6\\-8"), Plane(last)});
    // Image 2 hasn't been read, so image 3 has no neighbour to be measured against. Once 2 is
    // there, asking for 2 must find the fault of the step behind it.
    EXPECT_FALSE(BreaksRegularVolume(set_, 3));
    set_.PrepareImage(2);
    EXPECT_EQ(BreaksRegularVolume(set_, 2), irregular);
  }
}

TEST_F(ImageSet, IsRegularOnlyWhereEverySliceHasThePixelsOfTheFirst) {
  const auto spacing = [](const char* values) {
    return Plane("0\\0\\8") + Attributes{{kPixelSpacing, values}};
  };
  const struct {
    const char* name;
    Attributes third;
    bool irregular = true;
  } cases[] = {
      {"rounded otherwise", spacing("0.5002\\0.5999"), false},
      {"other rows", spacing("0.51\\0.6")},
      {"other columns", spacing("0.5\\0.3")},
      {"turned", Plane("0\\0\\8", "1\\0\\0\\0\\1\\0.005")},
      {"without directions", Plane("0\\0\\8", "0\\0\\0\\0\\0\\0")},
      {"without a place", {}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    // The places are even, 4 apart, so in the cases that have a place just the spacing or the
    // direction of the third slice can break the volume.
    LoadSlices({Plane("0\\0\\0"), Plane("0\\0\\4"), c.third, Plane("0\\0\\12")});
    EXPECT_FALSE(BreaksRegularVolume(set_, 2)) << "not read yet";
    set_.PrepareImage(2);
    EXPECT_EQ(BreaksRegularVolume(set_, 2), c.irregular);
  }
}

TEST_F(ImageSet, HasOneStepForAllItsSlicesOrIsIrregular) {
  // The second case has steps of 0.6 and 0.7 that average 0.625 and still count as even. The third
  // has steps of 1 up to slice 20 and of 1.25 from there: its last slice lies at 45, and 45 / 40
  // gives 1.125, which fits neither half.
  const struct {
    const char* name;
    std::function<double(int)> place;
    double step;
    bool irregular;
  } cases[] = {
      {"even", [](int index) { return 1.25 * index; }, 1.25, false},
      {"rounded to tenths", [](int index) { return std::round(6.25 * index) / 10; }, 0.625, false},
      {"wider from the middle on", [](int index) { return index + 0.25 * std::max(0, index - 20); }, 1.125,
       true},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    std::vector<Attributes> slices;
    for (int index = 0; index <= 40; ++index)
      slices.push_back(Plane("0\\0\\" + std::to_string(c.place(index))));
    LoadSlices(slices);
    // Asked before the slices between are read: the load has prepared the first and the last,
    // whose distance is shared out over 40 steps.
    EXPECT_NEAR(GetFrameSpacing(set_), c.step, 1e-6);
    bool irregular = false;
    for (int index = 0; index <= 40; ++index) {
      set_.PrepareImage(index);
      irregular |= BreaksRegularVolume(set_, index);
    }
    EXPECT_EQ(irregular, c.irregular);
  }
}

TEST_F(ImageSet, HasASetOfTextsForEachExtraSettingsFile) {
  // The case of the name doesn't matter. The print and mpr files make the two extra sets; the
  // plain settings file and the one with another name make none.
  for (const char* name : {"Qoravis.INI", "QORAVIS.print.ini", "Qoravis.mpr.ini", "Other.mpr.ini"})
    folder_.Write(name, "");
  LoadFrames({});
  ASSERT_EQ(set_.visualInfoCollection().Count(), 2);
  for (const auto* texts : {&set_.visualInfoSet(), &std::as_const(set_.visualInfoCollection().Back())}) {
    // Texts are loaded with their image, into the main set and the extra ones alike, so image 1
    // has them and image 2 doesn't yet.
    EXPECT_TRUE(texts->FindLoaded(1));
    EXPECT_FALSE(texts->FindLoaded(2));
  }
}

}  // namespace
}  // namespace ndl
