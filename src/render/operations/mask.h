#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <vector>

#include "render/operations/basis.h"

namespace NUV_image {

// Digital subtraction. All frames that take part are first brought down to bytes over the bounds of the
// image's VOI item; the window that the user sees is applied to the result. It needs no cell.
class TgbImageOperationMask final : public TgbImageOperationBasis {
 public:
  // `frame` is the image's own; `levels` takes a byte for each sample. They show how the frame differs from
  // its mask, darker where it differs more, blended with the frame as the image's view says. When a frame
  // that is needed can't be had, they show the frame alone.
  bool SubtractWithWindow(platform::Bytes frame, platform::MutableBytes levels, const GreyWindow& window);

  // The window of the last subtraction, in terms of its levels.
  const GreyWindow& display_window() const { return display_window_; }
  bool ApplyDisplayWindow(platform::MutableBytes levels);

 private:
  std::optional<ndl::iPRESENTATION_STATE_MASK_OPERATION> ActiveOperation() const;
  void Subtract(const ndl::iPRESENTATION_STATE_MASK_OPERATION& operation, platform::MutableBytes levels);
  // The image with that frame of the image's own file.
  std::optional<std::int32_t> FindFrame(std::int32_t frame) const;
  // Of frames of that file, each with its weight.
  bool Average(const std::map<std::int32_t, std::uint32_t>& frames, platform::MutableBytes mean);

  GreyWindow mask_window_;
  GreyWindow display_window_{255, 128};
  std::vector<std::uint8_t> mask_;
  std::vector<std::uint8_t> contrast_;
  std::vector<std::uint32_t> sums_;
};

}  // namespace NUV_image
