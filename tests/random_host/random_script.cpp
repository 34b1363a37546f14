/*
 * Turns a seed into a Script for a host with two viewers. RandomScript loads a series in each
 * viewer and then strings together ten episodes: an opening that sets some part of the engine to
 * work, then moves that AnyMove draws from the commands, records and gestures that matter there.
 * Nothing is carried out here; the steps are only data. All chance comes from one Dice, so the
 * order of the draws is part of the result, and an added or removed draw changes what a seed gives
 * from there on.
 */
#include "tests/random_host/random_input.h"

namespace random_host {
namespace {

using namespace platform;
using enum Command;
using NUV_image::MouseTool;

constexpr std::int32_t kEpisodes = 10;
// The viewer takes a move only so long after the last one.
constexpr CatchUp kDragPause{22};

// Once it has been opened, the commands and records that have most to do in it.
struct Episode {
  // Played once, before the moves. An empty one starts from whatever the episode before has left.
  Script opening;
  std::vector<std::pair<Command, Command>> commands;  // from the first to the second
  std::vector<Record> records = {};
  // Raises the chance of a gesture in AnyMove from one in five to one in two.
  bool is_mouse_work = false;
};

Load AnyLoad(Dice& dice) { return {SeriesName(dice.Between(0, kSeriesCount - 1)), dice.OneIn(3)}; }

// With both button bits in the keys it is the middle button that goes down and up; AnyGesture
// relies on this when it adds kLeftButton to its own keys. The release carries no keys.
Script Drag(Point from, Point to, std::uint32_t keys = kLeftButton) {
  const bool middle = keys & kMiddleButton;
  return {Post{middle ? WM_MBUTTONDOWN : WM_LBUTTONDOWN, keys, from}, kDragPause,
          Post{WM_MOUSEMOVE, keys, to}, Post{middle ? WM_MBUTTONUP : WM_LBUTTONUP, 0, to}};
}

// A click on the first view shows its lines in the second, where a drag turns them.
Script Oblique(Dice& dice) {
  Script script{Post{kMprPositionTool}, Post{kMprShowAll}, CatchUp{}};
  std::array views{Point{40, 30}, Point{120, 30}, Point{40, 100}};
  // The rotation lets any of the three points be the clicked one. Rotated by one place, the click
  // falls on 120|30 and the grip on 40|100 or 40|30, so the grip is never the point that was
  // clicked.
  std::ranges::rotate(views, views.begin() + dice.Between(0, 2));
  script += Drag(views[0], views[0]);
  script += {CatchUp{}, Post{kSetMouseTool, 0, MouseTool::kMprTurnLine}};
  const Point grip = views[dice.Between(1, 2)];
  return script += Drag(grip, AnyPoint(dice));
}

// The second viewer sends its pictures to the first.
Script Fusion(Dice& dice, bool of_volumes) {
  // The steps before ChangeViewer set up the viewer that receives, those after it the one that
  // sends. The turn is not given back, so the moves that follow begin at the sender.
  return {Post{kMprFusionPartner, true, of_volumes ? Place::kPartnersInbox : Parameter{}},
          Post{of_volumes ? kMprFusionWindow : kSetFusionWindow, 0, Place::kSecondary},
          Post{kSetPartner, Place::kPartnersInbox, 0},
          ChangeViewer{},
          RandomRecord(dice, Record::kPalette),
          Post{kMprMode, 0, of_volumes},
          Post{kSetPartner, Place::kPartnersInbox, Place::kSecondary},
          Post{kRedraw}};
}

Episode AnyEpisode(Dice& dice) {
  const Post to_partner{kSetPartner, Place::kPartnersInbox, 0};
  // The whole table is built on each call, and the entries that are not picked draw from the dice
  // too.
  const Episode episodes[] = {
      // The view, and paging.
      {{},
       {{kZoom, kShowImage}, {kFitAll, kTrueSizeMode}, {kSetLayout, kSetLayout}, {kReset, kSetMouseTool}}},
      // Marks, subsets and own views.
      {{Post{kSetLayout, 0, Size{2, 2}}, Post{kToggleMark, 0, AnyPoint(dice)}},
       {{kSubsetOn, kClearOwnViews}, {kSubsetOn, kToggleOwnView}, {kZoom, kShowImage}}},
      // Presentation states and masks.
      {{Load{dice.Pick({kWithStates, kMasked})},
        Post{kSetMouseTool, 0, dice.Pick({MouseTool::kMaskWeight, MouseTool::kSharpen})}},
       {{kListStates, kSelectVoi}, {kShowOverlays, kApplyDisplayedArea}, {kZoom, kShowImage}}},
      // Measuring, in either mode.
      {{dice.Pick({Post{kSetLayout, 0, Size{1, 1}}, Post{kMprShowAll}, Post{kMprMode, 0, true}}),
        Post{kMeasurementMode, 0, true}, RandomCommand(dice, kSetMeasurementType)},
       {{kSetMeasurementType, kSetMeasurementType},
        {kSetMeasurementType, kShowMeasurements},
        {kKeepMeasurementType, kSendMeasurementText}},
       {Record::kMeasurementText, Record::kCalibration, Record::kStatistics},
       true},
      // The lens.
      {{Post{kMagnifierMode, 0, true}},
       {{kLensZoom, kLensFollows}, {kSetMouseTool, kSetMouseTool}},
       {},
       true},
      // MPR.
      {Oblique(dice),
       {{kMprFusionTool, kMprPartnerHover},
        {kMprInvert, kMprFit},
        {kMprShowAxial, kMprShowAll},
        {kMprSnapshot, kMprSnapshot}},
       {Record::kStackCreation, Record::kTriangulationPoint},
       true},
      // The navigation view.
      {{Post{kMprPointTool}, Post{kOpenNavigation, 0, Place::kSecondary}},
       {{kOpenNavigation, kNavigationInvert}, {kMprSlabMiddle, kMprWindowTool}}},
      // Tandem and reference lines.
      {{Load{dice.Pick({kWithStates, kWithStates, kAxial})}, to_partner, ChangeViewer{}, to_partner,
        Post{kSendPlanes, 0, Place::kPartnersInbox}, ChangeViewer{}, Lead{}},
       {{kSendView, kLinkedPlane}, {kZoom, kShowImage}},
       {Record::kViewState, Record::kPlanes, Record::kTandem}},
      // Images that are not loaded yet.
      {{Post{kHoldLoading}, CatchUp{}, AnyLoad(dice)},
       {{kHoldLoading, kResumeLoading}, {kNextImage, kShowImage}, {kListStates, kSelectVoi}}},
      // Fusion, of images and of volumes.
      {Fusion(dice, false),
       {{kZoom, kShowImage}, {kSetLayout, kSetLayout}},
       {Record::kCellPicture, Record::kPalette}},
      {Fusion(dice, true),
       {{kMprFusionTool, kMprPartnerHover}, {kMprRenew, kPartnerZoom}},
       {Record::kMprCellPicture, Record::kVolumeBox, Record::kSpacings, Record::kMprHover}},
      // Exports.
      {{},
       {{kPrintMatrix, kResize}, {kCancelJob, kCapture}, {kMprSnapshot, kCancelStackCreation}},
       {Record::kPrintPaper, Record::kVideo, Record::kPrintRange, Record::kPrintMarked, Record::kPrintScreen,
        Record::kStackCreation}},
  };
  return dice.Pick(episodes);
}

// Works on enumerators by their values, with both ends included, so a gap in the numbering can
// yield a value without a name.
template <typename Number>
Number Between(Dice& dice, Number first, Number last) {
  return Number(dice.Between(static_cast<std::int32_t>(first), static_cast<std::int32_t>(last)));
}

Script AnyGesture(Dice& dice) {
  const Point from = AnyPoint(dice), to = AnyPoint(dice);
  const std::uint32_t keys = dice.Pick({0u, 0u, 0u, kControlKey, kMiddleButton});
  // The turn of the wheel stands in the high word, from three steps one way to three the other,
  // and may be zero.
  const std::uint32_t wheel = PackWords(keys, kWheelStep * dice.Between(-3, 3));
  return dice.Pick<Script>({
      Drag(from, to, kLeftButton | keys),
      {Post{WM_LBUTTONDOWN, keys, from}, Post{WM_MOUSEMOVE, kLeftButton, to}, Post{WM_LBUTTONUP, 0, to}},
      {Post{WM_MOUSEMOVE, 0, from}},
      {Post{WM_LBUTTONDOWN, keys, from}, Post{WM_LBUTTONUP, 0, from}},
      {Post{WM_MOUSEWHEEL, wheel, from}},
      {Post{Between(dice, WM_MOUSEMOVE, WM_MOUSEWHEEL), dice.OneIn(2) ? AnyNumber(dice) : keys, from}},
  });
}

// Also one that has no meaning.
Command AnyCommand(Dice& dice) {
  // Both ranges begin at the same command, so what lies in the shorter one comes up more often.
  if (!dice.OneIn(8)) return Between(dice, kPrintMatrix, dice.Pick({kPartnerZoom, kCancelStackCreation}));
  return dice.Pick({kHoldLoading, kResumeLoading, kPauseNotices, kResumeNotices, kLinkedImageSet, kViewTaken,
                    kFollowPartner, kImageTried, kReady, kSpare, Command{dice.Bits()}});
}

Step AnyUpheaval(Dice& dice) {
  return dice.Pick<Step>({AnyLoad(dice), Reopen{}, ColourDepth{dice.Pick({8, 24, 24})}, Resize{AnySize(dice)},
                          Resize{kViewSize}, Ask{dice.Between(-1, 6), dice.Between(-1, 4)}, ChangeViewer{},
                          ChangeViewer{},
                          RandomRecord(dice, Between(dice, Record::kPrintPaper, Record::kStackCreation))});
}

// Each chance applies to what the lines above it have let through. An upheaval comes in 1/16 of
// 7/8, about one move in eighteen, and about three quarters of the moves get as far as the
// gestures.
Script AnyMove(Dice& dice, const Episode& episode) {
  if (dice.OneIn(8)) return {RandomCommand(dice, AnyCommand(dice))};
  if (dice.OneIn(16)) return {AnyUpheaval(dice)};
  if (dice.OneIn(12)) return {Replay{dice.Bits()}};
  if (dice.OneIn(episode.is_mouse_work ? 2 : 5)) return AnyGesture(dice);
  if (!episode.records.empty() && dice.OneIn(3)) return {RandomRecord(dice, dice.Pick(episode.records))};
  const auto [first, last] = dice.Pick(episode.commands);
  return {RandomCommand(dice, Between(dice, first, last))};
}

}  // namespace

Script RandomScript(std::uint32_t seed) {
  Dice dice(seed);
  // The second viewer has the turn when the episodes begin.
  Script script{AnyLoad(dice), ChangeViewer{}, AnyLoad(dice)};
  // In a burst the engine passes over much that it does when each step has its time.
  const std::int32_t burst = dice.Pick({1, 4, 40});
  for (std::int32_t count = 0; count < kEpisodes; ++count) {
    // The opening of the aside is never played, so its commands meet an engine that was not
    // prepared for them.
    const Episode episode = AnyEpisode(dice), aside = AnyEpisode(dice);
    // Half of the time the modes of an earlier episode are left as they are and mix with the new
    // one.
    if (dice.OneIn(2)) script += {Post{kMeasurementMode, 0, false}, Post{kMagnifierMode, 0, false}};
    if (dice.OneIn(4)) script += {Post{kResumeNotices}, Post{kAttach, 0, Place::kView}, Resize{kViewSize}};
    script += episode.opening;
    for (std::int32_t moves = dice.Between(3, 50); moves > 0; --moves) {
      script += AnyMove(dice, dice.OneIn(4) ? aside : episode);
      // With 1 a catch-up follows each move, with 40 only about one move in forty.
      if (dice.OneIn(burst)) script.emplace_back(CatchUp{});
    }
  }
  return script;
}

}  // namespace random_host
