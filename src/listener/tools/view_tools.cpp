#include "listener/tools/view_tools.h"

#include <algorithm>
#include <utility>

namespace NUV_image {
namespace {

using enum Command;

// The commands that paint the view, from the first of each pair to the second.
constexpr std::pair<Command, Command> kPainting[] = {
    {kRepaint, kReset},
    {kRedraw, kRedraw},
    {kShowOverlays, kSetFusionWindow},
    {kLinkedPlane, kLinkedPlane},
    {kFollowPartner, kFittingZoom},
    {kCapture, kCapture},
    {kZoom, kShowImage},
    {kSubsetOn, kClearOwnViews},
    {kMprFusionWindow, kMprFusionWindow},
    {kMprWindow, kMprSlabMaximum},
    {kSelectState, kSelectState},
    {kSelectVoi, kSelectVoi},
    {kShowInformation, kMprRenew},
    {kPartnerSpacingX, kPartnerSpacingX},
    {kPartnerZoom, kPartnerZoom},
    {kTriangulationPoint, kTriangulationPoint},
    {kMprInvert, kMprInvert},
    {kMprFit, kMprFit},
    {kMprShowAxial, kMprShowAll},
};

bool PaintsView(const Input& input) {
  if (input.IsWindowMessage())
    return IsRelease(input) || input.number == platform::WM_MOUSEWHEEL ||
           input.number == platform::WM_LBUTTONDBLCLK;
  return std::ranges::any_of(kPainting, [&](const auto& range) {
    return input.command() >= range.first && input.command() <= range.second;
  });
}

}  // namespace

bool ViewTools::Handle(const Input& input) {
  if (input.IsWindowMessage()) return HandleMouse(input);
  switch (input.command()) {
    case kMagnifierMode:
      SwitchLens(input.on());
      return true;
    case kMeasurementMode:
      SwitchMeasuring(input.on(), input.first_value() != 0);
      return true;
    case kSendLens:
      platform::SendCopyData(input.window(), Record::kLens, platform::BytesOf(engine_.magnifier().asked()));
      return true;
    default:
      if (HasLens() && magnifier_.HandleCommand(input)) return true;
      if (!measurement_.HandleCommand(input)) return is_measuring_ && input.command() == kSetMouseTool;
      if (HasLens()) engine_.magnifier().Refresh();
      return true;
  }
}

bool ViewTools::HandleMouse(const Input& input) {
  using namespace platform;
  const bool is_for_view = view_drags_ || !(HasLens() || is_measuring_) || input.number == WM_MOUSEWHEEL ||
                           input.number == WM_MBUTTONDOWN || (HasLens() && input.number == WM_LBUTTONDBLCLK);
  if (!is_for_view) {
    HasLens() ? magnifier_.HandleMouse(input) : measurement_.HandleMouse(input);
    return true;
  }
  if (ButtonsOfPress(input)) view_drags_ = true;
  if (IsRelease(input)) view_drags_ = false;
  // The view may have taken the mouse in the middle of a tool's drag.
  if (input.number == WM_LBUTTONUP) {
    magnifier_.EndDrag();
    measurement_.HandleMouse(input);
  }
  return false;
}

void ViewTools::AfterView(const Input& input) {
  if (HasLens() && PaintsView(input)) engine_.magnifier().Refresh();
}

void ViewTools::SwitchLens(bool on) {
  engine_.magnifier().SetEnabled(on);
  magnifier_.EndDrag();
  if (on) is_measuring_ = false;
}

void ViewTools::SwitchMeasuring(bool on, bool keep_type) {
  const bool was_measuring = std::exchange(is_measuring_, on);
  if (!on) {
    engine_.measurement().Request(measuring::Deselect{});
    return;
  }
  measurement_.Reset(keep_type && was_measuring);
  if (HasLens()) SwitchLens(false);
  engine_.measurement().Request(measuring::Report{});
}

}  // namespace NUV_image
