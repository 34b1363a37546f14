/*
 * Maps raw samples to display levels through a window, which the caller gives or which is derived
 * from the picture. Configure fixes the sample type and the picture size, and a refusal sets the
 * size to 0, so that later calls fail until it succeeds. The automatic path only chooses a window
 * and then goes through ApplyWindow. SetLayout must come before Configure, which reads the layout.
 */
#pragma once

#include "components/dynamic_operations/part.h"
#include "components/dynamic_operations/window_table.h"

namespace dynamic_operations {

class GreyLevels : public Part<components::IGreyLevels> {
 public:
  bool Configure(std::int32_t samples, std::int32_t rows, std::int32_t columns, bool is_signed, std::int32_t,
                 float slope, float intercept) final {
    type_ = TypeOfSamples(layout_.source_bytes, is_signed, slope, intercept);
    size_ = Require(samples == layout_.samples(), kBadSamples) ? RequireSize({columns, rows}) : 0;
    return size_ > 0;
  }

  std::int32_t ApplyWindow(const std::uint8_t* source, std::int32_t size, std::uint8_t* destination,
                           double centre, double width) final {
    const Window window{centre, width};
    if (!Accepts(source, size, destination) || !Require(window.IsUsable(), kBadWindow)) return 0;
    table_.Set(window, type_);
    table_.Apply(source, size_, destination);
    // Stored only after success, so a refused call leaves the last window that was applied.
    used_ = window;
    return size_;
  }

  std::int32_t ApplyAutomaticWindow(const std::uint8_t* source, std::int32_t size,
                                    std::uint8_t* destination) final {
    if (!Accepts(source, size, destination)) return 0;
    // The values are searched before anything is written, so source and destination may be the
    // same buffer. Colour gets the window that leaves its levels as they are.
    const Window window = layout_.samples() == 1 ? WindowOfAllValues(type_, source, size_) : kAllLevels;
    return ApplyWindow(source, size, destination, window.centre, window.width);
  }

  std::int32_t GetOutputSize() final { return size_; }
  double GetCentreUsed() final { return used_.centre; }
  double GetWidthUsed() final { return used_.width; }

 protected:
  ~GreyLevels() = default;

 private:
  bool Accepts(const std::uint8_t* source, std::int32_t size, const std::uint8_t* destination) {
    return Require(size_ > 0, kBadSize) && Require(source && destination && size >= size_, kBadBuffer);
  }

  SampleType type_ = SampleType::kByte;
  std::int32_t size_ = 0;
  Window used_ = kAllLevels;
  WindowTable table_;
};

}  // namespace dynamic_operations
