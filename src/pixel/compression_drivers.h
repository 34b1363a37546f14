// The samples of one frame become a compressed frame. They are little endian, top row first: a byte each up
// to 8 bits allocated, an aligned word up to 16, three bytes for a colour pixel.
//
// `source` has the size of the frame, or that rounded up to even. All answer false for any other, and when
// the codec refuses; `frame` then holds nothing of use. Any thread may call.
#pragma once

#include <cstdint>
#include <vector>

#include "pixel/samples.h"
#include "platform/bytes.h"
#include "platform/geometry.h"

namespace NUV_dicom {

using CompressedFrame = std::vector<std::uint8_t>;

// The frame of `size` bytes that `source` holds. Empty when it is longer or shorter than that.
inline platform::Bytes WithoutPadding(platform::Bytes source, std::uint64_t size) {
  return source.size() == size || source.size() == size + size % 2 ? source.first(size) : platform::Bytes();
}

bool CompressJpegLosslessMonochrome(platform::Size size, std::int32_t bits_allocated, platform::Bytes source,
                                    CompressedFrame& frame);
bool CompressJpegLosslessColor(platform::Size size, bool planar, platform::Bytes source,
                               CompressedFrame& frame);

bool CompressRleMonochrome(platform::Size size, std::int32_t bits_allocated, platform::Bytes source,
                           CompressedFrame& frame);
bool CompressRleColor(platform::Size size, bool planar, platform::Bytes source, CompressedFrame& frame);

// The bits that lossy JPEG keeps of a sample.
constexpr std::int32_t LossyPrecision(std::int32_t bits_allocated) { return bits_allocated > 8 ? 12 : 8; }

// The frame holds unsigned numbers of that precision, which `rescale` turns back into the samples. One that
// changes nothing is for samples that fit as they are.
bool CompressJpegLossyMonochrome(platform::Size size, std::int32_t bits_allocated, bool is_signed,
                                 const NUV_image::Rescale& rescale, std::uint8_t quality,
                                 platform::Bytes source, CompressedFrame& frame);
// The frame holds RGB, and says so.
bool CompressJpegLossyColor(platform::Size size, bool planar, std::uint8_t quality, platform::Bytes source,
                            CompressedFrame& frame);

}  // namespace NUV_dicom
