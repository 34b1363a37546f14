// Loops over whole pictures of 8-bit samples. None keeps any state, and none allocates.
//
// A packed picture has rows without padding. "24-bit rows" are those of a pixel buffer: blue, green and red,
// each row padded to four bytes. The caller sees to it that every buffer holds what its size says.
#pragma once

#include <cstdint>
#include <span>

#include "display/instance/frame_layout.h"
#include "display/instance/palette_storage.h"
#include "platform/bytes.h"

namespace NUV_image {

void InvertPixels8(platform::MutableBytes pixels);
// From all of `a` at weight 0 to all of `b` at 1, in 128 steps. `output` may be either.
void BlendPixels8(platform::Bytes a, platform::Bytes b, platform::MutableBytes output, double weight);
// How far `a` and `b` are apart, or 0 up to `threshold`. Answers the largest. `output` may be either.
std::uint8_t ThresholdedDifference8(platform::Bytes a, platform::Bytes b, platform::MutableBytes output,
                                    std::int32_t threshold);
// The factor counts in 128ths; results stop at 255.
void ScalePixels8(platform::MutableBytes pixels, double factor);
// Adds them `times` over.
void AccumulatePixels8(platform::Bytes pixels, std::uint32_t times, std::span<std::uint32_t> sums);
// Into little-endian words.
void WidenPixels8(platform::Bytes pixels, platform::MutableBytes words);

// From a packed picture into 24-bit rows.
void GreyToRgb24Rows(platform::Bytes grey, platform::MutableBytes rows, platform::Size size);
void PlanarToBgr24Rows(platform::Bytes planes, platform::MutableBytes rows, platform::Size size);
void RgbToBgr24Rows(platform::Bytes rgb, platform::MutableBytes rows, platform::Size size);
// Whichever of the three `layout` needs.
void ConvertToCellPixels(platform::Bytes picture, platform::MutableBytes rows, const FrameLayout& layout);

// The first byte of each pixel, into rows that are padded to four bytes. `grey_rows` may be `rows`.
void ExtractChannelFromRgb24(platform::Bytes rows, platform::MutableBytes grey_rows, platform::Size size);
// Each pixel of 24-bit rows becomes the entry of its first byte. `output` may be `rows`.
void ApplyPaletteToRgb24(platform::Bytes rows, platform::MutableBytes output, platform::Size size,
                         const PaletteTable& palette);

}  // namespace NUV_image
