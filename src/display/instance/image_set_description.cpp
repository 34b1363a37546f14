/*
 * Works out once, from the pixel description that an image set shares and from the plane of its
 * first image, the frame layout, photometric code and spacings that a viewer uses for all images.
 * `Describe` clears the object, keeps a pointer to the borrowed image set and then fills the
 * fields. Position steps, orientation, volume and frame rate aren't stored but asked of the image
 * set at each call, so it must outlive this object. Without an image set the count is 0, and the
 * other methods lean on that count or on the null pointer to answer with defaults.
 */
#include "display/instance/image_set_description.h"

#include <algorithm>
#include <cmath>

#include "stack/images/volume.h"
#include "stack/instance_stack.h"

namespace NUV_image {
namespace {

using ndl::Photometric;
using Plane = ndl::TanDICOMImageViewImagePlane;

constexpr double kUnitsPerMillimetre = 100000;
// So that a distance between positions with 7 decimals isn't cut by a unit more than it should be.
constexpr double kRoundingUnits = 0.02;
// In units, so 0.00004 mm.
constexpr double kSameSpacingUnits = 4;
constexpr double kSameDirection = 0.0001;

PhotometricCode CodeOfGrey(Photometric photometric) {
  if (photometric == Photometric::kMonochrome1) return PhotometricCode::kMonochrome1;
  if (photometric == Photometric::kRgb) return PhotometricCode::kRgb;
  // Both count the YBR models in the same order.
  const bool is_ybr = photometric >= Photometric::kYbrFull && photometric <= Photometric::kYbrRct;
  // `kYbrFull` is 4 in `PhotometricCode`, so it has to be 5 in `Photometric`. An enumerator added
  // to just one of them, before or among the YBR models, would shift the result.
  return is_ybr ? static_cast<PhotometricCode>(static_cast<int>(photometric) - 1)
                : PhotometricCode::kMonochrome2;
}

}  // namespace

void ImageSetDescription::Describe(ndl::TanDICOMInstanceStack& image_set) {
  *this = {};
  image_set_ = &image_set;
  // An empty set keeps the defaults, as there is no first image to measure.
  if (GetImageCount() == 0) return;
  DescribePixels();
  ComputeGeometry();
}

void ImageSetDescription::DescribePixels() {
  const ndl::TanDICOMImageViewImagePixelMacro& stored = image_set_->imageSet().pixelMacro();
  layout_.size = {stored.columns, stored.rows};
  layout_.is_signed = stored.IsSigned();
  if (stored.pixelAspectRatio > 0) pixel_aspect_ = stored.pixelAspectRatio;
  // Colour returns early and leaves the stored bits at 8 and the high bit at 7. That holds only
  // because `Describe` has reset them.
  if (stored.samplesPerPixel == 3 || stored.IsPalette()) {
    photometric_ = PhotometricCode::kRgb;
    layout_.samples_per_pixel = 3;
    layout_.is_planar = stored.IsHeldInPlanes();
    return;
  }
  const SampleFormat format =
      NormalizedFormat({stored.bitsAllocated, stored.bitsStored, stored.highBit, stored.IsSigned()});
  photometric_ = CodeOfGrey(stored.photometric);
  layout_.samples_per_pixel = stored.samplesPerPixel;
  layout_.bits_allocated = format.bits_allocated;
  bits_stored_ = format.bits_stored;
  high_bit_ = format.high_bit;
}

void ImageSetDescription::ComputeGeometry() {
  const Plane& first = image_set_->GetImage(0).imagePlane();
  origin_ = first.position;
  // Spacing 1 lies between columns and spacing 0 between rows. The column spacing comes first, as
  // the others are measured against it.
  const double column_units = std::trunc(first.pixelSpacing[1] * kUnitsPerMillimetre + kRoundingUnits);
  // What is nearly the column spacing counts as that.
  const auto cut = [=](double millimetres) {
    const double units = std::trunc(millimetres * kUnitsPerMillimetre + kRoundingUnits);
    // With columns 0.5 mm apart, 50000 units, a row spacing of 0.50003 is 3 units off and becomes
    // 0.5, so the pixels count as square; 0.50005 is 5 off and stays.
    return (std::abs(units - column_units) > kSameSpacingUnits ? units : column_units) / kUnitsPerMillimetre;
  };
  column_spacing_ = cut(first.pixelSpacing[1]);
  row_spacing_ = cut(first.pixelSpacing[0]);
  slice_distance_ = cut(ndl::GetFrameSpacing(image_set_->imageSet()));
}

double ImageSetDescription::PositionStep(std::size_t axis) const {
  return GetImageCount() > 0 ? ndl::GetFramePositionStep(image_set_->imageSet())[axis] : 0;
}

bool ImageSetDescription::HaveEqualOrientation() const {
  // Fewer than two images count as equal, and `GetImage(1)` is never asked for. Later images
  // aren't compared; a missing plane makes the answer false.
  if (GetImageCount() < 2) return true;
  const Plane &first = image_set_->GetImage(0).imagePlane(), &second = image_set_->GetImage(1).imagePlane();
  const auto near = [](double a, double b) { return std::abs(a - b) <= kSameDirection; };
  return first.present && second.present &&
         std::ranges::equal(first.rowDirection, second.rowDirection, near) &&
         std::ranges::equal(first.columnDirection, second.columnDirection, near);
}

bool ImageSetDescription::IsVolume() const {
  // The count is tested first, which also rules out a null image set. A slice distance of 0.00001
  // mm is still refused, 0.00002 passes.
  return GetImageCount() >= 2 && std::abs(slice_distance_) > 1 / kUnitsPerMillimetre && IsMonochrome() &&
         HaveEqualOrientation() && ndl::GetStepInVolume(image_set_->imageSet()) &&
         !image_set_->IsIrregularVolume();
}

std::int32_t ImageSetDescription::GetImageCount() const {
  return image_set_ ? image_set_->GetImageCount() : 0;
}

std::int32_t ImageSetDescription::GetFrameInterval() const {
  const double milliseconds = GetImageCount() < 2 ? 0 : image_set_->GetImage(1).frameTime();
  // 40 ms give 25 frames a second; 3000 ms would round to 0 and are raised to 1. A time of 0 is
  // kept out of the division.
  return milliseconds == 0 ? 0 : std::max(1, platform::Truncate(std::round(1000 / milliseconds)));
}

std::int32_t ImageSetDescription::GetStartIndex() const {
  return image_set_ ? image_set_->imageSet().currentImage() : 0;
}

std::string ImageSetDescription::GetSOPClassUID() const {
  return image_set_ ? image_set_->imageSet().sopClassUID() : "";
}

}  // namespace NUV_image
