/*
 * Draws the two parameters of a command so that they mostly make sense for it and are sometimes
 * extreme. RandomCommand looks for the row of kParameters that covers the command and calls the
 * row's two functions, which are built from a few ranges and from the general AnyNumber, AnyPlace,
 * AnyPoint and AnySize. Chance comes only from the Dice passed in, so adding, dropping or moving a
 * throw changes what a seed gives from there on.
 */
#include <limits>

#include "tests/random_host/random_input.h"

namespace random_host {
namespace {

using enum Command;
using Int16 = std::numeric_limits<std::int16_t>;
using Int32 = std::numeric_limits<std::int32_t>;
using Int64 = std::numeric_limits<std::int64_t>;

constexpr std::int32_t kLongestSide = 16384;
constexpr std::int32_t kLargestWord = 0xFFFF;
constexpr std::int32_t kOne = NUV_image::ToFixedPoint(1);

// The limits are template arguments, so that each range is a plain function whose address fits
// into the table. One time in eight they are ignored and any number is taken.
template <std::int32_t kLeast, std::int32_t kMost>
Parameter Within(Dice& dice) {
  return dice.OneIn(8) ? AnyNumber(dice) : dice.Between(kLeast, kMost);
}
template <std::int32_t kLeast, std::int32_t kMost>
Parameter TwoWithin(Dice& dice) {
  // The two throws stand between braces, which fixes their order: x first, then y.
  return dice.OneIn(8) ? AnyNumber(dice)
                       : platform::Point{dice.Between(kLeast, kMost), dice.Between(kLeast, kMost)};
}
constexpr auto Switch = Within<0, 1>;
// Starts one below the first index, so an index that is not there comes up often.
constexpr auto Index = Within<-1, 6>;
constexpr auto Length = Within<-30 * kOne, 90 * kOne>;
constexpr auto Factor = Within<0, 6 * kOne>;

Parameter Nothing(Dice&) { return 0; }
Parameter Spot(Dice& dice) { return AnyPoint(dice); }
Parameter Extent(Dice& dice) { return AnySize(dice); }
Parameter Corner(Dice& dice) { return dice.OneIn(4) ? Spot(dice) : 0; }
Parameter PartnersImage(Dice& dice) { return Index(dice).number | dice.Pick({0u, NUV_image::kPageToPlane}); }

// Numbers that have no row take two switches.
constexpr struct {
  // Both ends belong to the row, and a row for one command names it twice. The search stops at the
  // first row that fits, so an overlapping row further down would be passed over.
  Command first, last;
  Parameter (*wparam)(Dice&);
  Parameter (*lparam)(Dice&);
} kParameters[] = {
    {kResize, kResize, Extent, Corner},
    {kSetMouseTool, kSetMouseTool, Switch, Within<0, 17>},
    {kSetPartner, kSetPartner, AnyPlace, AnyPlace},
    {kExportView, kExportView, Switch, AnyPlace},
    {kSetLayout, kSetLayout, Switch, TwoWithin<1, 4>},
    {kSetFusionWindow, kSendPlanes, Switch, AnyPlace},
    {kLinkedPlane, kLinkedPlane, Index, PartnersImage},
    {kCapture, kCapture, Extent, AnyPlace},
    {kAskImageAt, kAskImageAt, Switch, Spot},
    {kZoom, kZoom, Switch, Factor},
    {kWindow, kWindow, Switch, TwoWithin<0, 1000>},
    {kPan, kPan, Switch, TwoWithin<-50, 50>},
    {kShowImage, kShowImage, Switch, Index},
    {kBarrier, kBarrier, Switch, Nothing},
    {kToggleMark, kToggleOwnView, Switch, Spot},
    {kLensZoom, kLensZoom, Switch, Within<0, 1100>},
    {kLensWindow, kLensWindow, Switch, TwoWithin<0, 1000>},
    {kLensSize, kLensSize, Switch, Within<0, 200>},
    {kMprFusionWindow, kMprFusionPartner, Switch, AnyPlace},
    {kMprWindow, kMprWindow, Switch, TwoWithin<0, 1000>},
    {kMprSlabMiddle, kMprSlabMaximum, Switch, AnyPlace},
    {kMprPartnerHover, kMprPartnerHover, Spot, Spot},
    {kSetMeasurementType, kSetMeasurementType, Switch, Within<0, 10>},
    {kAttach, kAttach, Switch, AnyPlace},
    {kListStates, kSelectState, Switch, Within<-1, 3>},
    {kListVois, kSelectVoi, AnyPlace, Within<-1, 2>},
    {kSendLens, kSendLens, Switch, AnyPlace},
    {kPartnerSpacingX, kPartnerSpacingZ, Switch, Factor},
    {kTriangulationPoint, kTriangulationPoint, Switch, AnyPlace},
    {kPartnerBoxX, kPartnerBoxZ, Length, Length},
    {kSendVolumeBox, kSendSpacings, Switch, AnyPlace},
    {kPartnerAxisZ, kPartnerAxisY, Length, Length},
    {kPartnerZoom, kPartnerZoom, Switch, Factor},
    {kSendMeasurementText, kSendMeasurementText, Switch, AnyPlace},
    {kOpenNavigation, kOpenNavigation, Switch, AnyPlace},
    {kNavigationAngle, kNavigationAngle, Switch, Within<-400, 400>},
    {kNavigationPick, kNavigationPick, Switch, Spot},
    {kMprSnapshot, kMprSnapshot, Switch, Extent},
};

std::int32_t ExtremeWord(Dice& dice) {
  return dice.Pick<std::int32_t>({0, 1, -1, 64, Int16::min(), Int16::max()});
}

}  // namespace

// Three kinds, each a third of the time: 32 random bits, a point of two extreme words, or a limit
// of the wider integers. The second test is one in two because it sees only what the first has
// left.
Parameter AnyNumber(Dice& dice) {
  if (dice.OneIn(3)) return dice.Bits();
  if (dice.OneIn(2)) return platform::Point{ExtremeWord(dice), ExtremeWord(dice)};
  return dice.Pick<std::int64_t>({0, 1, -1, Int32::min(), Int32::max(), Int64::min(), Int64::max()});
}

Parameter AnyPlace(Dice& dice) {
  using enum Place;
  // An entry that stands twice is twice as likely: the first three places come up two times in ten
  // each, the others and the bare numbers 0 and -1 once.
  return dice.Pick<Parameter>(
      {kView, kView, kSecondary, kSecondary, kPartnersInbox, kPartnersInbox, kInbox, kGone, 0, -1});
}

// Half of the points that aren't extreme lie on a grid of nine, at x 40, 80 or 120 and y 32, 65 or
// 97 for a view of 160 by 130. The others may fall up to five pixels outside the view.
platform::Point AnyPoint(Dice& dice) {
  if (dice.OneIn(12)) return platform::UnpackPoint(AnyNumber(dice).number);
  // A few that come again and again meet the handles of what was drawn there.
  if (dice.OneIn(2))
    return {kViewSize.width * dice.Between(1, 3) / 4, kViewSize.height * dice.Between(1, 3) / 4};
  return {dice.Between(-5, kViewSize.width + 5), dice.Between(-5, kViewSize.height + 5)};
}

platform::Size AnySize(Dice& dice) {
  // This and the next are thrown even when an ordinary size is answered. Moving them behind the
  // test would change all later throws of a seed.
  const std::int32_t tiny = dice.Between(0, 8);
  const std::int32_t huge = dice.Pick({kLongestSide, kLongestSide + 1, kLargestWord});
  if (!dice.OneIn(4)) return {dice.Between(60, 260), dice.Between(60, 260)};
  // A huge side is paired with a tiny one, at most 8 * 65535 = 524280 pixels; only the last entry
  // is large both ways.
  return dice.Pick<platform::Size>({{tiny, dice.Between(0, 8)},
                                    {tiny, kViewSize.height},
                                    {kViewSize.width, tiny},
                                    {tiny, huge},
                                    {huge, tiny},
                                    {kLargestWord, kLargestWord}});
}

Post RandomCommand(Dice& dice, Command command) {
  for (const auto& [first, last, wparam, lparam] : kParameters) {
    // The braces make `wparam` throw before `lparam`; as arguments in parentheses their order
    // would be open.
    if (command >= first && command <= last) return {command, wparam(dice), lparam(dice)};
  }
  return {command, Switch(dice), Switch(dice)};
}

}  // namespace random_host
