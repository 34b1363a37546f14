/*
 * Checks which data sets give an image plane, what saving does to slice values, and how the frames
 * of a detector volume are placed. A plain axial plane is the base of each test. In the volume
 * test it sits inside the detector sequence, so that only the fallback of the reader can find it.
 */
#include "module/image/image_plane.h"

#include <gtest/gtest.h>

#include "tests/data_sets.h"

namespace ndl_impl {
namespace {

constexpr auto kModule = ndl::ModuleNumber::kImagePlane;
constexpr TanTag kSpacingBetweenSlices = 0x0018'0088;
constexpr TanTag kSliceLocation = 0x0020'1041;
constexpr TanTag kDetectors = 0x0054'0022;

const Attributes kAxial = {{tags::kPixelSpacing, "0.5\\0.25"},
                           {tags::kImageOrientationPatient, "1\\0\\0\\0\\1\\0"},
                           {tags::kImagePositionPatient, "1\\2\\-100"}};

TEST(ImagePlane, NeedsSpacingOrientationAndPosition) {
  // The first has the right number of values but a column spacing of 0; the others have too few or
  // too many values.
  for (const Attribute& spoilt : Attributes{{tags::kPixelSpacing, "0.5\\0"},
                                            {tags::kPixelSpacing, "1"},
                                            {tags::kImageOrientationPatient, "1\\0\\0\\0\\1"},
                                            {tags::kImagePositionPatient, "1\\2\\3\\4"}}) {
    EXPECT_TRUE(Loaded<kModule>(kAxial + Attributes{spoilt})->IsEmpty()) << spoilt.values;
  }
}

TEST(ImagePlane, SavesNoSliceValuesThatItLacks) {
  // The target starts with a thickness of 3 and a location of 7. The thickness must be emptied and
  // the location removed.
  EXPECT_EQ(Saved(*Loaded<kModule>(kAxial), {{tags::kSliceThickness, "3"}, {kSliceLocation, "7"}}),
            Dumped(kAxial + Attributes{{tags::kSliceThickness, ""}}));
}

TEST(ImagePlane, AVolumeOfADetectorHasAPlaneForEachFrame) {
  constexpr TanTag kDetectorVector = 0x0054'0020, kTimeSlotVector = 0x0054'0070, kSliceVector = 0x0054'0080;
  const char *axial = "1\\0\\0\\0\\1\\0", *coronal = "1\\0\\0\\0\\0\\-1";
  // `last` is the first position (1,2,-100) moved by the normal, the spacing and the number of
  // steps. For the coronal case the normal is (0,1,0), so two steps of -4 take y from 2 to -6.
  // With slices 1\2\1\2 the fourth frame is only one step on, at z = -96.
  const struct {
    const char* frames;
    const char* orientation;
    const char* spacing;
    Tan3DPoint last;  // empty: no items
    Attributes vectors = {};
  } cases[] = {
      {"64", axial, "-4", {1, 2, -352}},
      {"3", coronal, "-4", {1, -6, -100}},
      {"3", "0\\1\\0\\0\\0\\-1", "4", {-7, 2, -100}},
      {"3", "1\\0\\0\\0\\-1\\0", "4", {1, 2, -108}},
      {"3", "0.6\\0.8\\0\\0\\0\\1", "5", {9, -4, -100}},
      {"1", axial, "4", {}},
      {"2147483647", axial, "4", {}},
      {"4", axial, "4", {1, 2, -96}, {{kTimeSlotVector, "1\\1\\2\\2"}, {kSliceVector, "1\\2\\1\\2"}}},
      {"4", axial, "4", {}, {{kTimeSlotVector, "1\\1\\2\\2"}}},
      {"4", axial, "4", {}, {{kSliceVector, "1\\2\\3"}}},
      {"2", coronal, "4", {}, {{kDetectorVector, "1\\2"}}},
      {"2", coronal, "4", {1, 6, -100}, {{kDetectorVector, "1\\1"}}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(&c - cases);
    // Orientation and position are given only inside the detector item, so the outer data set has
    // no plane of its own.
    const auto set = Loaded<kModule>(
        Attributes{
            {tags::kPixelSpacing, "2\\2"},
            {tags::kSliceThickness, "4"},
            {kSpacingBetweenSlices, c.spacing},
            {tags::kNumberOfFrames, c.frames},
            Sequence(kDetectors, {kAxial + Attributes{{tags::kImageOrientationPatient, c.orientation}}})} +
        c.vectors);
    // There must be one item for each frame, also where two frames share a slice.
    ASSERT_EQ(set->Count(), c.last.IsEmpty() ? 0 : std::stoi(c.frames));
    if (set->IsEmpty()) continue;
    // The detector item has a spacing of 0.5\0.25, so {2, 2} shows that the outer one is used. The
    // slice has the thickness 4 and no location.
    EXPECT_EQ(set->Back(), TanImagePlane({2, 2}, set->Front().ImageOrientation(), c.last, {4, 0}));
  }
}

}  // namespace
}  // namespace ndl_impl
