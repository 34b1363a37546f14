#include "stack/images/image_record.h"

#include "stack/images/object_identity.h"

namespace ndl {

const TanDICOMImageView& TanDICOMInstanceStackImage::view() const {
  static const TanDICOMImageView unknown;
  return complete_ ? view_ : unknown;
}

const std::string& TanDICOMInstanceStackImage::sopClassUID() const {
  static const std::string kNone;
  const auto& identity = pixelData().objectIdentity;
  return identity ? identity->sopClassUID() : kNone;
}

const std::string& TanDICOMInstanceStackImage::sopInstanceUID() const {
  static const std::string kNone;
  const auto& identity = pixelData().objectIdentity;
  return identity ? identity->sopInstanceUID() : kNone;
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
