#include "listener/window_commands.h"

#include "listener/stack_axes.h"

namespace NUV_image {
namespace {

using platform::PostToWindow;
using platform::SendCopyData;

// The records of an image stand newest first, behind the one that shows it as it was acquired.
constexpr std::int32_t kNewestState = 1;
constexpr std::int32_t kLeastSlicesForMpr = 3;

}  // namespace

bool WindowCommands::Handle(const Input& input) {
  switch (input.command()) {
    case Command::kDropWindow:
      engine_.SetWindow(0);
      return true;
    case Command::kAttach:
      Attach(input.window());
      return true;
    case Command::kListStates:
      ListStates(input.value());
      return true;
    case Command::kSelectState:
      if (!SelectState(input.value())) return true;
      LetOthersTakeState();
      ShowSelectedState();
      return true;
    case Command::kListVois:
      ListVois(input.value(), input.first_window());
      return true;
    case Command::kSelectVoi:
      SelectVoi(input.value());
      return true;
    case Command::kShowInformation:
      engine_.cells().PostDicomInfoLayer(input.on());
      return true;
    default:
      return false;
  }
}

void WindowCommands::Attach(platform::WindowHandle window) {
  if (window && !platform::IsWindow(window)) return;
  module_.SetNotificationWindow(window);
  engine_.SetWindow(window);
  if (!window) return;

  PostToWindow(window, Notice::kImageCount, 0, image_view_.GetImageCount());
  modes_.AbandonMpr();
  module_.ForgetChoices();
  image_view_.BeginAnew();
  for (std::int32_t index = 0; index < engine_.images().GetCount(); ++index)
    engine_.images().GetInstance(index).GetPresentationStateProperty().SetMode(kNewestState);
  SelectState(kNewestState) ? ShowSelectedState() : image_view_.Handle({Command::kRedraw});
  PostToWindow(window, Notice::kCurrentImage, ShownImage(), CurrentIndex());
  DescribeImageSet(window);
  image_view_.mouse().Reload();  // waits for the engine, which has notices of its own
  PostToWindow(window, Notice::kAttached);
}

void WindowCommands::DescribeImageSet(platform::WindowHandle window) {
  const bool allows_mpr = module_.IsVolume() && module_.GetImageCount() >= kLeastSlicesForMpr;
  PostToWindow(window, Notice::kMprAllowed, 0, allows_mpr);
  PostToWindow(window, Notice::kFrameRate, 0, module_.GetFrameInterval());
  engine_.draw().PostViewStateReport();

  ImageSetNameRecord name{};
  module_.GetSOPClassUID().copy(name.sop_class_uid, sizeof name.sop_class_uid - 1);
  SendCopyData(window, Record::kImageSetName, platform::BytesOf(name));
  if (allows_mpr) TellStackAxis(window, engine_.images());
}

void WindowCommands::ListStates(std::int32_t index) {
  const std::int32_t image = image_view_.MappedIndex(index);
  const std::string labels = module_.GetPresentationStateLabels(image);
  if (labels.empty()) return;
  SendCopyData(engine_.GetWindow(), Record::kStateLabels, platform::AsBytes(labels));
  PostToWindow(engine_.GetWindow(), Notice::kStateSelected, 0, module_.GetPresentationStateIndex(image));
}

bool WindowCommands::SelectState(std::int32_t state) {
  image_view_.mouse().Reload();  // waits for the engine, which may still be drawing with the old state
  const std::int32_t image = ShownImage();
  module_.SelectPresentationState(image, state < 0 ? module_.GetPresentationStateIndex(image) : state);
  const std::int32_t selected = module_.GetPresentationStateIndex(image);
  if (selected < 0) return false;

  module_.SelectVOI(image, 0);
  if (selected > 0)
    engine_.images().GetInstance(CurrentIndex()).GetPresentationStateProperty().SetMode(selected);
  PostToWindow(engine_.GetWindow(), Notice::kStateSelected, 0, selected);
  return true;
}

void WindowCommands::ShowSelectedState() {
  engine_.presentation().PostWindowFromPixelRange(CurrentIndex());
  image_view_.ApplyDisplayedArea(CurrentIndex());
}

void WindowCommands::LetOthersTakeState() {
  if (KeepsOwnView()) return;
  module_.SetChosenVOI(0);
  module_.SetVOIsOff(false);
  // An image that has nothing to choose from has no say over the state of the others.
  const std::int32_t image = ShownImage();
  const CurrentState shown = module_.StateOf(image);
  if (shown && shown.image().Records.size() > 1) module_.SetChosenState({image, shown.image().ActiveIndex});
}

void WindowCommands::ListVois(std::int32_t index, platform::WindowHandle target) {
  const std::int32_t image = image_view_.MappedIndex(index);
  const std::u16string labels = module_.GetVOILutList(image);
  if (!labels.empty()) SendCopyData(target, Record::kVoiLabels, platform::BytesOfAll(labels));
  PostToWindow(target, Notice::kVoiSelected, module_.IsVOIShown(image), module_.GetVOIIndex(image));
}

void WindowCommands::SelectVoi(std::int32_t voi) {
  image_view_.mouse().Reload();
  module_.SelectVOI(ShownImage(), voi);
  if (const std::int32_t selected = module_.GetVOIIndex(ShownImage()); selected >= 0 && !KeepsOwnView()) {
    module_.SetChosenVOI(selected);
    module_.SetVOIsOff(false);
  }
  engine_.presentation().PostWindowFromPixelRange(CurrentIndex());
  image_view_.Handle({Command::kRedraw});
  image_view_.mouse().Reload();
}

}  // namespace NUV_image
