/*
 * Loads small enhanced images and checks the frames that come out of them. The tests cover how a
 * frame's own groups combine with the shared ones, which images yield no item, and the order that
 * SortFrames makes.
 */
#include "module/image/functional_groups.h"

#include <gtest/gtest.h>

#include "tests/enhanced_image.h"

namespace ndl_impl {
namespace {

using namespace enhanced;

constexpr auto kModule = ndl::ModuleNumber::kFunctionalGroups;

TEST(FunctionalGroups, AFrameHasItsOwnGroupsOverTheSharedOnes) {
  const auto set =
      Loaded<kModule>(Image(2, {{}, {Position("1\\2\\3"), Window("50", "60"), Rescale("2", "-5")}}));
  ASSERT_FALSE(set->IsEmpty());
  const TanFunctionalGroupMacro& plain = set->Front().PerFrame().At(0);
  const TanFunctionalGroupMacro& own = set->Front().PerFrame().At(1);
  EXPECT_EQ(plain.ImagePlane(), TanImagePlane({0.5, 0.25}, {}, {}, {2, 0}));
  // Only the position is the frame's own; the other parts of the plane still come from the shared
  // groups.
  EXPECT_EQ(own.ImagePlane(), TanImagePlane({0.5, 0.25}, {}, {1, 2, 3}, {2, 0}));
  EXPECT_EQ(plain.PixelValueTransformation().GetValue(10), -1014);
  // The frame's own rescale replaces the shared one: 2 * 10 - 5 = 15.
  EXPECT_EQ(own.PixelValueTransformation().GetValue(10), 15);
  EXPECT_EQ(plain.FrameVOILUTs().Count(), 1);
  // Windows add up instead: the shared one stays, and the frame's own comes after it.
  ASSERT_EQ(own.FrameVOILUTs().Count(), 2);
  // A window of width 60 around 50 begins at 50 - 30 = 20.
  EXPECT_EQ(own.FrameVOILUTs().Back().GetFirstMapped(), 20);
  EXPECT_EQ(own.GetFrameLaterality(), 'L');
  EXPECT_EQ(own.GetFrameNumber(), 2);
  // The module is read-only, so saving has to fail.
  EXPECT_EQ(Saved(*set), "failed\n");
}

TEST(FunctionalGroups, RefusesWhatIsIncompleteOrOutOfProportion) {
  const auto sharing = [](const Attributes& groups) {
    return Attributes{Sequence(tags::kSharedFunctionalGroupsSequence, {groups})};
  };
  // Each change alone spoils an image of two frames. The last one asks for 65535 copies of a stack
  // ID of 60000 letters, almost 4 GB, where 256 MB is the limit.
  for (const Attributes& change : {
           Attributes{{tags::kNumberOfFrames, "0"}},
           Attributes{Sequence(tags::kPerFrameFunctionalGroupsSequence, {{}, {}, {}})},
           Attributes{{tags::kNumberOfFrames, "2147483647"}},
           sharing(kShared + Attributes{Laterality("X")}),
           sharing(Without(kShared, Rescale("", "").tag)),
           sharing(kShared + Attributes{Content(std::string(60'000, 'A'), "", "")}) +
               Attributes{{tags::kNumberOfFrames, "65535"}},
       }) {
    EXPECT_TRUE(Loaded<kModule>(Image(2, {}) + change)->IsEmpty()) << Dumped(change).substr(0, 500);
  }
}

TEST(FunctionalGroups, SortsByStackPlaceAndTime) {
  const auto set = Loaded<kModule>(Image(6, {{Content("9", "1", "1")},
                                             {Content("10", "", "1")},
                                             {Content("10", "2", "2")},
                                             {Content("10", "2", "1")},
                                             {Content("10", "2", "1")},
                                             {Content("10", "1", "9")}}));
  // SortFrames works in place, so the old order needs a copy to compare with.
  const TanFunctionalGroups unsorted = set->Front();
  EXPECT_TRUE(unsorted.Equals(set->Front()));
  std::vector<std::int32_t> numbers;
  for (const auto& frame : set->Front().SortFrames().PerFrame()) numbers.push_back(frame.GetFrameNumber());
  // Frame 2 has no place in its stack and so ends stack "10". Frames 4 and 5 are equal and keep
  // their order.
  EXPECT_EQ(numbers, (std::vector{6, 4, 5, 3, 2, 1}));
  EXPECT_FALSE(unsorted.Equals(set->Front()));
}

}  // namespace
}  // namespace ndl_impl
