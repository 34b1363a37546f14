/*
 * Turns pictures by quarter turns, works out the rectangle that a turned picture takes, and
 * mirrors planes in place. Rotate handles one plane after another and copies the picture unchanged
 * at other angles. Samples are single bytes here, so windowing has to come first.
 */
#include "components/dynamic_operations/turning.h"

#include <algorithm>
#include <cstring>

#include "platform/wide_vectors.h"

namespace dynamic_operations {
namespace {

// So many rows of the source are read side by side, and stay in the cache meanwhile.
constexpr std::int32_t kBand = 16;

// Compares exactly: 0, 180 and -90 don't count and leave the picture as it is.
bool IsQuarter(double angle) { return angle == 90 || angle == 270; }

// Each column of the source becomes a row. Either is walked backwards, as the direction of the turn asks.
template <int kChannels>
void Turn(const std::uint8_t* source, Size size, bool by_90, std::uint8_t* destination) {
  const std::ptrdiff_t stride = std::ptrdiff_t{size.width} * kChannels;
  const std::ptrdiff_t step = by_90 ? -stride : stride;
  const std::uint8_t* first_row = by_90 ? source + (size.height - 1) * stride : source;
  for (std::ptrdiff_t band = 0; band < size.height; band += kBand) {
    const std::ptrdiff_t count = std::min<std::ptrdiff_t>(kBand, size.height - band);
    for (std::ptrdiff_t row = 0; row < size.width; ++row) {
      // For rows 1 2 3 and 4 5 6 in storage, a turn by 90 starts at 4 and steps back to 1. A turn
      // by 270 starts at 3 and steps on to 6.
      const std::uint8_t* from = first_row + band * step + (by_90 ? row : size.width - 1 - row) * kChannels;
      std::uint8_t* to = destination + (row * size.height + band) * kChannels;
      for (std::ptrdiff_t i = 0; i < count; ++i) std::memcpy(to + i * kChannels, from + i * step, kChannels);
    }
  }
}

}  // namespace

std::int32_t Turner::Rotate(const std::uint8_t* source, std::uint8_t* destination, double angle) {
  const std::int32_t size = RequireSize(size_);
  if (size == 0 || !Require(source && destination, kBadBuffer)) return 0;
  if (!IsQuarter(angle)) {
    std::memmove(destination, source, size);
    return size;
  }
  const auto turn = layout_.channels == 1 ? Turn<1> : Turn<3>;
  for (std::int32_t plane = 0; plane < layout_.planes; ++plane) {
    // A turned plane has as many bytes as before, so one offset serves both buffers. They must not
    // overlap in a quarter turn.
    const std::size_t first = plane * layout_.PlaneSize(size_);
    turn(source + first, size_, angle == 90, destination + first);
  }
  return size;
}

bool Turner::GetOutputRect(double angle, Rect* rect) {
  if (!Require(rect, kBadBuffer) || RequireSize(size_) == 0) return false;
  if (IsQuarter(angle)) {
    // Keeps the centre, up to halves: 100 by 40 at 0, 0 becomes 40 by 100, moved by 50 - 20 = 30
    // and 20 - 50 = -30.
    const Rect turned = Rect::At({rect->left, rect->top}, {size_.height, size_.width});
    *rect =
        turned.MovedBy({rect->width() / 2 - turned.width() / 2, rect->height() / 2 - turned.height() / 2});
  }
  return true;
}

WITH_WIDE_VECTORS void ReverseRows(std::uint8_t* plane, Size size, std::int32_t channels) {
  const std::size_t stride = static_cast<std::size_t>(size.width) * channels;
  // Needs at least one row, as height - 1 would wrap around for 0. The middle row of an odd number
  // stays.
  for (std::size_t low = 0, high = size.height - 1; low < high; ++low, --high) {
    std::swap_ranges(plane + low * stride, plane + (low + 1) * stride, plane + high * stride);
  }
}

WITH_WIDE_VECTORS void ReverseColumns(std::uint8_t* plane, Size size, std::int32_t channels) {
  const std::size_t stride = static_cast<std::size_t>(size.width) * channels;
  for (std::int32_t y = 0; y < size.height; ++y, plane += stride) {
    // Bytes 1 11 21 2 12 22 become 22 12 2 21 11 1, and the swaps below make that 2 12 22 1 11 21.
    std::reverse(plane, plane + stride);
    // That has reversed the colours of each pixel too.
    for (std::size_t i = 0; channels == 3 && i < stride; i += 3) std::swap(plane[i], plane[i + 2]);
  }
}

}  // namespace dynamic_operations
