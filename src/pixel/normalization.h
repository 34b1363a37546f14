// All that a frame's stored values need before they are used, in one call.
#pragma once

#include <cstdint>
#include <span>

#include "pixel/samples.h"
#include "platform/bytes.h"

namespace NUV_image {

struct PixelConversionOptions {
  bool replace_padding = false;
  Padding padding;
};

// Both normalise the stored bits, replace padding when asked to, and then transform the values, in place.
// `format` comes back as `NormalizedFormat` gives it.
//
// Bytes take the low byte of their entries. False, with nothing changed, for an empty table.
bool NormalizePixelsWithModalityLUT(const PixelConversionOptions& options, const LookupTable& table,
                                    SampleFormat& format, platform::MutableBytes samples);
// Here `format.is_signed` comes back telling of the rescaled values.
void NormalizePixelsWithRescale(const PixelConversionOptions& options, const Rescale& rescale,
                                SampleFormat& format, platform::MutableBytes samples);

// Borrows its tables. A colour is the low byte of an entry.
struct Palette {
  std::int32_t first_mapped = 0;
  std::span<const std::uint16_t> red, green, blue;
};

// Writes a red, a green and a blue plane, each at the start of its third of `destination`, which lies apart
// from `indices`. False for an empty table, and when the planes don't fit.
bool ConvertPaletteColorPixels(const Palette& palette, std::int32_t bits_allocated, platform::Bytes indices,
                               platform::MutableBytes destination, bool signed_indices = false);

}  // namespace NUV_image
