/*
 * Two guards that switch VOI items on or off while they live, each noting the images it met in the
 * other state and going back through that list at its end.
 */
#include "export/restored_vois.h"

namespace NUV_image {

RestoredVois::RestoredVois(TgbImageInstanceModule& module) : module_(module) {
  for (std::int32_t index = 0; index < module.GetImageCount(); ++index) {
    if (module.HasShownVOI(index)) continue;
    were_off_.push_back(index);
    if (module.GetExistedVOILuts().GetAt(index)) module.EnableVOI(index);
  }
}

RestoredVois::~RestoredVois() {
  for (const std::int32_t index : were_off_) {
    // Some of the noted images may have no VOI to show, and these are passed over.
    if (module_.HasShownVOI(index)) module_.DisableVOI(index);
  }
}

SuspendedVois::SuspendedVois(TgbImageInstanceModule& module) : module_(module) {
  for (std::int32_t index = 0; index < module.GetImageCount(); ++index) {
    if (!module.HasShownVOI(index)) continue;
    were_on_.push_back(index);
    module.DisableVOI(index);
  }
}

SuspendedVois::~SuspendedVois() {
  for (const std::int32_t index : were_on_) module_.EnableVOI(index);
}

}  // namespace NUV_image
