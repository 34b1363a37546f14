/*
 * Picks the compression driver from the kind and the colours of the format. YBR is first converted
 * into a temporary buffer; the other pixels go to the driver as they are. A conversion that fails
 * passes on an empty buffer, which leaves the refusal to the driver.
 */
#include "pixel/frame_encoding.h"

#include "pixel/frame_drivers.h"
#include "pixel/ybr.h"

namespace NUV_dicom {
namespace {

using enum TransferSyntaxKind;
using platform::Bytes;

bool EncodeRgb(platform::Size size, bool planar, Bytes pixels, CompressedFrame& frame,
               TransferSyntaxKind kind, std::uint8_t quality) {
  if (kind == kLossy) return CompressJpegLossyColor(size, planar, quality, pixels, frame);
  // Both lossless drivers take the same arguments; kinds other than kJpegLossless end up as RLE.
  return (kind == kJpegLossless ? CompressJpegLosslessColor : CompressRleColor)(size, planar, pixels, frame);
}

// Empty when it can't be done.
std::vector<std::uint8_t> RgbOf(Bytes ybr, const FrameFormat& format) {
  const std::uint64_t size = DecodedByteCount(format.columns, format.rows, 3, format.bits_allocated);
  // Allows one padding byte after an odd size, and stops a huge format with few pixels before
  // memory is taken for it. For 2 x 2 pixels the size is 12, so 6 to 12 bytes go on to the
  // converter.
  if (ybr.size() > size + size % 2 || ybr.size() < size / 2) return {};  // no kind has fewer samples
  std::vector<std::uint8_t> rgb(size);
  NUV_image::TgbYBR converter(format.rows, format.columns, format.planar_configuration, format.photometric);
  if (!converter.Convert(ybr, rgb)) rgb.clear();
  return rgb;
}

}  // namespace

bool EncodeFramePixels(Bytes pixels, CompressedFrame& frame, const FrameFormat& format,
                       TransferSyntaxKind kind, std::uint8_t quality) {
  if (!IsCompressed(kind)) return false;
  const platform::Size size = {format.columns, format.rows};
  // Has to come before the test for colour, which YBR passes as well. The temporary lives until
  // EncodeRgb returns.
  if (format.IsYbr()) return EncodeRgb(size, false, RgbOf(pixels, format), frame, kind, quality);
  if (format.IsColor())
    return EncodeRgb(size, format.planar_configuration != 0, pixels, frame, kind, quality);
  if (kind == kLossy || !(format.IsGrey() || format.IsPalette())) return false;
  const bool as_jpeg = kind == kJpegLossless || (kind == kLossless && format.IsGrey());
  return (as_jpeg ? CompressJpegLosslessMonochrome : CompressRleMonochrome)(size, format.bits_allocated,
                                                                            pixels, frame);
}

}  // namespace NUV_dicom
