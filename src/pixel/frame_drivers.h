// One compressed frame becomes samples: little endian, top row first, colour always interleaved.
//
// `destination` has exactly the size of the decoded frame: a byte for each sample up to 8 bits allocated, two
// up to 16, three for a colour pixel. A frame of another shape is refused before anything is written; after a
// damaged one the destination holds nothing of use. Any thread may call.
#pragma once

#include <cstdint>
#include <optional>

#include "include/components/decompressor.h"
#include "platform/bytes.h"

namespace NUV_dicom {

struct JpegShape {
  std::int32_t width = 0;
  std::int32_t height = 0;
  std::int32_t components = 0;
  std::int32_t precision = 0;
  components::JpegColors colors = components::JpegColors::kAsTheyAre;

  std::uint64_t ByteCount() const {
    return std::uint64_t{precision > 8 ? 2u : 1u} * width * height * components;
  }
};

// Nothing for a stream that can't be decoded, or is too short for its shape: `ByteCount` is safe to allocate.
std::optional<JpegShape> ReadJpegShape(platform::Bytes stream);

// The JPEG drivers also take a stream whose width and height have changed places, as some writers have them.
//
// Samples of up to 8 bits are widened when more are allocated.
bool DecompressJpegMonochrome(std::int32_t columns, std::int32_t rows, std::int32_t bits_allocated,
                              platform::Bytes stream, platform::MutableBytes destination);
// Three components of 8 bits. A planar frame may also come as one grey image of its three planes.
bool DecompressJpegColor(std::int32_t columns, std::int32_t rows, std::int32_t planar_configuration,
                         platform::Bytes stream, platform::MutableBytes destination);
// Any components and precision that fill the destination. Lossy colour comes as RGB.
bool DecompressJpeg(std::int32_t columns, std::int32_t rows, platform::Bytes stream,
                    platform::MutableBytes destination);

bool DecompressRleMonochrome(std::int32_t columns, std::int32_t rows, std::int32_t bits_allocated,
                             platform::Bytes frame, platform::MutableBytes destination);
bool DecompressRleColor(std::int32_t columns, std::int32_t rows, bool planar, platform::Bytes frame,
                        platform::MutableBytes destination);

// The size of a decoded frame; 0 for one without pixels, a depth that no driver decodes, or more than a value
// can hold.
std::uint64_t DecodedByteCount(std::int32_t columns, std::int32_t rows, std::int32_t samples_per_pixel,
                               std::int32_t bits_allocated);

// Three planes, one after another, become triples. The buffers have the same size and don't overlap.
void InterleavePlanes(platform::Bytes planes, platform::MutableBytes destination);

}  // namespace NUV_dicom
