// JPEG streams: we read the headers, DCMTK's codecs decode the scans.
#pragma once

#include <cstdint>
#include <optional>

#include "include/components/decompressor.h"
#include "platform/bytes.h"

namespace decompressor {

// Borrows the bytes of the stream.
struct JpegStream {
  std::uint64_t DecodedSize() const {
    return std::uint64_t{precision > 8 ? 2u : 1u} * width * height * components;
  }

  std::int32_t width = 0;
  std::int32_t height = 0;
  std::int32_t components = 0;
  std::int32_t precision = 0;
  bool lossless = false;
  components::JpegColors colors = components::JpegColors::kAsTheyAre;  // what is coded as YCC becomes RGB
  platform::Bytes headers;  // up to and including that of the first scan
  platform::Bytes scans;    // the rest
};

// Nothing for broken headers, a kind of stream that we don't decode, one too short for its size, or a frame
// of 4 GiB or more.
std::optional<JpegStream> ReadJpegHeaders(platform::Bytes bytes);

// Writes every sample of the frame. False when the codec had to make some of them up, or has lossless codes
// left over: both tell of damage.
bool DecodeJpeg(const JpegStream& stream, std::uint8_t* destination);

}  // namespace decompressor
