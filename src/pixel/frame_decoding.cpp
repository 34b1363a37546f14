/*
 * Decodes a frame in three steps: size the output, have a driver fill it, and turn YBR into RGB
 * where the codec hasn't. The size comes from the format and is held against what the frame's
 * bytes or its JPEG header allow before the buffer grows. The drivers then compare the shape
 * again, so a wrong format ends as false.
 */
#include "pixel/frame_decoding.h"

#include "pixel/frame_drivers.h"
#include "pixel/frame_finders.h"
#include "pixel/ybr.h"

namespace NUV_dicom {
namespace {

using platform::Bytes;

// 0 for a photometric interpretation that we don't decode.
std::int32_t SamplesPerPixel(const FrameFormat& format) {
  // With 0 samples DecodedByteCount gives 0, and the driver refuses the empty buffer.
  return format.IsGrey() || format.IsPalette() ? 1 : format.IsColor() ? 3 : 0;
}

bool DecodeRle(Bytes frame, std::vector<std::uint8_t>& pixels, const FrameFormat& format) {
  constexpr std::uint64_t kGreatestExpansion = 64;  // two bytes stand for a run of up to 128
  const auto& [columns, rows, bits_allocated, photometric, planar] = format;
  const std::int32_t samples = SamplesPerPixel(format);
  const std::uint64_t size = DecodedByteCount(columns, rows, samples, bits_allocated);
  // A frame of 1000 bytes may claim up to 64000 bytes of pixels.
  if (size > frame.size() * kGreatestExpansion) return false;
  pixels.resize(size);
  return samples == 3 ? DecompressRleColor(columns, rows, planar != 0, frame, pixels)
                      : DecompressRleMonochrome(columns, rows, bits_allocated, frame, pixels);
}

bool DecodeJpeg(Bytes frame, std::vector<std::uint8_t>& pixels, const FrameFormat& format, bool lossy) {
  const auto shape = ReadJpegShape(frame);
  if (!shape) return false;
  const auto& [columns, rows, bits_allocated, photometric, planar] = format;
  const std::int32_t samples = lossy ? shape->components : SamplesPerPixel(format);
  const std::uint64_t size = DecodedByteCount(columns, rows, samples, bits_allocated);
  // An 8-bit grey stream of 100 x 50 has a ByteCount of 5000 and may fill 10000 bytes when 16 bits
  // are allocated.
  if (size > 2 * shape->ByteCount()) return false;  // bytes may be widened to words
  pixels.resize(size);
  if (lossy) return DecompressJpeg(columns, rows, frame, pixels);
  return samples == 3 ? DecompressJpegColor(columns, rows, planar, frame, pixels)
                      : DecompressJpegMonochrome(columns, rows, bits_allocated, frame, pixels);
}

bool ConvertToRgb(std::vector<std::uint8_t>& pixels, const FrameFormat& format) {
  if (!format.IsYbr()) return true;
  // Planar configuration is 0 because the drivers have interleaved the samples. Rows come before
  // columns here.
  return NUV_image::TgbYBR(format.rows, format.columns, 0, format.photometric).ConvertTriplesInPlace(pixels);
}

}  // namespace

bool DecodeFramePixels(Bytes frame, std::vector<std::uint8_t>& pixels, const FrameFormat& format,
                       TransferSyntaxKind kind) try {
  if (kind == TransferSyntaxKind::kRle)
    return DecodeRle(frame, pixels, format) && ConvertToRgb(pixels, format);
  const bool lossy = kind == TransferSyntaxKind::kLossy;
  if (!lossy && kind != TransferSyntaxKind::kJpegLossless) return false;
  if (!DecodeJpeg(frame, pixels, format, lossy)) return false;
  // The codec has made RGB of a lossy stream already, whatever transfer syntax the file names.
  return !IsLosslessJpeg(frame).value_or(!lossy) || ConvertToRgb(pixels, format);
} catch (const std::bad_alloc&) {
  return false;
}

}  // namespace NUV_dicom
