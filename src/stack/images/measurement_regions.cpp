/*
 * Turns the attributes of an image into regions that tell what its pixels measure. There are two
 * separate ways in: one takes the regions that an ultrasound image lists, the other spans the
 * whole image with a single region made from its pixel spacing. Both fill a Region and hand on
 * only what IsValid accepts, so an empty list means that nothing can be measured in real units.
 * Axes are normalized on the ultrasound path only, and before they are judged.
 */
#include "stack/images/measurement_regions.h"

#include <cmath>
#include <optional>

namespace ndl {
namespace {

using ndl_impl::AttributeReader;
using NUV_dicom::TanTag;
using Region = TanDICOMImageViewMeasurementRegion;

constexpr TanTag kMagnification = 0x0018'1114;
constexpr TanTag kImagerPixelSpacing = 0x0018'1164;
constexpr TanTag kUltrasoundRegions = 0x0018'6011;
constexpr TanTag kRegionFlags = 0x0018'6016;
constexpr TanTag kRegionMinX = 0x0018'6018;
constexpr TanTag kRegionMinY = 0x0018'601A;
constexpr TanTag kRegionMaxX = 0x0018'601C;
constexpr TanTag kRegionMaxY = 0x0018'601E;
constexpr TanTag kPhysicalUnitsX = 0x0018'6024;
constexpr TanTag kPhysicalUnitsY = 0x0018'6026;
constexpr TanTag kPhysicalDeltaX = 0x0018'602C;
constexpr TanTag kPhysicalDeltaY = 0x0018'602E;

constexpr std::uint8_t kLowPriority = 1;
constexpr std::u16string_view kPixels = u"pixels";
constexpr char16_t kMillimetres[] = u"mm";
constexpr char16_t kDetectorMillimetres[] = u"detector mm";

// The unit must be settled before the delta: an axis with neither ends as "pixels" with the delta
// 1. A delta of 0 in another unit stays 0, and IsValid then refuses the region.
void NormalizeAxis(std::u16string& unit, double& delta) {
  if (unit.empty()) unit = kPixels;
  if (unit == kPixels && delta == 0) delta = 1;
}

// One missing attribute is enough to drop the region. The zeros put in its place only let the
// remaining steps run on defined values.
std::optional<Region> ReadUltrasoundRegion(const AttributeReader& item) {
  bool complete = true;
  // The type of the receiving variable decides which number type is asked of the item, so a member
  // that changes its type in the header is also read differently here.
  const auto read = [&]<typename T>(TanTag tag, T& number) {
    const std::optional<T> stored = item.Number<T>(tag);
    complete = complete && stored;
    number = stored.value_or(0);
  };
  Region region;
  std::uint16_t unit_x, unit_y;
  read(kRegionFlags, region.flags);
  read(kRegionMinX, region.minX);
  read(kRegionMinY, region.minY);
  read(kRegionMaxX, region.maxX);
  read(kRegionMaxY, region.maxY);
  read(kPhysicalUnitsX, unit_x);
  read(kPhysicalUnitsY, unit_y);
  read(kPhysicalDeltaX, region.deltaX);
  read(kPhysicalDeltaY, region.deltaY);
  // Just the lowest bit is kept: 3 becomes 1, and 2 becomes 0. Regions are compared with their
  // flags, so other bits would make equal regions differ.
  region.flags &= kLowPriority;
  region.unitX = Region::UnitText(unit_x);
  region.unitY = Region::UnitText(unit_y);
  // Has to come before IsValid: a region in pixels with a stored delta of 0 gets the delta 1 here
  // and would be refused without it.
  region.Normalize();
  return complete && region.IsValid() ? std::optional(region) : std::nullopt;
}

struct PixelSize {
  double between_rows;
  double between_columns;
  std::u16string_view unit = kMillimetres;
};

// An X-ray casts a shadow that is larger than the patient. While its spacing is that of the detector, a
// length is true there, and in the patient only by the file's own estimate of the magnification.
PixelSize ReadPixelSize(const AttributeReader& image, const TanDICOMImageViewImagePlane& plane) {
  const std::vector<double> imager = image.Decimals(kImagerPixelSpacing);
  std::vector<double> spacing = image.HasValue(NUV_dicom::tags::kPixelSpacing)
                                    ? image.Decimals(NUV_dicom::tags::kPixelSpacing)
                                    : imager;
  // An enhanced image keeps it with its frames.
  if (plane.present || spacing.empty()) return {plane.pixelSpacing[0], plane.pixelSpacing[1]};
  // Compared before the resize, which could make equal lists differ. True as well when both
  // attributes are there with the same numbers, since the spacing is then still that of the
  // detector.
  const bool is_of_shadow = !imager.empty() && spacing == imager;
  // A missing second value becomes 0, which makes the region invalid in the end.
  spacing.resize(2);
  if (!is_of_shadow) return {spacing[0], spacing[1]};
  const double magnification = image.Decimal(kMagnification).value_or(0);
  // The negated test also catches a NaN, and a missing factor, which was read as 0.
  if (!(magnification >= 1)) return {spacing[0], spacing[1], kDetectorMillimetres};
  // With 0.2 mm at the detector and a magnification of 1.25, a pixel is 0.16 mm in the patient.
  return {spacing[0] / magnification, spacing[1] / magnification};
}

}  // namespace

std::u16string_view Region::UnitText(std::uint16_t code) {
  // The position in the table is the code, so the order must stay: 3 is "cm", 13 is "mm", and 14
  // is already past the end.
  static constexpr std::u16string_view kTexts[] = {
      kPixels,   u"percent", u"dB",      u"cm",  u"seconds", u"hertz",   u"db/seconds",
      u"cm/sec", u"cm²",     u"cm²/sec", u"cm³", u"cm³/sec", u"degrees", kMillimetres};
  return code < std::size(kTexts) ? kTexts[code] : kPixels;
}

void Region::Normalize() {
  NormalizeAxis(unitX, deltaX);
  NormalizeAxis(unitY, deltaY);
}

bool Region::IsValid() const {
  // A single border that was left unset is the maximum and spoils the region. A delta may be
  // negative, but not 0, infinite or NaN.
  return std::max({minX, minY, maxX, maxY}) != kUnset && std::isnormal(deltaX) && std::isnormal(deltaY) &&
         !unitX.empty() && !unitY.empty();
}

bool Region::Contains(const Region& other) const {
  return other.minX >= minX && other.minY >= minY && other.maxX <= maxX && other.maxY <= maxY;
}

TanDICOMImageViewMeasurementRegions ReadUltrasoundRegions(const AttributeReader& image) {
  TanDICOMImageViewMeasurementRegions regions;
  for (const AttributeReader& item : image.Items(kUltrasoundRegions)) {
    if (const auto region = ReadUltrasoundRegion(item)) regions.push_back(*region);
  }
  return regions;
}

TanDICOMImageViewMeasurementRegions WholeImageRegion(const AttributeReader& image,
                                                     const TanDICOMImageViewImagePixelMacro& pixels,
                                                     const TanDICOMImageViewImagePlane& plane) {
  // Bound by position, so these names must follow the order of PixelSize's members.
  const auto [between_rows, between_columns, unit] = ReadPixelSize(image, plane);
  // X runs along a row, so its delta is the distance between columns. The upper borders are
  // counts, not last indices: 512 columns give a maxX of 512.
  const Region whole = {.flags = kLowPriority,
                        .minX = 0,
                        .minY = 0,
                        .maxX = static_cast<std::uint32_t>(pixels.columns),
                        .maxY = static_cast<std::uint32_t>(pixels.rows),
                        .deltaX = between_columns,
                        .deltaY = between_rows,
                        .unitX = std::u16string(unit),
                        .unitY = std::u16string(unit)};
  return whole.IsValid() ? TanDICOMImageViewMeasurementRegions{whole} : TanDICOMImageViewMeasurementRegions();
}

}  // namespace ndl
