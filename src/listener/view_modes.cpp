#include "listener/view_modes.h"

#include <utility>

#include "listener/mpr/matching_states.h"
#include "stack/instance_stack.h"

namespace NUV_image {
namespace {

// False when the viewer closes first.
bool AwaitAllImages(ndl::TanDICOMInstanceStack& image_set) {
  for (std::int32_t index = 0; index < image_set.GetImageCount(); ++index) {
    if (platform::PeekMessage(platform::WM_QUIT)) return false;
    image_set.WaitWhileQueued(index);
  }
  return true;
}

bool ShowsVoiTable(const CurrentState& state) {
  return state.ShownVOI() && state.ShownVOI()->GetKind() == ndl::LUTKind::kTable;
}

}  // namespace

void ViewModes::Select(const Input& input) {
  const bool wants_mpr = ChoosesMpr(input.command(), input.value()).value_or(is_mpr_);
  if (wants_mpr != is_mpr_) wants_mpr ? EnterMpr() : LeaveMpr();
}

void ViewModes::Dispatch(const Input& input) {
  if (mpr_view_.HandleAlways(input)) return;
  if (!is_mpr_) return image_view_.Handle(input);
  KeepLines(input);
  mpr_view_.Handle(input);
}

void ViewModes::KeepLines(const Input& input) {
  switch (input.command()) {
    case Command::kLinkedImageSet:
      // It ends the lines of the partner's images, but not what that is to hear of ours.
      if (missed_lines_ && missed_lines_->command() == Command::kSendPlanes) return;
      break;
    case Command::kSendPlanes:
      if (!input.window()) module_.SetPlaneDataLinked(false);
      break;
    case Command::kLinkedPlane:
      module_.SetPlaneDataLinked(false);
      break;
    default:
      return;
  }
  missed_lines_ = {input.number, input.wparam, input.lparam};  // what it carried has been taken already
}

void ViewModes::ForgetPartner() {
  TgbMPRMouseHandler& planes = mpr_view_.mouse();
  if (!mpr_view_.ForgetPartner() || !is_mpr_) return;
  planes.PlaceSlabs();
  if (planes.HasFittingZoom()) planes.Fit();
}

void ViewModes::EnterMpr() {
  is_mpr_ = true;
  missed_lines_.reset();
  if (!AwaitAllImages(*engine_.images().GetImageSet())) {
    is_mpr_ = false;
    return;
  }
  image_view_.CancelDrag();
  image_view_.Handle({Command::kImageTried});  // it won't hear of those that have come meanwhile
  TgbMouseHandler& images = image_view_.mouse();
  images.Reload();
  const std::int32_t shown = image_view_.MappedIndex(image_view_.current_index());
  const std::int32_t model = MatchPresentationStates(engine_.images(), shown);
  // The planes are cut from values that no VOI table has changed.
  values_differ_ = ShowsVoiTable(module_.StateOf(model));
  engine_.draw().PostLutViewsOff(/*for_good=*/false);
  const bool fits = engine_.draw().QueryView().value_or(ViewSettings{}).fits_cell;
  const GreyWindow all_values = mpr_view_.SetUpValueRange();
  // An image that can't be read has no window but one that was chosen for all.
  const bool has_window = !values_differ_ && (model == shown || module_.GetChosenWindow(shown));
  const GreyWindow window = has_window ? images.GetWindow() : all_values;

  while (platform::TakeMessage(Command::kFittingZoom)) continue;  // of planes that are gone
  TgbMPRMouseHandler& planes = mpr_view_.mouse();
  const bool takes_view = !std::exchange(was_mpr_before_, true) || module_.GetMPRSynchronize();
  planes.SetWindow(takes_view ? window : planes.GetWindow(), /*announce=*/true, /*draw=*/false);
  first_window_ = planes.GetWindow();
  if (takes_view) planes.TakeOver(images.zoom());
  first_zoom_ = planes.GetZoom();
  planes.PlaceSlabs();  // a partner may have left meanwhile
  if (fits) planes.Fit();
  planes.SaveState();
  PointToolsAt(engine_.mpr().control());
}

void ViewModes::AbandonMpr() {
  if (!is_mpr_.exchange(false)) return;
  mpr_view_.CancelDrag();
  PointToolsAt(nullptr);
  engine_.mpr().Release();
  engine_.draw().PostLutViewsBack();
  engine_.cells().SetMatrix(1, 1, false);
  engine_.cells().SetPresentationScale(1);
}

void ViewModes::PointToolsAt(TgbDrawMPRControl* views) {
  engine_.magnifier().SetSource(views);
  engine_.measurement().SetSource(views);
}

void ViewModes::LeaveMpr() {
  AbandonMpr();
  TgbMouseHandler& images = image_view_.mouse();
  if (missed_lines_) image_view_.Handle({Command::kLinkedImageSet});  // none of those before may stay
  image_view_.Handle(
      {Command::kSetLayout, 0, platform::PackWords(image_view_.columns(), image_view_.rows())});
  if (missed_lines_) image_view_.Handle(*missed_lines_);
  if (module_.GetMPRSynchronize()) {
    // One that the planes began with isn't a choice for all images.
    const GreyWindow window = mpr_view_.mouse().GetWindow();
    if (!values_differ_ && window != first_window_) images.SetWindow(window);
    images.Reload();  // or the window would give way to the zoom
    if (mpr_view_.mouse().HasFittingZoom()) return image_view_.Handle({Command::kFitAll});
    if (mpr_view_.mouse().GetZoom() != first_zoom_) images.TakeOver(mpr_view_.mouse().zoom());
    image_view_.Refresh();
  }
}

}  // namespace NUV_image
