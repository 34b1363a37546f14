#include "pixel/frame_finders.h"

#include <algorithm>
#include <limits>

namespace NUV_dicom {
namespace {

using platform::Bytes;

// The second bytes of JPEG's markers.
enum Marker : std::uint8_t {
  kStuffedZero = 0x00,
  kFirstReserved = 0x02,
  kFirstFrame = 0xC0,
  kHuffmanTables = 0xC4,
  kExtension = 0xC8,
  kArithmeticTables = 0xCC,
  kLastFrame = 0xCF,
  kFirstRestart = 0xD0,
  kStartOfImage = 0xD8,
  kEndOfImage = 0xD9,
  kPrefix = 0xFF,  // the first byte of them all; any number of these may fill a gap
};

bool BeginsLikeJpeg(Bytes bytes) {
  return bytes.size() >= 2 && bytes[0] == kPrefix && bytes[1] == kStartOfImage;
}

bool IsStartOfFrame(std::uint8_t marker) {
  return marker >= kFirstFrame && marker <= kLastFrame && marker != kHuffmanTables && marker != kExtension &&
         marker != kArithmeticTables;
}

bool HasSegment(std::uint8_t marker) {
  return marker >= kFirstFrame && (marker < kFirstRestart || marker > kEndOfImage);
}

struct MarkerWalk {
  bool found;
  std::size_t end;  // at the frame header's marker, or wherever the walk gave up
};

MarkerWalk FindJpegFrameHeader(Bytes bytes) {
  if (!BeginsLikeJpeg(bytes)) return {false, 0};
  std::size_t at = 2;
  while (at + 4 < bytes.size() && bytes[at] == kPrefix) {
    const std::uint8_t marker = bytes[at + 1];
    if (IsStartOfFrame(marker)) return {true, at};
    if (marker == kStuffedZero || marker == kFirstReserved) break;
    if (marker == kPrefix) {
      ++at;  // a fill byte
    } else {
      at += 2 + (HasSegment(marker) ? platform::Load<std::uint16_t>(&bytes[at + 2], std::endian::big) : 0);
    }
  }
  return {false, at};
}

// As far as a 32-bit offset reaches.
Bytes Addressable(Bytes bytes) {
  return bytes.first(std::min<std::size_t>(bytes.size(), std::numeric_limits<std::uint32_t>::max()));
}

}  // namespace

bool FindJpegFrameStarts(Bytes bytes, std::int32_t frame_count, std::vector<std::uint32_t>& starts) {
  if (!BeginsLikeJpeg(bytes)) return frame_count == 0;
  bytes = Addressable(bytes);
  for (std::size_t at = 0; frame_count > 0 && at < bytes.size();) {
    const MarkerWalk walk = FindJpegFrameHeader(bytes.subspan(at));
    if (walk.found) {
      starts.push_back(at);
      --frame_count;
    }
    // No byte is walked twice, and a thumbnail inside a segment isn't taken for a frame.
    at += std::max<std::size_t>(2, walk.end + walk.end % 2);
  }
  return frame_count == 0;
}

bool FindRleFrameStarts(Bytes bytes, std::int32_t frame_count, std::vector<std::uint32_t>& starts) {
  constexpr std::size_t kHeaderSize = 64;
  constexpr std::uint32_t kMostSegments = 15;  // the header has room for no more offsets
  bytes = Addressable(bytes);
  for (std::size_t at = 0; frame_count > 0 && at + kHeaderSize <= bytes.size(); --frame_count) {
    const auto header = [&](std::size_t word) {
      return platform::Load<std::uint32_t>(&bytes[at + 4 * word]);
    };
    const std::uint32_t segments = header(0);
    if (segments == 0 || segments > kMostSegments) return false;
    const std::size_t last_segment = header(segments);
    if (last_segment < kHeaderSize || at + last_segment > bytes.size()) return false;
    starts.push_back(at);
    const std::size_t length = segments < kMostSegments ? header(segments + 1) : 0;
    at = length >= last_segment ? at + length : bytes.size();
  }
  return frame_count == 0;
}

bool ReadJpegComponentCount(Bytes bytes, std::int32_t& count) {
  constexpr std::size_t kCountOffset = 9;  // after marker, length, precision, height and width
  const MarkerWalk walk = FindJpegFrameHeader(bytes);
  if (walk.found && walk.end + kCountOffset < bytes.size()) count = bytes[walk.end + kCountOffset];
  return BeginsLikeJpeg(bytes);
}

std::optional<bool> IsLosslessJpeg(Bytes bytes) {
  constexpr std::uint8_t kLosslessBits = 0b11;  // of a frame's marker
  const MarkerWalk walk = FindJpegFrameHeader(bytes);
  return walk.found ? std::optional((bytes[walk.end + 1] & kLosslessBits) == kLosslessBits) : std::nullopt;
}

}  // namespace NUV_dicom
