// What a pixel measures: the regions of an ultrasound image, or one region in millimetres over a whole image.
#pragma once

#include <cstdint>
#include <deque>
#include <string>
#include <string_view>

#include "module/attribute_reader.h"
#include "stack/images/snapshots.h"

namespace ndl {

struct TanDICOMImageViewMeasurementRegion {
  static constexpr std::uint32_t kUnset = 0xFFFFFFFF;

  // For a code of Physical Units X or Y Direction; "pixels" for one that means nothing to us.
  static std::u16string_view UnitText(std::uint16_t code);

  // An axis without a unit is in pixels, and one in pixels without a delta has the delta 1.
  void Normalize();
  bool IsValid() const;
  // Borders included.
  bool Contains(const TanDICOMImageViewMeasurementRegion& other) const;

  friend bool operator==(const TanDICOMImageViewMeasurementRegion&,
                         const TanDICOMImageViewMeasurementRegion&) = default;

  std::uint8_t flags = 0;  // 1 for a region of low priority, which others may overlap
  std::uint32_t minX = kUnset;
  std::uint32_t minY = kUnset;
  std::uint32_t maxX = kUnset;
  std::uint32_t maxY = kUnset;
  double deltaX = 0;  // the size of a pixel, in the unit of its axis
  double deltaY = 0;
  std::u16string unitX;
  std::u16string unitY;
};

using TanDICOMImageViewMeasurementRegions = std::deque<TanDICOMImageViewMeasurementRegion>;

// The valid ultrasound regions of an image, in the file's order.
TanDICOMImageViewMeasurementRegions ReadUltrasoundRegions(const ndl_impl::AttributeReader& image);
// For an image without any: one region from the spacing of its plane or else of its attributes, or none when
// it has no spacing either. Where that is the detector's, its unit says so.
TanDICOMImageViewMeasurementRegions WholeImageRegion(const ndl_impl::AttributeReader& image,
                                                     const TanDICOMImageViewImagePixelMacro& pixels,
                                                     const TanDICOMImageViewImagePlane& plane);

}  // namespace ndl
