/*
 * Holds the state of a magnifying lens between calls: the image's size, sample type, scale, aspect
 * and own window from Configure, and the lens size from GetOutputSize. Magnify combines these with
 * a position, a zoom and a window. It cannot check the length of the destination, which needs as
 * many bytes as GetOutputSize answered.
 */
#pragma once

#include "components/dynamic_operations/part.h"
#include "components/dynamic_operations/resampler.h"
#include "components/dynamic_operations/window_table.h"

namespace dynamic_operations {

class Lens : public Part<components::IMagnifier> {
 public:
  bool Configure(std::int32_t samples, std::int32_t rows, std::int32_t columns, std::int32_t high_bit,
                 bool is_signed, double scale, double aspect, double centre, double width, float slope,
                 float intercept) final;
  void SetBackground(std::int32_t value) final;
  std::int32_t GetOutputSize(const Rect* lens) final;
  bool GetSourceRect(const Rect* lens, Rect* out) final;
  std::int32_t Magnify(const std::uint8_t* source, platform::RealPoint place, std::uint8_t* destination,
                       double zoom, double centre, double width) final;
  // Uses the window given to Configure, which is checked here for the first time, when Magnify
  // runs.
  std::int32_t MagnifyWithImageWindow(const std::uint8_t* source, platform::RealPoint place,
                                      std::uint8_t* destination, double zoom, std::int32_t) final {
    return Magnify(source, place, destination, zoom, image_window_.centre, image_window_.width);
  }

 protected:
  ~Lens() = default;

 private:
  void PaintBackground(const Stretch& across, const Stretch& down, std::uint8_t* destination) const;

  Size image_;
  SampleType type_ = SampleType::kByte;
  double scale_ = 1;
  double aspect_ = 1;
  Window image_window_;
  std::uint8_t background_ = 0;
  Size size_;

  // Kept as a member so that its buffers are reused while the lens moves.
  Resampler resampler_;
};

}  // namespace dynamic_operations
