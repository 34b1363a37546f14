/*
 * Checks what a general image keeps of its attributes when loaded, what saving it does to older
 * ones, and which of its methods copy the lossy flag.
 */
#include "module/image/general_image.h"

#include <gmock/gmock.h>

#include "tests/data_sets.h"
#include "tests/modules/image.h"

namespace ndl_impl {
namespace {

constexpr auto kModule = ndl::ModuleNumber::kGeneralImage;
constexpr TanTag kDate = 0x0008'0022;
constexpr TanTag kDateTime = 0x0008'002A;
constexpr TanTag kAcquisition = 0x0020'0012;
constexpr TanTag kOrientation = 0x0020'0020;

// The sign is dropped on loading, so the tests expect the number 7.
const Attributes kNumbered = {{tags::kInstanceNumber, "-7"}};

// Each case adds attributes to a numbered image and names what should be left of them. A date
// without an acquisition number, for example, leaves no trace.
TEST(GeneralImage, LeavesOutWhatCannotBeUsed) {
  const struct {
    Attributes more;
    const char* want;
  } cases[] = {
      {{{tags::kLossyImageCompression, "01"}}, "lossy=1"},
      {{{kOrientation, "AF\\HP"}}, R"(lossy=0 sides="AH")"},
      {{{kOrientation, "a\\f"}}, "lossy=0"},
      {{{kOrientation, "A\\A"}}, "lossy=0"},
      {{{kOrientation, "\\A"}}, "lossy=0"},
      {{{kDate, "20240229"}}, "lossy=0"},
      {{{kAcquisition, "2"}, {kDateTime, "20240229123000.5-0500"}},
       R"(lossy=0 acquisition=2,"20240229","123000.5")"},
      {{{kAcquisition, "2"}, {kDateTime, "20240229 1230"}}, R"(lossy=0 acquisition=2,"20240229","1230")"},
      {{{kAcquisition, "2"}, {kDateTime, "2024+0100"}}, R"(lossy=0 acquisition=2,"","")"},
      {{{kAcquisition, "0"}, {kDateTime, "202402291230"}, {kDate, "19990101"}},
       R"(lossy=0 acquisition=0,"19990101","")"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(Describe(Loaded<kModule>(kNumbered + c.more)->Front()),
              R"( number=7 type="" content="","" )" + std::string(c.want));
  }
}

// The old data set has an orientation, an acquisition and a lossy flag that the item lacks. All of
// them must go, while type, date and time are written even though they have no value.
TEST(GeneralImage, SavingLeavesNothingStale) {
  const Attributes old = {
      {kOrientation, "A\\F"}, {kAcquisition, "1"}, {kDateTime, "2024"}, {tags::kLossyImageCompression, "01"}};
  EXPECT_EQ(
      Saved(*Loaded<kModule>(kNumbered), old),
      Dumped({{tags::kInstanceNumber, "7"}, {tags::kImageType}, {tags::kContentDate}, {tags::kContentTime}}));
}

TEST(GeneralImage, OnlySetFromTakesTheLossyFlag) {
  TanGeneralImage lossy(3);
  lossy.SetLossyCompressed(true);
  TanGeneralImage item;
  item.Assign(lossy);
  EXPECT_EQ(item.GetInstanceNumber(), 3);
  EXPECT_FALSE(item.IsLossyCompressed());
  // Unlike Assign, this copies the flag as well, which is what lets the last check see that Clear
  // keeps it.
  EXPECT_TRUE(item.SetFrom(lossy));
  item.Clear();
  EXPECT_TRUE(item.IsEmpty());
  EXPECT_TRUE(item.IsLossyCompressed());
}

}  // namespace
}  // namespace ndl_impl
