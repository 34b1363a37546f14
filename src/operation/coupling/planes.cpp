/*
 * Draws where a partner's planes cut our shown images, and shifts our images to meet the
 * partner's. Reference lines are kept with each image and drawn from there into the image layer of
 * its cell, so they can be hidden and shown without the planes. The shift is worked out from the
 * partner's record that the tandem message stores, and goes either to the whole stack or to each
 * image.
 */
#include "operation/coupling/planes.h"

#include "operation/cells/labels.h"
#include "operation/coupling/fusion.h"
#include "operation/coupling/matching.h"
#include "stack/instance_stack.h"

namespace NUV_image {
namespace {

using enum EngineMessage;

constexpr std::int32_t kWholeVolume = -1;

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
  // The search stops at the first plane that cuts the image, and the second one, from the back, at
  // the last. If planes 2 to 7 of ten cut it, only 2 and 7 get lines. If just one does, it isn't
  // drawn twice, because the way back ends before it.
  const auto first = std::ranges::find_if(planes, add_line);
  if (first != planes.end())
    std::ranges::find_if(planes.rbegin(), std::make_reverse_iterator(first + 1), add_line);
}

// In mm, for an image or for all as one volume.
TgbRealValuePoint WayToPartner(const OperationSetting& setting, std::int32_t image) {
  const TandemRecord& partner = setting.images().partner();
  const TgbTwoStacksGeometryChecker checker(setting.images());
  // Only the heights of the tables count here: 150 for the partner and 130 for us give 20 mm down.
  if (setting.module().GetTandemData() && checker.IsOtherHalfOfHybrid(partner)) {
    const ndl::TanDICOMInstanceStack& stack = *setting.images().GetImageSet();
    return {0, partner.table_height - stack.imageSet().hybridInfo().height};
  }
  return image == kWholeVolume ? checker.ShiftOfVolume(partner.stack)
                               : checker.ShiftOfImage(partner.stack, image);
}

void DrawLines(const ShownImage& shown, bool visible) {
  // Such an image has its red cross among the shapes.
  const TgbImageInstance& image = shown.image;
  if (image.GetImageStack().GetImage(image.GetImageIndex()).state() == ndl::ImageState::kNotLoaded) return;

  // Cleared even when nothing is drawn afterwards: that is how lines are hidden.
  shown.cell.EnsureLayer(kImageLayer).Shapes().Clear();
  if (visible) DrawReferenceLines(image, image.view(), shown.cell);
}

}  // namespace

bool IMAGE_ENGINE_OPERATION<kTakeLinkedSet>::Execute(const OperationSetting& setting) {
  TgbLinkedImageSet* own = setting.module().GetLinkedImageSet();
  if (own) own->AssignFrom(set);
  return own;
}

bool IMAGE_ENGINE_OPERATION<kLinkedPlanes>::Execute(const OperationSetting& setting) {
  // Leaves the work to the later message of this kind.
  if (IsQueued(kLinkedPlanes)) return false;
  const StackGeometry stack(setting.images());
  for (const ShownImage& shown : setting.Shown()) {
    // Without planes the lines found earlier stay, and are only drawn or hidden anew.
    if (!planes.empty()) ComputeLines(shown.image, stack, planes);
    DrawLines(shown, setting.module().GetReferenceLinesOn());
  }
  return true;
}

template <>
bool IMAGE_ENGINE_OPERATION<kClearPlanes>::Execute(const OperationSetting& setting) {
  // Images out of sight lose their lines too, or these would come back when they are shown.
  for (TgbImageInstance* image : setting.AllImages()) image->GetReferenceLines().Clear();
  for (const ShownImage& shown : setting.Shown()) DrawLines(shown, /*visible=*/false);
  return true;
}

bool IMAGE_ENGINE_OPERATION<kTandem>::Execute(const OperationSetting& setting) {
  // Has to come first, since the shifts below are computed from the stored partner.
  setting.images().SetPartner(partner);
  if (HasLeft(partner.stack)) TgbImageEngineBlendingOperation(setting).End();
  MeetPartner(setting, setting.images().GetImageSet()->imageSet().hybridShift().IsEnabled());
  return true;
}

void MeetPartner(const OperationSetting& setting, TgbImageInstance& image) {
  const auto [between_rows, between_columns] =
      image.GetImageStack().GetImage(image.GetImageIndex()).imagePlane().pixelSpacing;
  // As a volume the stack carries the shift, so that of the image becomes 0 and isn't added twice.
  const bool as_volume = setting.images().GetImageSet()->imageSet().hybridShift().IsEnabled();
  const TgbRealValuePoint way =
      as_volume ? TgbRealValuePoint() : WayToPartner(setting, image.GetImageIndex());
  const auto pixels = [](double millimetres, double spacing) {
    // 3 mm at a spacing of 0.75 are 4 pixels. Without a spacing the image stays where it is.
    return spacing > 0 ? millimetres / spacing : 0;
  };
  image.view().shift = {pixels(way.x, between_columns), pixels(way.y, between_rows)};
}

void MeetPartner(const OperationSetting& setting, bool as_volume) {
  const TgbRealValuePoint way = as_volume ? WayToPartner(setting, kWholeVolume) : TgbRealValuePoint();
  // Must be set before the loop, as each image reads from it which way of shifting is on. When
  // that isn't by volume, the stack's shift goes back to 0.
  setting.images().GetImageSet()->imageSet().hybridShift().Set(way.x, way.y, as_volume);
  for (TgbImageInstance* image : setting.AllImages()) MeetPartner(setting, *image);
}

}  // namespace NUV_image
