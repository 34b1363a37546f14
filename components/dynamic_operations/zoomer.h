/*
 * Declares a zoom that knows a view, the size of the image and the size of the source. The methods
 * with a single factor pass it on for both axes, so that the XY methods do the work for both.
 * Configure sets all three, SetSourceSize may then replace the last, and the zooming calls share
 * one resampler.
 */
#pragma once

#include "components/dynamic_operations/part.h"
#include "components/dynamic_operations/resampler.h"

namespace dynamic_operations {

class Zoomer : public Part<components::IZoom> {
 public:
  bool Configure(std::int32_t left, std::int32_t top, std::int32_t right, std::int32_t bottom,
                 std::int32_t rows, std::int32_t columns) final;
  bool SetSourceSize(std::int32_t rows, std::int32_t columns) final;

  std::int32_t Zoom(const std::uint8_t* source, std::uint8_t* destination, double factor) final {
    return ZoomXY(source, destination, factor, factor);
  }
  bool GetOutputRect(double factor, Rect* out) final { return GetOutputRectXY(factor, factor, out); }
  std::int32_t GetOutputSize(double factor) final { return GetOutputSizeXY(factor, factor); }

  std::int32_t ZoomXY(const std::uint8_t* source, std::uint8_t* destination, double factor_x,
                      double factor_y) final;
  bool GetOutputRectXY(double factor_x, double factor_y, Rect* out) final;
  std::int32_t GetOutputSizeXY(double factor_x, double factor_y) final;
  std::int32_t WindowAndZoomXY(const std::uint8_t* source, bool is_signed, double centre, double width,
                               std::uint8_t* destination, double factor_x, double factor_y) final;

 protected:
  ~Zoomer() = default;

 private:
  // Has `resample` make the part of the image that is in view. Answers its bytes.
  template <typename Resample>
  std::int32_t ZoomWith(double factor_x, double factor_y, Resample resample);

  Rect view_;
  // Together with the factor this decides the size of the output.
  Size image_;
  // The size of the buffer that is read. It equals `image_` until SetSourceSize changes it.
  Size source_;
  Resampler resampler_;
};

}  // namespace dynamic_operations
