// Input: a bare JPEG stream. The data set is made to agree with it, so that the codec is reached.
#include <vector>

#include "pixel/frame_decoding.h"
#include "pixel/frame_drivers.h"
#include "pixel/frame_finders.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  using namespace NUV_dicom;
  const platform::Bytes stream(data, size);
  std::vector<std::uint32_t> starts;
  FindJpegFrameStarts(stream, 3, starts);
  std::int32_t components = 0;
  ReadJpegComponentCount(stream, components);

  const auto shape = ReadJpegShape(stream);
  if (shape && shape->ByteCount() > UINT32_MAX) __builtin_trap();
  if (!shape || shape->ByteCount() > 1 << 20) return 0;  // large frames only slow the search down
  const auto [width, height, samples, precision, colors] = *shape;
  std::vector<std::uint8_t> pixels;
  DecodeFramePixels(stream, pixels, {width, height, precision, "RGB", 0}, TransferSyntaxKind::kLossy);
  // Three components, or three planes in one; then samples that may have to be widened.
  const FrameFormat colour{width, samples == 3 ? height : height / 3, 8, "YBR_FULL_422", 1};
  DecodeFramePixels(stream, pixels, colour, TransferSyntaxKind::kJpegLossless);
  DecodeFramePixels(stream, pixels, {width, height, 16, "MONOCHROME2", 0}, TransferSyntaxKind::kJpegLossless);
  return 0;
}
