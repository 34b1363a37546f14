/*
 * Brings a frame down to bytes, subtracts the mean of its mask frames and blends the difference
 * with the frame. The window over the VOI bounds is set first, because every frame that is
 * averaged later goes through it too and the levels would otherwise not be comparable. The user's
 * window is converted to the scale of those levels and kept, for callers to fetch or apply
 * afterwards.
 */
#include "render/operations/mask.h"

#include <algorithm>
#include <cmath>

#include "render/kernels/raster.h"
#include "stack/instance_stack.h"

namespace NUV_image {
namespace {

using platform::Bytes;
using platform::MutableBytes;

constexpr double kWhite = 255;
constexpr double kMiddleGrey = 128;

}  // namespace

bool TgbImageOperationMask::SubtractWithWindow(Bytes frame, MutableBytes levels, const GreyWindow& window) {
  const GreyWindow bounds = module().GetVOIWindow(image().GetImageIndex());
  // A width of zero or less is replaced, since the scale below divides by it.
  mask_window_ = {.width = bounds.width > 0 ? bounds.width : GreyWindow::kNarrowest,
                  .centre = bounds.centre + 0.5};
  const double scale = kWhite / mask_window_.width;
  // With bounds of width 510 and centre 255 the scale is 0.5 and the mask centre 255.5. A window
  // of width 100 and centre 300 then becomes width 50 and centre 44 * 0.5 + 128 = 150.
  display_window_ = {.width = window.width * scale,
                     .centre = std::trunc(window.centre - mask_window_.centre) * scale + kMiddleGrey};
  if (!ApplyWindow(frame, module().LayoutOf(image().GetImageIndex()), mask_window_, levels)) return false;

  const auto operation = ActiveOperation();
  if (!operation) return true;
  // A subtraction that isn't recommended begins blended out, and is then the user's to blend in.
  ViewSettings& view = image().view();
  if (operation->IsSubtractionEnabled() || view.subtraction.forced) {
    Subtract(*operation, levels);
  } else {
    view.subtraction.blend = 1;
  }
  // From the next call on the subtraction runs with whatever blend the view then holds.
  view.subtraction.forced = true;
  return true;
}

std::optional<ndl::iPRESENTATION_STATE_MASK_OPERATION> TgbImageOperationMask::ActiveOperation() const {
  const CurrentState state = image().GetState();
  if (!state || state->Operations.MaskOperations.IsEmpty()) return std::nullopt;
  return state->Operations.MaskOperations.GetActive();
}

// An early return leaves `levels` with the frame alone, as the averages are built in other
// buffers.
void TgbImageOperationMask::Subtract(const ndl::iPRESENTATION_STATE_MASK_OPERATION& operation,
                                     MutableBytes levels) {
  const MutableBytes mask = ResizeOperationBuffer(mask_, levels.size());
  if (!Average(operation.MaskFrames().Weights(), mask)) return;

  MutableBytes contrast = levels;
  const std::int32_t first =
      image().GetImageStack().GetImage(image().GetImageIndex()).pixelData().frameNumber;
  std::map<std::int32_t, std::uint32_t> frames;
  // Stops at the first gap: if 4 frames are asked for and only 2 follow on, 2 are averaged. A
  // single one is already in `levels`.
  for (std::int32_t i = 0; i < operation.ContrastFrameAveraging() && FindFrame(first + i); ++i)
    frames[first + i] = 1;
  if (frames.size() > 1) {
    contrast = ResizeOperationBuffer(contrast_, levels.size());
    if (!Average(frames, contrast)) return;
  }

  const ViewSettings& view = image().view();
  // Stretches the largest difference to 255, so 51 gives a factor of 5. Without any difference
  // there is nothing to divide by.
  if (const std::uint8_t largest = ThresholdedDifference8(mask, contrast, mask, view.subtraction.threshold))
    ScalePixels8(mask, kWhite / largest);
  InvertPixels8(mask);
  BlendPixels8(mask, contrast, levels, view.subtraction.blend);
}

std::optional<std::int32_t> TgbImageOperationMask::FindFrame(std::int32_t frame) const {
  return image().GetImageStack().imageSet().FindFrame(image().GetImageIndex(), frame);
}

bool TgbImageOperationMask::Average(const std::map<std::int32_t, std::uint32_t>& frames, MutableBytes mean) {
  const auto take = [&](std::int32_t frame_number) {
    const auto index = FindFrame(frame_number);
    const ndl::FrameHandle frame = index ? image().GetImageStack().AcquireFrame(*index) : nullptr;
    return frame && ApplyWindow(frame->GetPixels(), module().LayoutOf(*index), mask_window_, mean);
  };
  // The weight of a single frame makes no difference to its mean.
  if (frames.size() <= 1) return !frames.empty() && take(frames.begin()->first);
  sums_.assign(mean.size(), 0);
  std::uint32_t count = 0;
  for (const auto& [frame, weight] : frames) {
    if (!take(frame)) return false;
    AccumulatePixels8(mean, weight, sums_);
    count += weight;
  }
  // Rounds down: levels 100 and 201 with weights 1 and 3 give 703 / 4 = 175.
  std::ranges::transform(sums_, mean.begin(), [count](std::uint32_t sum) { return sum / count; });
  return true;
}

bool TgbImageOperationMask::ApplyDisplayWindow(MutableBytes levels) {
  const FrameLayout layout = module().layout();
  return ApplyWindow(AsSamples(levels, layout), layout, display_window_, levels);
}

}  // namespace NUV_image
