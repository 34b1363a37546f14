// The run-length scheme of DICOM PS3.5 Annex G.
#pragma once

#include <cstddef>
#include <cstdint>

#include "platform/bytes.h"

namespace decompressor {

// The number is that of the pixel's bytes, each of which has a segment of its own.
enum class RlePixel { kByte = 1, kWord = 2, kTriple = 3 };

// Writes `count` pixels, words in little-endian order. False when the frame has another number of segments,
// or one that ends early or has codes left over: both tell of damage. Behind the codes may stand padding:
// zeros, or a single byte of any value.
bool DecodeRle(platform::Bytes frame, RlePixel pixel, std::size_t count, std::uint8_t* destination);

}  // namespace decompressor
