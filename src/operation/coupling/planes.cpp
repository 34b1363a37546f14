#include "operation/coupling/planes.h"

#include "operation/cells/labels.h"
#include "operation/coupling/matching.h"
#include "stack/instance_stack.h"

namespace NUV_image {
namespace {

using enum EngineMessage;

void ComputeLines(TgbImageInstance& image, const StackGeometry& stack,
                  const std::vector<ImageRectangle>& planes) {
  image.GetReferenceLines().Clear();
  const auto rectangle = stack.RectangleOf(image.GetImageIndex());
  if (!rectangle) return;
  const auto add_line = [&](const ImageRectangle& plane) {
    const auto cut = ComputePlanesSegment(plane, *rectangle, stack.module().layout().size);
    if (cut) image.GetReferenceLines().AddLine({cut->from.x, cut->from.y, cut->to.x, cut->to.y});
    return cut.has_value();
  };
  const auto first = std::ranges::find_if(planes, add_line);
  if (first != planes.end())
    std::ranges::find_if(planes.rbegin(), std::make_reverse_iterator(first + 1), add_line);
}

void DrawLines(const ShownImage& shown, bool visible) {
  // Such an image has its red cross among the shapes.
  const TgbImageInstance& image = shown.image;
  if (image.GetImageStack().GetImage(image.GetImageIndex()).state() == ndl::ImageState::kNotLoaded) return;

  shown.cell.EnsureLayer(kImageLayer).Shapes().Clear();
  if (visible) DrawReferenceLines(image, image.view(), shown.cell);
}

// By so many mm, to the right and down. Either the frames are shifted or the images are, as a whole.
bool Shift(const OperationSetting& setting, TgbRealValuePoint way, bool in_frames) {
  const TgbImageInstanceModule& module = setting.module();
  const auto pixels = [=](double millimetres, double spacing) {
    return !in_frames && spacing > 0 ? millimetres / spacing : 0;
  };
  for (TgbImageInstance* image : setting.AllImages())
    image->view().shift = {pixels(way.x, module.GetColumnSpacing()), pixels(way.y, module.GetRowSpacing())};
  const TgbRealValuePoint of_frames = in_frames ? way : TgbRealValuePoint();
  return setting.images().GetImageSet()->ShiftFrames(of_frames.x, of_frames.y, in_frames);
}

}  // namespace

bool IMAGE_ENGINE_OPERATION<kTakeLinkedSet>::Execute(const OperationSetting& setting) {
  TgbLinkedImageSet* own = setting.module().GetLinkedImageSet();
  if (own) own->AssignFrom(set);
  return own;
}

bool IMAGE_ENGINE_OPERATION<kLinkedPlanes>::Execute(const OperationSetting& setting) {
  if (IsQueued(kLinkedPlanes)) return false;
  const StackGeometry stack(setting.images());
  for (const ShownImage& shown : setting.Shown()) {
    if (!planes.empty()) ComputeLines(shown.image, stack, planes);
    DrawLines(shown, setting.module().GetReferenceLinesOn());
  }
  return true;
}

template <>
bool IMAGE_ENGINE_OPERATION<kClearPlanes>::Execute(const OperationSetting& setting) {
  for (TgbImageInstance* image : setting.AllImages()) image->GetReferenceLines().Clear();
  for (const ShownImage& shown : setting.Shown()) DrawLines(shown, /*visible=*/false);
  return true;
}

bool IMAGE_ENGINE_OPERATION<kTandem>::Execute(const OperationSetting& setting) {
  const TgbTwoStacksGeometryChecker checker(setting.images());
  const ndl::TanDICOMInstanceStackImageSet& image_set = setting.images().GetImageSet()->imageSet();
  const TgbRealValuePoint way =
      setting.module().GetTandemData() && checker.IsOtherHalfOfHybrid(partner)
          ? TgbRealValuePoint{0, partner.table_height - image_set.hybridInfo().height}
          : checker.ComputeShift(partner.stack);
  return Shift(setting, way, image_set.hybridShift().IsEnabled());
}

bool LetFramesTakeShift(const OperationSetting& setting, bool on) {
  const ndl::TanHybridImageShift& frames = setting.images().GetImageSet()->imageSet().hybridShift();
  const TgbRealValuePoint images = setting.AllImages().front()->view().shift;
  return Shift(setting,
               {frames.HorizontalShift() + images.x * setting.module().GetColumnSpacing(),
                images.y * setting.module().GetRowSpacing() - frames.VerticalShift()},
               on);
}

}  // namespace NUV_image
