/*
 * Gives access to the frame and the aspect of the image it stands for, and carries view settings
 * over to another instance. Zoom, pan, fit and orientation are copied only where this instance
 * shares them, while inversion and blend are copied regardless. The window depends on the target's
 * own image.
 */
#include "display/instance/image_instance.h"

#include "stack/instance_stack.h"

namespace NUV_image {

ndl::FrameHandle TgbImageInstance::GetStackImage() const {
  const bool exists = image_index_ >= 0 && image_index_ < module_->GetImageCount();
  return exists ? image_set_.AcquireFrame(image_index_) : nullptr;
}

double TgbImageInstance::GetPixelAspect() const {
  const double own = image_set_.GetImage(image_index_).pixelData().format.pixelAspectRatio;
  return own > 0 ? own : module_->GetPixelAspect();
}

NUV_image_com::IVisualDicomInfo* TgbImageInstance::GetInformation() const {
  return image_set_.imageSet().visualInfoSet().FindLoaded(image_index_);
}

void TgbImageInstance::SetKeepsOwnView(bool on) {
  keeps_own_view_ = on;
  if (!on) module_->GetPaletteStorage().SetFrameIndex(image_index_);
}

void TgbImageInstance::CopyViewSettingsTo(TgbImageInstance& target) const {
  ViewSettings& copy = target.view();
  if (state_property_.IsGeometryShared()) {
    copy.zoom = view().zoom;
    copy.pan = view().pan;
    copy.fits_cell = view().fits_cell;
  }
  if (state_property_.IsOrientationShared()) copy.orientation = view().orientation;
  // The flags are copied even where they are off, so afterwards both instances share the same
  // things.
  target.state_property_.SetGeometryShared(state_property_.IsGeometryShared());
  target.state_property_.SetOrientationShared(state_property_.IsOrientationShared());
  CopyWindowTo(target);
  copy.inverted = view().inverted;
  copy.subtraction.blend = view().subtraction.blend;
}

void TgbImageInstance::CopyWindowTo(TgbImageInstance& target) const {
  TgbImageInstanceModule& module = target.GetModule();
  const std::int32_t image = target.image_index_;
  // This instance's window itself is never copied. A window chosen for the target's image comes
  // first, and only then does the automatic setting come from here. Otherwise the image's VOI
  // decides, and with a negative index the target keeps what it has.
  if (const auto chosen = module.GetChosenWindow(image)) {
    target.view().window = *chosen;
    target.view().auto_window = view().auto_window;
  } else if (image >= 0) {
    // The image may be decoded between the two questions: an automatic window then finds its VOI item.
    target.view().auto_window = !module.HasShownVOI(image);
    target.view().window = module.GetVOIWindow(image);
  }
}

}  // namespace NUV_image
