/*
 * Maps samples through a window onto the output range, or mirrors them within it. The inversion
 * relies on the greys that the windowing records.
 */
#include "export/pixels/window_level.h"

namespace NUV_image {

bool TgbWindowLevelLimitation::Apply(Picture& picture, const GreyWindow& window) const {
  const double low = window.low(), width = window.width;
  if (width == 0) return false;
  const std::int32_t black = Black(picture.layout());
  const std::int32_t steps = (1 << (picture.layout().bits_allocated == 8 ? 8 : bits_stored)) - 1;
  // Zero for a backwards window, which pins each sample to black.
  const double reach = std::max(width, 0.0);
  // The products stay below 2^48, so the quotient is cut as that of integers would be.
  picture.VisitSamples([=](auto samples) {
    for (auto& sample : samples) {
      sample =
          black + static_cast<std::int32_t>(std::min(std::max(sample - low, 0.0), reach) * steps / width);
    }
  });
  // Only after the visit, since this may change the sign by which the samples are read.
  picture.SetGreys({black, black + steps});
  return true;
}

void TgbImageOnScreenInversion::Apply(Picture& picture) {
  picture.VisitSamples([sum = picture.greys().minimum + picture.greys().maximum](auto samples) {
    for (auto& sample : samples) sample = sum - sample;
  });
}

}  // namespace NUV_image
