/*
 * Works out which part of a zoomed image falls into the view, and has the resampler make just that
 * part. CutToView handles one axis at a time. The rectangle, the output size and the resampling
 * all start from its cuts, so they agree with each other. Configure comes first, and
 * GetOutputSizeXY tells how large the destination has to be. A failed check ends in false or 0.
 */
#include "components/dynamic_operations/zoomer.h"

#include <algorithm>

namespace dynamic_operations {
namespace {

// The part of one axis of the zoomed image that is made, and where it begins in the view's coordinates.
struct Cut {
  Stretch stretch;
  std::int32_t start;
};

// What is visible begins at minus half the view's length, while the image is centred on the middle
// of the given view, so moving that view pans the image. With start -256, length 512, 512 pixels
// and factor 2, the image is 1024 long and begins at -512. Its pixels from 256 up to 768 are made,
// and they begin at -256.
Cut CutToView(std::int64_t view_start, std::int64_t view_length, std::int32_t pixels, double factor) {
  const std::int64_t length = std::max(1, platform::Truncate(pixels * factor + 0.5));
  const std::int64_t pan = view_start + view_length / 2;
  const std::int64_t image_start = pan - length / 2;
  std::int64_t first = 0, end = length;
  // An image that fits is made whole, wherever the pan puts it.
  if (length > view_length) {
    const std::int64_t view_in_image = -(view_length / 2) - image_start;
    first = std::clamp<std::int64_t>(view_in_image, 0, length - 1);
    // The lower bound leaves at least one pixel, even when the pan has moved the image out of
    // view.
    end = std::clamp(view_in_image + view_length, first + 1, length);
  }
  return {{factor, static_cast<double>(first), static_cast<std::int32_t>(end - first)},
          platform::Saturate(image_start + first)};
}

}  // namespace

bool Zoomer::Configure(std::int32_t left, std::int32_t top, std::int32_t right, std::int32_t bottom,
                       std::int32_t rows, std::int32_t columns) {
  view_ = {left, top, right, bottom};
  // Resets the source size too, so SetSourceSize has to come after Configure.
  image_ = source_ = {columns, rows};
  return Require(!view_.IsEmpty(), kBadSize) && RequireSize(image_) > 0;
}

bool Zoomer::SetSourceSize(std::int32_t rows, std::int32_t columns) {
  source_ = {columns, rows};
  return RequireSize(source_) > 0;
}

bool Zoomer::GetOutputRectXY(double factor_x, double factor_y, Rect* out) {
  if (!Require(out, kBadBuffer) || !Require(!view_.IsEmpty(), kBadSize) || RequireSize(image_) == 0 ||
      !Require(IsUsableFactor(factor_x) && IsUsableFactor(factor_y), kBadFactor)) {
    return false;
  }
  const Cut across = CutToView(view_.left, view_.width(), image_.width, factor_x);
  const Cut down = CutToView(view_.top, view_.height(), image_.height, factor_y);
  const Size size{across.stretch.count, down.stretch.count};
  *out = Rect::At({across.start, down.start}, size);
  return Require(out->size() == size, kBadSize);
}

std::int32_t Zoomer::GetOutputSizeXY(double factor_x, double factor_y) {
  Rect rect;
  return GetOutputRectXY(factor_x, factor_y, &rect) ? RequireSize(rect.size()) : 0;
}

template <typename Resample>
std::int32_t Zoomer::ZoomWith(double factor_x, double factor_y, Resample resample) {
  const std::int32_t size = GetOutputSizeXY(factor_x, factor_y);
  // SetSourceSize stores a size even when it refuses it, so the size is checked again here.
  if (size == 0 || RequireSize(source_) == 0) return 0;
  Stretch across = CutToView(view_.left, view_.width(), image_.width, factor_x).stretch;
  Stretch down = CutToView(view_.top, view_.height(), image_.height, factor_y).stretch;
  // The same output has to come from a source of another size. With an image 512 wide, a source
  // 256 wide and factor 2, the factor becomes 4. Start and count are in output pixels and stay as
  // they are. The 1.0 prevents an integer division.
  across.factor *= 1.0 * image_.width / source_.width;
  down.factor *= 1.0 * image_.height / source_.height;
  return Attempt([&] { resample(across, down); }) ? size : 0;
}

std::int32_t Zoomer::ZoomXY(const std::uint8_t* source, std::uint8_t* destination, double factor_x,
                            double factor_y) {
  if (!Require(source && destination, kBadBuffer)) return 0;
  return ZoomWith(factor_x, factor_y, [&](const Stretch& across, const Stretch& down) {
    resampler_.Resample(layout_, source, source_, across, down, destination);
  });
}

std::int32_t Zoomer::WindowAndZoomXY(const std::uint8_t* source, bool is_signed, double centre, double width,
                                     std::uint8_t* destination, double factor_x, double factor_y) {
  const Window window{centre, width};
  // The width is a divisor when the levels are computed, so the window is checked before the
  // resampler gets it.
  if (!Require(source && destination, kBadBuffer) || !Require(window.IsUsable(), kBadWindow)) return 0;
  const SampleType type = TypeOfSamples(layout_.source_bytes, is_signed);
  return ZoomWith(factor_x, factor_y, [&](const Stretch& across, const Stretch& down) {
    resampler_.WindowAndResample(window, type, layout_, source, source_, across, down, destination);
  });
}

}  // namespace dynamic_operations
