/*
 * Builds data sets of displayed areas, loads them as the module and checks the getters, the text
 * of what is saved again or the number of items left. The helpers wrap attributes in the sequence
 * that the module reads. The right-hand operand of `+` replaces attributes of the same tag, so a
 * case states only its differences. The last test works on an item directly.
 */
#include "module/presentation/displayed_area.h"

#include <gtest/gtest.h>

#include "tests/data_sets.h"

namespace ndl_impl {
namespace {

using Mode = ndl::PresentationSizeMode;

constexpr auto kModule = ndl::ModuleNumber::kDisplayedArea;
constexpr TanTag kTopLeft = 0x0070'0052;
constexpr TanTag kSpacing = 0x0070'0101;
constexpr TanTag kAspect = 0x0070'0102;
constexpr TanTag kMagnification = 0x0070'0103;

Attributes Area(const char* mode, const Attributes& more) {
  return Attributes{{kTopLeft, "-3\\5"}, {0x0070'0053, "60\\62"}, {0x0070'0100, mode}} + more;
}

Attributes Areas(std::vector<Attributes> items) {
  return {Sequence(tags::kDisplayedAreaSelectionSequence, std::move(items))};
}

const Attributes kTrueSize = Area(
    "TRUE SIZE", {{kSpacing, "0.2\\0.25"},
                  Sequence(tags::kReferencedImageSequence, {{{0x0008'1150, "1.2"}, {0x0008'1155, "3.4"}}})});

TEST(DisplayedArea, TellsColumnsFromRows) {
  const auto set = Loaded<kModule>(Areas({kTrueSize}));
  const TanDisplayedArea& area = set->Front();
  EXPECT_EQ(area.GetPresentationSizeMode(), Mode::kTrueSize);
  EXPECT_EQ(area.GetTopLeftHandCorner(), platform::Point(-3, 5));
  EXPECT_EQ(area.GetBottomRightHandCorner(), platform::Point(60, 62));
  // The spacing is stored row first: "0.2\0.25" is a row spacing of 0.2 and a column spacing of
  // 0.25, which gives the ratio 0.2 / 0.25 = 0.8. Corners are stored column first.
  EXPECT_EQ(area.GetColumnSpacing(), 0.25);
  EXPECT_EQ(area.GetRowSpacing(), 0.2);
  EXPECT_EQ(area.GetAspectRatio(), 0.8);
  EXPECT_EQ(Saved(*set), Dumped(Areas({kTrueSize})));
}

TEST(DisplayedArea, SavesRatios) {
  // A spacing with a single value gives way to the ratio. 4 / 3 is cut to three decimals and saved
  // as 1333\1000, while 3 / 2 becomes 15\10, unreduced. The magnification is dropped for SCALE TO
  // FIT, and is 1 for MAGNIFY when none was read.
  const struct {
    const char* mode;
    Attributes read, want;
  } cases[] = {
      {"SCALE TO FIT", {{kAspect, "4\\3"}}, {{kAspect, "1333\\1000"}}},
      {"SCALE TO FIT", {{kSpacing, "0.2"}, {kAspect, "3\\2"}, {kMagnification, "2"}}, {{kAspect, "15\\10"}}},
      {"MAGNIFY", {{kAspect, "2\\2"}}, {{kAspect, "1\\1"}, {kMagnification, "1"}}},
      {"MAGNIFY",
       {{kAspect, "3\\4"}, {kMagnification, "2.5"}},
       {{kAspect, "75\\100"}, {kMagnification, "2.5"}}},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(Saved(*Loaded<kModule>(Areas({Area(c.mode, c.read)}))), Dumped(Areas({Area(c.mode, c.want)})));
  }
}

TEST(DisplayedArea, ASpoiltOneLosesOnlyItself) {
  // A spacing of two values with a 0 among them spoils the area even beside a sound ratio, unlike
  // the single value above.
  const Attributes spoilt[] = {
      kTrueSize + Attributes{{kTopLeft, "1"}},
      kTrueSize + Attributes{{kTopLeft, "1\\1", "LO"}},
      kTrueSize + Attributes{Sequence(tags::kReferencedImageSequence, {{{0x0008'1150, "1.2"}}})},
      Area("TRUE SIZE", {{kAspect, "1\\1"}}),
      Area("magnify", {{kAspect, "1\\1"}}),
      Area("MAGNIFY", {{kAspect, "1\\0"}}),
      Area("MAGNIFY", {{kSpacing, "0\\1"}, {kAspect, "1\\1"}}),
      Area("MAGNIFY", {}),
  };
  for (const Attributes& area : spoilt)
    EXPECT_EQ(Loaded<kModule>(Areas({kTrueSize, area}))->Count(), 1) << Dumped(area);
}

TEST(DisplayedArea, RefusedValuesLeaveOnlyTheReferencesAndAnError) {
  TanDisplayedArea area = Loaded<kModule>(Areas({kTrueSize}))->Front();
  EXPECT_FALSE(area.SetWithSpacing(Mode::kTrueSize, {1, 1}, {2, 2}, 0, 1, 1));
  EXPECT_TRUE(area.IsEmpty());
  EXPECT_EQ(area.GetBottomRightHandCorner(), platform::Point());
  EXPECT_EQ(area.ReferencedImages().Count(), 1);

  // Copying leaves the error behind, `Assign` takes it along, and the next setter that succeeds
  // clears it.
  TanDisplayedArea copy = area;
  EXPECT_EQ(copy.GetLastError(), "");
  copy.Assign(area);
  EXPECT_EQ(copy.GetLastError(), "displayed-area-initialization-error");
  EXPECT_TRUE(copy.SetWithAspectRatio(Mode::kMagnify, {1, 1}, {2, 2}, 1, 2));
  EXPECT_EQ(copy.GetLastError(), "");
  EXPECT_FALSE(ndl::TanDisplayedAreaFactory::CreateWithAspectRatio({1, 1}, {2, 2}, 1, 1, Mode::kTrueSize));
}

}  // namespace
}  // namespace ndl_impl
