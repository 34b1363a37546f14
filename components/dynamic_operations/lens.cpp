/*
 * Renders the part of an image that lies under a lens, windowed and enlarged or reduced, and
 * paints what falls beside the image in a background level. Configure describes the image and
 * GetOutputSize sets the lens size, and Magnify refuses to work until both have succeeded. Magnify
 * turns the position of the lens into one stretch for each axis, lets the resampler fill the whole
 * lens, and then paints over what lies outside.
 */
#include "components/dynamic_operations/lens.h"

#include <algorithm>

namespace dynamic_operations {
namespace {

// Width and height share one answer.
constexpr std::int32_t kLongestSide = 0x7FFF;

// `offset` leads from the centre of the image to that of the lens, in image pixels.
Stretch Under(std::int32_t lens_length, double offset, std::int32_t image_length, double factor) {
  // The second value is where the lens begins in the scaled image. With lens and image both 4
  // long, offset 0 and factor 2, it is (2 + 0) * 2 - 2 = 2.
  return {factor, (image_length / 2.0 + offset) * factor - lens_length / 2.0, lens_length};
}

bool IsInside(double position, std::int32_t length) { return position >= 0 && position < length; }

}  // namespace

bool Lens::Configure(std::int32_t samples, std::int32_t rows, std::int32_t columns, std::int32_t,
                     bool is_signed, double scale, double aspect, double centre, double width, float slope,
                     float intercept) {
  const bool usable = Require(samples == layout_.samples(), kBadSamples) && RequireSize({columns, rows}) > 0;
  // An empty size makes Magnify refuse, so a failed call can't leave the previous image in force.
  image_ = usable ? Size{columns, rows} : Size{};
  type_ = TypeOfSamples(layout_.source_bytes, is_signed, slope, intercept);
  scale_ = scale;
  aspect_ = aspect;
  image_window_ = {centre, width};
  return usable;
}

void Lens::SetBackground(std::int32_t value) { background_ = std::clamp(value, 0, 255); }

std::int32_t Lens::GetOutputSize(const Rect* lens) {
  // Remembers the size for Magnify. A side above 0x7FFF would spill over in the packed answer, so
  // it counts as empty, as does a null lens.
  size_ = lens && std::max(lens->width(), lens->height()) <= kLongestSide ? lens->size() : Size{};
  return RequireSize(size_);
}

bool Lens::GetSourceRect(const Rect* lens, Rect* out) {
  if (!Require(lens && out, kBadBuffer)) return false;
  *out = *lens;
  return true;
}

std::int32_t Lens::Magnify(const std::uint8_t* source, platform::RealPoint place, std::uint8_t* destination,
                           double zoom, double centre, double width) {
  const Window window{centre, width};
  // With scale 1.5, zoom 2 and aspect 2 the factors are 3 down and 1.5 across. An aspect of 0
  // gives no finite factor and is refused below.
  const double factor_y = scale_ * zoom, factor_x = factor_y / aspect_;
  if (!Require(source && destination, kBadBuffer) || !RequireSize(image_) || !RequireSize(size_) ||
      !Require(window.IsUsable(), kBadWindow) ||
      !Require(IsUsableFactor(factor_x) && IsUsableFactor(factor_y), kBadFactor)) {
    return 0;
  }
  const Stretch across = Under(size_.width, place.x, image_.width, factor_x);
  const Stretch down = Under(size_.height, place.y, image_.height, factor_y);
  const auto magnify = [&] {
    resampler_.WindowAndResample(window, type_, layout_, source, image_, across, down, destination);
    // Must come second: the resampler repeats the nearest edge pixel outside the image, and that
    // has to be covered.
    PaintBackground(across, down, destination);
  };
  return Attempt(magnify) ? size_.width | size_.height << 16 : 0;
}

void Lens::PaintBackground(const Stretch& across, const Stretch& down, std::uint8_t* destination) const {
  for (std::int32_t plane = 0; plane < layout_.planes; ++plane) {
    // Follows the order of the destination, whose first row is the bottom one, while y counts from
    // the top.
    for (std::int32_t y = down.count - 1; y >= 0; --y) {
      const bool row_inside = IsInside(down.SourceOf(y), image_.height);
      for (std::int32_t x = 0; x < across.count; ++x, destination += layout_.channels) {
        if (!row_inside || !IsInside(across.SourceOf(x), image_.width)) {
          std::fill_n(destination, layout_.channels, background_);
        }
      }
    }
  }
}

}  // namespace dynamic_operations
