/*
 * Checks how frame times are found through the frame increment pointer, how an item answers for
 * single frames, and which timing attribute is saved. `Timed` builds data sets in which the
 * pointer names the given attribute, so a test can vary the count, the attribute and its times
 * separately.
 */
#include "module/image/multi_frame.h"

#include <gtest/gtest.h>

#include "tests/data_sets.h"
#include "tests/modules/image.h"

namespace ndl_impl {
namespace {

constexpr auto kModule = ndl::ModuleNumber::kMultiFrame;
constexpr TanTag kTime = 0x0018'1063;
constexpr TanTag kTimes = 0x0018'1065;

Attributes Timed(const char* frames, TanTag timing, const char* times) {
  const std::string pointer = Shown(NUV_dicom::GroupOf(timing)) + '\\' + Shown(NUV_dicom::ElementOf(timing));
  return {{tags::kNumberOfFrames, frames}, {0x0028'0009, pointer}, {timing, times}};
}

TEST(MultiFrame, ReadsTheTimesThatItIsPointedTo) {
  // An empty `want` means no item. Without a pointer, five frames get 10 each but a single frame
  // gets nothing. A time of 0 becomes 60000, and a fourth time for three frames is dropped.
  const struct {
    Attributes data;
    const char* want;
  } cases[] = {
      {{{tags::kNumberOfFrames, "5"}}, " frames=5 time=10"},
      {{{tags::kNumberOfFrames, "1"}}, ""},
      {Timed("3", kTime, "33.3"), " frames=3 time=33.3"},
      {Timed("3", kTime, "0"), " frames=3 time=60000"},
      {Timed("3", kTimes, "0\\30\\40\\50"), " frames=3 times=0,30,40"},
      {Timed("3", kTimes, "0\\33\\33"), " frames=3 time=33"},
      {Timed("5", kTimes, "0\\33"), ""},
      {Timed("-1", kTime, "33"), ""},
      {Timed("3", 0x0054'0080, "1\\2\\3"), ""},
      {Without(Timed("3", kTime, "33"), kTime), ""},
      {Timed("3", kTime, "33") + Attributes{{tags::kImageType, "ORIGINAL\\PRIMARY\\WHOLE BODY"}}, ""},
  };
  for (const auto& c : cases) {
    const auto set = Loaded<kModule>(c.data);
    EXPECT_EQ(set->IsEmpty() ? "" : Describe(set->Front()), c.want) << Dumped(c.data);
  }
}

TEST(MultiFrame, TheFirstFrameFollowsNone) {
  TanMultiFrame item(3, 40);
  // Both refusals answer false and leave the three frames of 40 as they were.
  EXPECT_FALSE(item.SetFrameTime(2, 0));
  EXPECT_FALSE(item.SetFrameTimeVector({}));
  EXPECT_EQ(item.GetFrameTimeAt(0), 0);
  EXPECT_EQ(item.GetFrameTimeAt(2), 40);
  EXPECT_THROW(item.GetFrameTimeAt(3), std::out_of_range);
}

TEST(MultiFrame, SavesOneTimeWhereOneWillDo) {
  const Attributes uneven = Timed("3", kTimes, "0\\30\\40");
  // The times differ, so the list is kept and the single time already in the target must go.
  EXPECT_EQ(Saved(*Loaded<kModule>(uneven), Timed("2", kTime, "5")), Dumped(uneven));
  const auto set = Loaded<kModule>(Timed("3", kTimes, "0\\33\\33"));
  // The frames after the first share 33, so one value replaces the list.
  EXPECT_EQ(Saved(*set, uneven), Dumped(Timed("3", kTime, "33")));
  // A common time set by hand is saved as such, even for a single frame.
  set->Front().SetFrameTime(1, 25);
  EXPECT_EQ(Saved(*set), Dumped(Timed("1", kTime, "25")));
}

}  // namespace
}  // namespace ndl_impl
