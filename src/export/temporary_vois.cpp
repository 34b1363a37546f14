/*
 * Switches the VOI items of the images one way in the constructor and back in the destructor,
 * working from the presentation states and the list of changed images noted in between.
 */
#include "export/temporary_vois.h"

namespace NUV_image {

TemporaryVois::TemporaryVois(TgbImageInstanceModule& module, Vois vois)
    : module_(module), on_(vois == Vois::kRestored) {
  for (std::int32_t image = 0; image < module.GetImageCount(); ++image) {
    states_.push_back(module.GetPresentationStateIndex(image));
    if (module.HasShownVOI(image) == on_) continue;
    changed_.push_back(image);
    if (!on_ || module.GetExistedVOILuts().GetAt(image)) Switch(image, on_);
  }
}

TemporaryVois::~TemporaryVois() {
  for (std::int32_t image = 0; image < std::ssize(states_); ++image) {
    if (module_.GetPresentationStateIndex(image) != states_[image])
      module_.SelectPresentationState(image, states_[image]);
  }
  // Comes after the states, so that the switches have the last word.
  for (const std::int32_t image : changed_) Switch(image, !on_);
}

}  // namespace NUV_image
