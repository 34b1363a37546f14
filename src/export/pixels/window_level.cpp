#include "export/pixels/window_level.h"

#include <limits>

namespace NUV_image {

bool TgbWindowLevelLimitation::Apply(Picture& picture, ValueRange& window) const {
  const double low = window.minimum, width = window.maximum - low;
  if (width == 0) return false;
  const std::int32_t black = Black(picture.layout());
  const double steps = (1 << (picture.layout().bits_allocated == 8 ? 8 : bits_stored)) - 1;
  const double reach = std::max(width, 0.0);
  // The products stay below 2^48, so the quotient is cut as that of integers would be.
  picture.VisitSamples([=](auto samples) {
    for (auto& sample : samples) {
      sample =
          black + static_cast<std::int32_t>(std::min(std::max(sample - low, 0.0), reach) * steps / width);
    }
  });
  picture.SetSigned(black < 0);
  window = FindPixelValueRange(picture);
  return true;
}

void TgbImageOnScreenInversion::Apply(Picture& picture, ValueRange range) {
  picture.VisitSamples([sum = range.minimum + range.maximum](auto samples) {
    for (auto& sample : samples) sample = sum - sample;
  });
}

ValueRange FindPixelValueRange(Picture& picture) {
  return picture.VisitSamples([]<typename Sample>(std::span<Sample> samples) {
    Sample least = std::numeric_limits<Sample>::max(), greatest = std::numeric_limits<Sample>::min();
    for (const Sample sample : samples) {
      least = std::min(least, sample);
      greatest = std::max(greatest, sample);
    }
    return ValueRange{least, greatest};
  });
}

}  // namespace NUV_image
