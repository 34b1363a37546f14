#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "display/instance/frame_layout.h"

namespace ndl {
class TanDICOMInstanceStack;
}

namespace NUV_image {

enum class PhotometricCode : std::uint8_t {
  kMonochrome1,
  kMonochrome2,
  kPaletteColor,
  kRgb,
  kYbrFull,
  kYbrFull422,
  kYbrPartial422,
  kYbrPartial420,
  kYbrIct,
  kYbrRct,
};

// What all decoded frames of an image set have in common, taken from its first two images. It is made before
// the viewer's threads start, and any of them may read it.
class ImageSetDescription {
 public:
  // Whatever has colour arrives as 8-bit RGB; a palette image as planes.
  PhotometricCode GetPhotometricCode() const { return photometric_; }
  bool IsMonochrome() const { return photometric_ <= PhotometricCode::kMonochrome2; }
  const FrameLayout& layout() const { return layout_; }
  std::int32_t GetRows() const { return layout_.size.height; }
  std::int32_t GetColumns() const { return layout_.size.width; }
  void SetRows(std::int32_t rows) { layout_.size.height = rows; }
  void SetColumns(std::int32_t columns) { layout_.size.width = columns; }
  std::int32_t GetSamplesPerPixel() const { return layout_.samples_per_pixel; }
  std::int32_t GetBitsAllocated() const { return layout_.bits_allocated; }
  std::int32_t GetBitsStored() const { return bits_stored_; }
  std::int32_t GetHighBit() const { return high_bit_; }
  bool IsPlanar() const { return layout_.is_planar; }
  // A pixel's height by its width.
  double GetPixelAspect() const { return pixel_aspect_; }
  // Of the stored values; for those in a frame ask `IsOutputSigned`.
  bool IsSigned() const { return layout_.is_signed; }

  // Millimetres, cut to five decimals.
  double GetColumnSpacing() const { return column_spacing_; }
  double GetRowSpacing() const { return row_spacing_; }
  double GetSliceDistance() const { return slice_distance_; }
  double GetWidthMm() const { return GetColumns() * column_spacing_; }
  double GetHeightMm() const { return GetRows() * row_spacing_; }
  double GetDepthMm() const { return GetImageCount() * slice_distance_; }
  double GetCentreX() const { return GetWidthMm() / 2 + origin_[0]; }
  double GetCentreY() const { return GetHeightMm() / 2 + origin_[1]; }
  double GetCentreZ() const { return GetImageCount() * GetPositionStepZ() / 2 + origin_[2]; }
  // From an image's position to the next one's; 0 when the first two have none.
  double GetPositionStepX() const { return PositionStep(0); }
  double GetPositionStepY() const { return PositionStep(1); }
  double GetPositionStepZ() const { return PositionStep(2); }
  bool HaveEqualOrientation() const;
  // Grey slices, parallel and evenly spaced as far as the loader has seen.
  bool IsVolume() const;

  // 0 while no image set is loaded.
  std::int32_t GetImageCount() const;
  // Frames a second, at least 1; 0 when the images tell no frame time.
  std::int32_t GetFrameInterval() const;
  std::int32_t GetStartIndex() const;
  std::string GetSOPClassUID() const;

 protected:
  // Borrows `image_set`.
  void Describe(ndl::TanDICOMInstanceStack& image_set);
  ndl::TanDICOMInstanceStack* image_set() const { return image_set_; }

 private:
  void DescribePixels();
  void ComputeGeometry();
  double PositionStep(std::size_t axis) const;

  ndl::TanDICOMInstanceStack* image_set_ = nullptr;
  PhotometricCode photometric_ = PhotometricCode::kMonochrome2;
  FrameLayout layout_;
  std::int32_t bits_stored_ = 8;
  std::int32_t high_bit_ = 7;
  double pixel_aspect_ = 1;
  double column_spacing_ = 1;
  double row_spacing_ = 1;
  double slice_distance_ = 1;
  std::array<double, 3> origin_{};
};

}  // namespace NUV_image
