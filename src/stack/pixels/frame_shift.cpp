/*
 * Moves a frame in place by a hybrid shift given in millimetres. Each axis is first turned into
 * whole pixels, and if both come to 0 the frame isn't touched. Otherwise the smallest sample is
 * looked up, and then in each plane the rows slide sideways one by one before the plane slides as
 * a whole.
 */
#include "stack/pixels/frame_shift.h"

#include <cmath>
#include <cstdlib>

#include "pixel/samples.h"

namespace ndl {
namespace {

using platform::Bytes;
using platform::MutableBytes;

// By `step` pixels, which are as large as `fill`.
void Slide(MutableBytes pixels, std::int64_t step, Bytes fill) {
  // `PixelsOfShift` keeps steps below the extent, so the distance stays within the span.
  const std::size_t distance = std::abs(step) * fill.size();
  if (step > 0) std::shift_right(pixels.begin(), pixels.end(), distance);
  if (step < 0) std::shift_left(pixels.begin(), pixels.end(), distance);
  const MutableBytes vacated = step > 0 ? pixels.first(distance) : pixels.last(distance);
  for (std::size_t at = 0; at < distance; at += fill.size()) std::ranges::copy(fill, &vacated[at]);
}

}  // namespace

std::int64_t PixelsOfShift(double millimetres, double spacing, std::int32_t extent) {
  // Halves round away from zero. At 2 mm spacing, 3.1 mm is 1.55 and becomes 2 pixels; 6 mm is 3,
  // which an extent of 3 turns into 0.
  const std::int64_t pixels = spacing > 0 ? platform::Truncate(std::round(millimetres / spacing)) : 0;
  return std::abs(pixels) < extent ? pixels : 0;
}

void ApplyHybridShift(const TanHybridImageShift& shift, const TanDICOMImageViewImagePlane& plane,
                      const SampleLayout& layout, bool is_signed, MutableBytes frame) {
  const auto [between_rows, between_columns] = plane.pixelSpacing;
  const std::int64_t columns = PixelsOfShift(shift.HorizontalShift(), between_columns, layout.columns);
  const std::int64_t rows = PixelsOfShift(shift.VerticalShift(), between_rows, layout.rows);
  if (columns == 0 && rows == 0) return;

  std::array<std::uint8_t, sizeof(std::int64_t)> fill_pixel;
  // Scanned before anything moves, so a sample that is shifted out still counts.
  platform::Store<std::int64_t>(NUV_image::ScanPixelRange(layout.bits_allocated, is_signed, frame).minimum,
                                fill_pixel.data());
  const std::size_t planes = layout.planar ? layout.samples_per_pixel : 1;
  const std::size_t pixel_size = layout.PixelSize() / planes;
  const std::size_t row_size = pixel_size * layout.columns;
  const std::size_t plane_size = row_size * layout.rows;
  for (std::size_t k = 0; k < planes; ++k) {
    const MutableBytes pixels = frame.subspan(k * plane_size, plane_size);
    const Bytes fill = Bytes(fill_pixel).subspan(k * pixel_size, pixel_size);
    // Row by row, or pixels would spill into the neighbouring row.
    for (std::size_t at = 0; at < plane_size; at += row_size)
      Slide(pixels.subspan(at, row_size), columns, fill);
    Slide(pixels, rows * layout.columns, fill);
  }
}

}  // namespace ndl
