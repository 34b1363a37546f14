/*
 * Runs sample transforms over a caller's buffer. Copying calls end in the in-place ones, which
 * answer the whole buffer's size, so an empty buffer gives the same 0 as a failure.
 */
#include "pixel/image_operations.h"

#include <algorithm>

namespace NUV_image {

using platform::MutableBytes;

std::size_t iSTATIC_IMAGE_OPERATION::Apply(platform::Bytes source, MutableBytes destination) {
  if (destination.size() < source.size()) return 0;
  std::ranges::copy(source, destination.begin());
  return ApplyInPlace(destination.first(source.size()));
}

std::size_t TgbPixelDataCorrector::ApplyInPlace(MutableBytes buffer) {
  NormalizeStoredBits(format_, buffer);
  return buffer.size();
}

std::size_t TgbPaddingCorrector::ApplyInPlace(MutableBytes buffer) {
  ReplacePadding(padding_, bits_allocated_, is_signed_, buffer);
  return buffer.size();
}

// `row_size_` is computed from `planes_`, which must stay declared before it. For 512 columns of
// three 8-bit samples, a row has 1536 bytes interleaved and 512 in planes.
TgbImageFlipRows::TgbImageFlipRows(std::int32_t rows, std::int32_t columns, std::int32_t samples_per_pixel,
                                   std::int32_t bits_allocated, std::int32_t planar_configuration)
    : planes_(planar_configuration != 0 && samples_per_pixel == 3 ? 3 : 1),
      rows_(rows),
      row_size_(samples_per_pixel / planes_ * columns * bits_allocated / 8) {}

std::size_t TgbImageFlipRows::ApplyInPlace(MutableBytes buffer) {
  // Dividing can't overflow as a product could, and a negative row count, now huge, fails here
  // too.
  if (row_size_ == 0 || rows_ > buffer.size() / planes_ / row_size_) return 0;
  for (std::size_t plane = 0; plane < planes_; ++plane) {
    const auto row = [&](std::size_t y) { return buffer.data() + (plane * rows_ + y) * row_size_; };
    for (std::size_t y = 0; y < rows_ / 2; ++y) std::swap_ranges(row(y), row(y + 1), row(rows_ - 1 - y));
  }
  return buffer.size();
}

}  // namespace NUV_image
