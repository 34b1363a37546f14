/*
 * Chains the steps on a frame's samples: stored bits first, then padding, then the table or
 * rescale. The format travels along, so that each step reads the values as the one before left
 * them. Palette indices take a separate path, with one lookup for each colour.
 */
#include "pixel/normalization.h"

namespace NUV_image {
namespace {

using platform::MutableBytes;

void Normalize(const PixelConversionOptions& options, SampleFormat& format, MutableBytes samples) {
  NormalizeStoredBits(format, samples);
  format = NormalizedFormat(format);
  if (options.replace_padding)
    ReplacePadding(options.padding, format.bits_allocated, format.is_signed, samples);
}

}  // namespace

bool NormalizePixelsWithModalityLUT(const PixelConversionOptions& options, const LookupTable& table,
                                    SampleFormat& format, MutableBytes samples) {
  if (table.entries.empty()) return false;
  Normalize(options, format, samples);
  // The lookup writes over its own input, so entries must be as wide as samples.
  const auto look_up = format.bits_allocated == 8 ? LookUp<std::uint8_t> : LookUp<std::uint16_t>;
  look_up(table, format.bits_allocated, format.is_signed, samples, samples);
  return true;
}

void NormalizePixelsWithRescale(const PixelConversionOptions& options, const Rescale& rescale,
                                SampleFormat& format, MutableBytes samples) {
  // `ApplyRescale` and the sign below must judge by the same format. With 12 bits stored, high bit
  // 15, slope -1 and intercept 5000, this one gives signed values, the normalised one unsigned.
  const SampleFormat stored = format;
  Normalize(options, format, samples);
  ApplyRescale(rescale, stored, samples);
  format.is_signed = IsRescaleOutputSigned(rescale, stored);
}

bool ConvertPaletteColorPixels(const Palette& palette, std::int32_t bits_allocated, platform::Bytes indices,
                               MutableBytes destination, bool signed_indices) {
  const std::size_t plane_size = destination.size() / 3;
  // Must come before the division below, where fewer than 8 bits would make the divisor 0.
  if (bits_allocated != 8 && bits_allocated != 16) return false;
  if (indices.size() / (bits_allocated / 8) > plane_size) return false;
  if (palette.red.empty() || palette.green.empty() || palette.blue.empty()) return false;
  for (const auto entries : {palette.red, palette.green, palette.blue}) {
    LookUp<std::uint8_t>({palette.first_mapped, entries}, bits_allocated, signed_indices, indices,
                         destination);
    destination = destination.subspan(plane_size);
  }
  return true;
}

}  // namespace NUV_image
