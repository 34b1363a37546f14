/*
 * Compresses one frame through the compressor component. The source is trimmed with FrameOf and
 * ends in Compress, which lends the codec a buffer and copies out what it wrote. A source of the
 * wrong size comes out of FrameOf empty, and Compress turns that into false, so the public
 * functions need no check of their own. They differ in the codec interface, the mode and the
 * layout of the samples that they ask for.
 */
#include "pixel/compression_drivers.h"

#include <memory>

#include "pixel/codec_clients.h"
#include "pixel/frame_drivers.h"

namespace NUV_dicom {
namespace {

using components::JpegMode;
using NUV_compressor::TgbCompressorClient;
using platform::Bytes;
using platform::Size;

constexpr std::int32_t kColor = 3;

// The width that samples are stored in: 12 bits allocated take 16, and 8 or fewer take 8.
std::int32_t WholeBits(std::int32_t bits_allocated) { return bits_allocated > 8 ? 16 : 8; }

// A frame of 9 bytes may come as 9 or 10; 11 gives an empty result.
Bytes FrameOf(Size size, std::int32_t samples, std::int32_t bits_allocated, Bytes source) {
  return WithoutPadding(source, DecodedByteCount(size.width, size.height, samples, bits_allocated));
}

// `encode` is given the client and places for the stream and its length, and answers whether it wrote them.
template <typename Encode>
bool Compress(Bytes source, CompressedFrame& frame, Encode encode) {
  if (source.empty()) return false;
  // Most of it is never used, and costs nothing as long as it isn't touched.
  const auto room =
      std::make_unique_for_overwrite<std::uint8_t[]>(components::CompressedCapacity(source.size()));
  // Each frame has its own client, so no setting from one call can reach another, even on another
  // thread.
  const TgbCompressorClient client;
  std::uint32_t length = 0;
  if (!encode(client, room.get(), &length)) return false;
  frame.assign(room.get(), room.get() + length);
  return true;
}

// The rescale is only borrowed, and must outlive the call. Null means that the samples fit as they
// are.
struct JpegOrder {
  JpegMode mode;
  std::uint8_t quality = 0;
  std::int32_t pixel_representation = 0;
  const NUV_image::Rescale* rescale = nullptr;
};

// Samples with 12 bits allocated are handed over as 16-bit words; lossy coding then keeps a
// precision of 12, lossless one of 16.
bool CompressJpeg(const JpegOrder& order, Size size, std::int32_t samples, std::int32_t bits_allocated,
                  Bytes source, CompressedFrame& frame) {
  const std::int32_t bits = WholeBits(bits_allocated);
  const std::int32_t precision = order.mode == JpegMode::kLossy ? LossyPrecision(bits) : bits;
  const double* slope = order.rescale ? &order.rescale->slope : nullptr;
  const double* intercept = order.rescale ? &order.rescale->intercept : nullptr;
  return Compress(
      FrameOf(size, samples, bits_allocated, source), frame, [&](auto& client, auto* out, auto* length) {
        // Initialize must come first and on the same client. The source may still have its padding
        // here, but that is at the end, so the frame starts at the same byte.
        return client.jpeg() && client.jpeg()->Initialize(order.mode, precision, order.quality) >= 0 &&
               client.jpeg()->Encode(size.width, size.height, samples, &bits, &order.pixel_representation,
                                     source.data(), out, length, 0, 0, slope, intercept) >= 0;
      });
}

bool CompressJpegColor(const JpegOrder& order, Size size, bool planar, Bytes source, CompressedFrame& frame) {
  if (!planar) return CompressJpeg(order, size, kColor, 8, source, frame);
  // JPEG is given triples, so the planes are trimmed and then interleaved. With a wrong size both
  // buffers are empty, and Compress answers false.
  const Bytes planes = FrameOf(size, kColor, 8, source);
  std::vector<std::uint8_t> triples(planes.size());
  InterleavePlanes(planes, triples);
  return CompressJpeg(order, size, kColor, 8, triples, frame);
}

}  // namespace

bool CompressJpegLosslessMonochrome(Size size, std::int32_t bits_allocated, Bytes source,
                                    CompressedFrame& frame) {
  return CompressJpeg({JpegMode::kLossless}, size, 1, bits_allocated, source, frame);
}

bool CompressJpegLosslessColor(Size size, bool planar, Bytes source, CompressedFrame& frame) {
  return CompressJpegColor({JpegMode::kLossless}, size, planar, source, frame);
}

bool CompressRleMonochrome(Size size, std::int32_t bits_allocated, Bytes source, CompressedFrame& frame) {
  return Compress(FrameOf(size, 1, bits_allocated, source), frame,
                  [&](auto& client, auto* out, auto* length) {
                    return client.rle() &&
                           client.rle()->EncodeMonochrome(size.width, size.height, WholeBits(bits_allocated),
                                                          source.data(), out, length) >= 0;
                  });
}

bool CompressRleColor(Size size, bool planar, Bytes source, CompressedFrame& frame) {
  // Planes need no interleaving here, since the codec is told which order it gets.
  return Compress(FrameOf(size, kColor, 8, source), frame, [&](auto& client, auto* out, auto* length) {
    return client.rle() &&
           client.rle()->EncodeColor(size.width, size.height, !planar, source.data(), out, length) >= 0;
  });
}

bool CompressJpegLossyMonochrome(Size size, std::int32_t bits_allocated, bool is_signed,
                                 const NUV_image::Rescale& rescale, std::uint8_t quality, Bytes source,
                                 CompressedFrame& frame) {
  // A slope of 1 with an intercept of 0 changes nothing, and is passed on as null.
  const bool fits = rescale.slope == 1 && rescale.intercept == 0;
  const JpegOrder order = {JpegMode::kLossy, quality, is_signed, fits ? nullptr : &rescale};
  return CompressJpeg(order, size, 1, bits_allocated, source, frame);
}

bool CompressJpegLossyColor(Size size, bool planar, std::uint8_t quality, Bytes source,
                            CompressedFrame& frame) {
  return CompressJpegColor({JpegMode::kLossy, quality}, size, planar, source, frame);
}

}  // namespace NUV_dicom
