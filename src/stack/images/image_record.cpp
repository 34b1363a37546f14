#include "stack/images/image_record.h"

namespace ndl {

const TanDICOMImageView& TanDICOMInstanceStackImage::view() const {
  static const TanDICOMImageView unknown;
  return complete_ ? view_ : unknown;
}

const TanDICOMImageViewMeasurementRegions& TanDICOMInstanceStackImage::measurementRegions() const {
  return complete_ ? *regions_ : set_.measurementRegions;
}

bool TryGetFrameMinValue(const TanDICOMInstanceStackImage& image, std::int32_t& value) {
  const auto range = image.valueRange();
  if (range) value = range->minimum;
  return range.has_value();
}

bool TryGetFrameMaxValue(const TanDICOMInstanceStackImage& image, std::int32_t& value) {
  const auto range = image.valueRange();
  if (range) value = range->maximum;
  return range.has_value();
}

}  // namespace ndl
