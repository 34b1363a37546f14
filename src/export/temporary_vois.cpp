#include "export/temporary_vois.h"

namespace NUV_image {

TemporaryVois::TemporaryVois(TgbImageInstanceModule& module, Vois vois)
    : module_(module), on_(vois == Vois::kRestored) {
  for (std::int32_t image = 0; image < module.GetImageCount(); ++image) {
    if (module.HasShownVOI(image) == on_) continue;
    changed_.push_back(image);
    if (!on_ || module.GetExistedVOILuts().GetAt(image)) Switch(image, on_);
  }
}

TemporaryVois::~TemporaryVois() {
  for (const std::int32_t image : changed_) Switch(image, !on_);
}

}  // namespace NUV_image
