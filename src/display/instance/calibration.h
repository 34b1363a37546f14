#pragma once

#include <cmath>
#include <cstdint>
#include <string>
#include <utility>

namespace NUV_image {

// The size of a pixel as the user has taught it: by naming a length, and drawing a line that is so long.
class TgbImageCalibration {
 public:
  // What lengths are shown in, where no measurement region applies.
  enum class Option : std::uint8_t { kUserUnit, kMillimetres, kInches };

  void SetReference(double length, std::u16string unit) {
    reference_length_ = length;
    unit_ = std::move(unit);
    calibrated_ = false;
  }
  bool HasReferenceLength() const { return reference_length_ > 0; }
  // The line measures `dx` by `dy` on a screen that shows the image at `zoom`. Needs a reference length.
  void Calibrate(double dx, double dy, double zoom) {
    const double length = std::hypot(dx, dy);
    if (!(HasReferenceLength() && length > 0)) return;
    pixel_size_ = reference_length_ / length * zoom;
    calibrated_ = true;
  }
  void Reset() { SetReference(0, u""); }

  bool IsCalibrated() const { return calibrated_; }
  double GetPixelSizeX() const { return pixel_size_; }
  double GetPixelSizeY() const { return pixel_size_; }
  const std::u16string& GetUnit() const { return unit_; }

  Option GetCalibrationOption() const { return option_; }
  void SetCalibrationOption(Option option) { option_ = option; }

 private:
  bool calibrated_ = false;
  Option option_ = Option::kUserUnit;
  double pixel_size_ = 1;
  double reference_length_ = 0;
  std::u16string unit_;
};

using iIMAGE_CALIBRATION = TgbImageCalibration;

}  // namespace NUV_image
