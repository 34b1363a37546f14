/*
 * Sorts the input of MPR mode and passes it on to the views, the mouse handler, the module and the
 * engine. Handle asks its handlers in a fixed order, and the first that knows the command ends the
 * search; HandleAlways is an entry of its own for the navigation view and for questions about the
 * volume. The branches share mouse_, with its tool, zoom and slab tracks, and module_, which holds
 * the partner's window and whether fusion is on. What a partner tells about its images goes into
 * the tracks and into partner_centre_, which later shifts the points it sends. Joining and parting
 * must reset both, or old offsets would live on.
 */
#include "listener/mpr/mpr_listener.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "listener/stack_axes.h"

namespace NUV_image {
namespace {

using components::SlabMode;

// Keeps the ends of the window apart when the images hold hardly more than one value: a minimum of
// 100 and a maximum of 101 give a range from 100 to 102.
constexpr double kLeastValueRange = 2;

constexpr std::pair<Command, SlabMode> kSlabModes[] = {
    {Command::kMprSlabMiddle, SlabMode::kMiddle},
    {Command::kMprSlabMinimum, SlabMode::kMinimum},
    {Command::kMprSlabMean, SlabMode::kMean},
    {Command::kMprSlabMaximum, SlabMode::kMaximum},
};
constexpr std::pair<Command, PlaneCode> kLargePlanes[] = {
    {Command::kMprShowAxial, PlaneCode::kAxial},
    {Command::kMprShowCoronal, PlaneCode::kCoronal},
    {Command::kMprShowSagittal, PlaneCode::kSagittal},
};
constexpr std::pair<Command, MouseTool> kTools[] = {
    {Command::kMprZoomTool, MouseTool::kMprZoom},
    {Command::kMprWindowTool, MouseTool::kMprWindow},
    {Command::kMprPanTool, MouseTool::kMprPan},
    {Command::kMprThicknessTool, MouseTool::kMprThickness},
    {Command::kMprPositionTool, MouseTool::kMprPosition},
    {Command::kMprFusionTool, MouseTool::kMprFusion},
    {Command::kMprPointTool, MouseTool::kMprPoint},
};
// Each by the view whose slab moves along that axis.
constexpr std::pair<Command, MprView> kPartnerSpacings[] = {
    {Command::kPartnerSpacingX, kSagittalView},
    {Command::kPartnerSpacingY, kCoronalView},
    {Command::kPartnerSpacingZ, kAxialView},
};
constexpr std::pair<Command, MprView> kPartnerBox[] = {
    {Command::kPartnerBoxX, kSagittalView},
    {Command::kPartnerBoxY, kCoronalView},
    {Command::kPartnerBoxZ, kAxialView},
};
constexpr std::pair<Command, MprView> kPartnerAxes[] = {
    {Command::kPartnerAxisX, kSagittalView},
    {Command::kPartnerAxisY, kCoronalView},
    {Command::kPartnerAxisZ, kAxialView},
};

// Gives what the table pairs with the input's command, or nothing when the command isn't in it, so
// that a caller can test and use the result in one `if`.
template <typename T, std::size_t kSize>
std::optional<T> Find(const std::pair<Command, T> (&table)[kSize], const Input& input) {
  const auto found = std::ranges::find(table, input.command(), &std::pair<Command, T>::first);
  return found == std::end(table) ? std::nullopt : std::optional(found->second);
}

}  // namespace

// Window messages leave at once, so that everything after them can be looked up by its command.
void TgbMPROperationListener::Handle(const Input& input) {
  if (input.IsWindowMessage()) return HandleMouse(input);
  if (const auto plane = Find(kLargePlanes, input)) return ShowLarge(*plane);
  if (const auto mode = Find(kSlabModes, input)) {
    views_.SetSlabMode(*mode, input.window());
    return;
  }
  // The chain stops at the first handler that answers true. The partner's commands come last and
  // give no answer: one that is unknown there too is dropped.
  if (!HandleViewCommand(input) && !HandleToolCommand(input)) HandlePartnerCommand(input);
}

// The answer tells the caller whether the command is used up, so a case must return true even when
// it chooses to do nothing.
bool TgbMPROperationListener::HandleAlways(const Input& input) {
  TgbEngineMPRNavigationObject& navigation = engine_.mpr_navigation();
  switch (input.command()) {
    case Command::kSendVolumeBox:
      SendVolumeBox(input.window(), engine_.images());
      return true;
    case Command::kSendSpacings:
      SendSpacings(input.window(), engine_.images());
      return true;
    case Command::kOpenNavigation:
      navigation.Open(input.window());
      return true;
    case Command::kNavigationRedraw:
      navigation.PostRender();
      return true;
    case Command::kNavigationResize:
      navigation.PostCellSize();
      return true;
    case Command::kNavigationAngle:
      // During a drag the angle is swallowed, yet still counts as handled.
      if (!dragging_) navigation.PostObliqueAngle(input.value());
      return true;
    case Command::kNavigationNext:
      navigation.PostNextOblique();
      return true;
    case Command::kNavigationPrevious:
      navigation.PostPreviousOblique();
      return true;
    case Command::kNavigationRepaint:
      navigation.PostPaint(/*keep_target=*/true);
      return true;
    case Command::kNavigationTarget:
      navigation.PostPaint(input.on());
      return true;
    case Command::kNavigationPick:
      navigation.PostPoint(input.point());
      return true;
    case Command::kNavigationInvert:
      navigation.PostViewOption(input.on());
      return true;
    default:
      return false;
  }
}

bool TgbMPROperationListener::HandleViewCommand(const Input& input) {
  switch (input.command()) {
    case Command::kResize:
      views_.Resize(input.rect());
      return true;
    case Command::kRedraw:
      views_.Redraw();
      return true;
    case Command::kReset:
      mouse_.RestoreState();
      return true;
    case Command::kMprRenew:
      // SetUpValueRange has to run first, as its result is the new window. SetWindow is told not
      // to draw because Redraw follows at once.
      mouse_.SetWindow(SetUpValueRange(), /*announce=*/true, /*draw=*/false);
      views_.Redraw();
      return true;
    case Command::kMprWindow:
      // The point carries two numbers, not a place: x = 400 and y = 40 make a window 400 wide
      // around 40.
      mouse_.SetWindow({.width = 1.0 * input.point().x, .centre = 1.0 * input.point().y},
                       input.first_value());
      // The last thing done was about grey values, so MayHover no longer offers lines on account
      // of an earlier wheel turn.
      lines_invite_ = false;
      return true;
    case Command::kMprInvert:
      views_.SetInverted(input.on());
      return true;
    case Command::kMprFit:
      mouse_.Fit();
      return true;
    case Command::kCapture:
      engine_.PostSecondaryCaptureStore(input.window(), input.first_size());
      return true;
    case Command::kMprShowAll:
      views_.SetLayout(kObliqueView);
      return true;
    case Command::kTriangulationPoint:
      HandlePoint(input);
      return true;
    default:
      return false;
  }
}

// Only a command from kTools changes chosen_tool_, to which drags and hovers return. The other two
// commands touch just the tool the mouse has now.
bool TgbMPROperationListener::HandleToolCommand(const Input& input) {
  if (const auto tool = Find(kTools, input)) {
    chosen_tool_ = *tool;
    mouse_.SetTool(*tool);
    if (tool == MouseTool::kMprFusion) views_.HideLines();
  } else if (input.command() == Command::kMprRestoreTool) {
    // Undoes a passing tool, such as the line turning that FollowPartnerHover sets without
    // touching chosen_tool_.
    mouse_.SetTool(chosen_tool_);
  } else if (input.command() == Command::kSetMouseTool) {
    // Relies on the MPR tools standing together in the enumeration, from kMprZoom to kMprPoint. A
    // tool outside that range is ignored, but the command still counts as handled.
    if (input.tool() >= MouseTool::kMprZoom && input.tool() <= MouseTool::kMprPoint)
      mouse_.SetTool(input.tool());
  } else {
    return false;
  }
  return true;
}

void TgbMPROperationListener::HandlePartnerCommand(const Input& input) {
  if (const auto view = Find(kPartnerSpacings, input)) {
    mouse_.tracks()[*view].SetPartnerSpacing(input.fraction());
    // Three spacings come, one for each axis. Tying this to x makes it happen once per set.
    if (view == kSagittalView) mouse_.AwaitPartnerZoom();
    return;
  }
  if (const auto view = Find(kPartnerBox, input)) {
    module_.SetFusionEnabled(false);  // the partner that sent the box blends
    // The old centres and the saved state go before the new extent is taken. The zoom isn't fitted
    // here, since one side fits for both.
    StartOver(/*fits=*/false);
    return TakePartnerExtent(*view, input);
  }
  if (const auto view = Find(kPartnerAxes, input)) {
    TakePartnerExtent(*view, input);
    const double centre = input.fraction();
    // Stores the centre and tells whether it differs from the one before. The first to come is new
    // in any case, as an empty optional equals no number.
    const bool is_new = std::exchange(partner_centre_[kViewAxes[*view].normal], centre) != centre;
    // TellVolumeAxes posts z last, so x and y are in by now. Hearing the same z centre again
    // leaves the user's zoom alone.
    if (view == kAxialView && is_new) mouse_.Fit();
    return;
  }
  switch (input.command()) {
    case Command::kFittingZoom:
      return mouse_.TakeFittingZoom(input.fraction());
    case Command::kPartnerZoom:
      // Were each to take the other's, they would only have changed places: the one that blends has its way.
      if (!module_.IsFusionEnabled()) return mouse_.TakeFittingZoom(input.fraction());
      platform::PostToWindow(module_.GetCellRecordsWindow(), Notice::kPartnerZoom, 0,
                             ToFixedPoint(mouse_.zoom().taken()));
      return;
    case Command::kMprPartnerHover:
      return FollowPartnerHover(input);
    case Command::kMprFusionPartner:
      return SetFusionPartner(input.window(), input.first_value());
    default:
      break;
  }
}

// The same range becomes the default window and the limit of what the mouse can set. It is
// returned so that the caller can apply it as the current window too, as kMprRenew does.
GreyWindow TgbMPROperationListener::SetUpValueRange() {
  const double low = module_.GetStackMinimum();
  const auto range =
      GreyWindow::Between(low, std::max<double>(module_.GetStackMaximum(), low + kLeastValueRange));
  module_.SetDefaultWindow(range);
  mouse_.SetWindowLimits(range);
  return range;
}

// Which view shows a plane of the patient depends on how the images were taken, so it is looked up
// in the orientation of image 0. The casts need FindPlane to number its results as MprView does.
// If it finds none, the layout stays.
void TgbMPROperationListener::ShowLarge(PlaneCode plane) {
  const auto found = TgbViewImageOrientation(*engine_.images().GetImageSet(), 0).FindPlane(plane);
  if (!found) return;
  mouse_.SelectView(static_cast<MprView>(*found));  // which may leave the painting to the layout
  views_.SetLayout(static_cast<MprView>(*found));
}

// Tells three cases apart by the object that comes along: a picked point is moved to, an exchange
// that follows picks is dealt with now, and the rest says who is to hear of later picks. A
// dynamic_cast of a null pointer gives null, so a command without an object gets to the last case,
// where the window and wparam stand in for the exchange.
void TgbMPROperationListener::HandlePoint(const Input& input) {
  if (const auto* pick = dynamic_cast<const TriangulationMessage*>(input.object))
    return MoveToPoint(pick->point);
  const auto* sent = dynamic_cast<const PointExchangeMessage*>(input.object);
  if (sent && sent->follows_picks) return Exchange(sent->exchange);
  views_.FollowPicks(
      sent ? sent->exchange
           : PointExchange{.partners = {}, .receiver = input.window(), .question = input.wparam});
}

// Without a partner's point this is a question, answered with our own point and the number it was
// asked under. With one, x and y are shifted from the partner's middle to ours: centres of 120
// here and 100 there turn its x of 90 into 110. z is taken as it comes. A question other than zero
// then makes the mouse follow the point instead of moving the slabs there.
void TgbMPROperationListener::Exchange(const PointExchange& exchange) {
  if (!exchange.partners) {
    platform::SendCopyData(exchange.receiver, Record::kTriangulationPoint,
                           platform::BytesOf(mouse_.tracks().GetPoint()), exchange.question);
    return;
  }
  TgbTriangulationPoint point = *exchange.partners;
  point.x += PartnerOffset(kAxisX);
  point.y += PartnerOffset(kAxisY);
  exchange.question ? mouse_.FollowPoint(point) : MoveToPoint(point);
}

// FinishSlabChange puts off the oblique view if a drag is under way.
void TgbMPROperationListener::MoveToPoint(const TgbTriangulationPoint& point) {
  mouse_.ApplyTriangulation(point);
  FinishSlabChange();
}

double TgbMPROperationListener::PartnerOffset(VolumeAxis axis) {
  // Rounded as the partner's is, so that the same volume has none.
  const double own = FromFixedPoint(ToFixedPoint(mouse_.tracks().shape().Box().centre[axis]));
  // Until the partner has told its centre, our own stands in for it and the offset is 0.
  return own - partner_centre_[axis].value_or(own);
}

// The window is stored before anything is sent to it. Fusion stays on without a partner only if
// the caller asks for that, and only a real partner makes us start over. This side fits the zoom.
void TgbMPROperationListener::SetFusionPartner(platform::WindowHandle partner, bool fuses_without) {
  module_.SetCellRecordsWindow(partner);
  SendVolumeBox(partner, engine_.images());
  SendSpacings(partner, engine_.images());
  module_.SetFusionEnabled(partner || fuses_without);
  if (partner) StartOver(/*fits=*/true);
}

// The extent is the low 32 bits of wparam, in fixed point. Along x and y it narrows the reach of
// the slabs; along z it adds blank slices instead, and the slabs are placed anew only if the
// slices changed.
void TgbMPROperationListener::TakePartnerExtent(MprView view, const Input& input) {
  const double extent = static_cast<std::uint32_t>(input.wparam) / kFixedPointOne;
  VolumeTracks& tracks = mouse_.tracks();
  if (view != kAxialView) {
    tracks.SetPartnerExtent(view, extent);
  } else if (tracks.ExtendSlices(input.fraction(), extent)) {
    mouse_.PlaceSlabs();
  }
}

// The order matters: the drag ends before the state it works on is replaced, and SaveState comes
// last so that a later reset returns to this very state, with the fitted zoom if there is one.
void TgbMPROperationListener::StartOver(bool fits) {
  CancelDrag();
  partner_centre_ = {};
  mouse_.StartOver();
  if (fits) mouse_.Fit();
  mouse_.SaveState();
}

// With the centres gone PartnerOffset gives 0 again, so points are no longer shifted. The tracks
// know whether there was a partner.
bool TgbMPROperationListener::ForgetPartner() {
  partner_centre_ = {};
  return mouse_.tracks().ForgetPartner();
}

}  // namespace NUV_image
