#include <utility>

#include "components/decompressor/jpeg.h"

namespace decompressor {
namespace {

using components::JpegColors;
using platform::Bytes;

enum Marker : std::uint8_t {
  kTemporary = 0x01,
  kBaselineFrame = 0xC0,  // extended and progressive frames lie between this and the next
  kLosslessFrame = 0xC3,
  kFirstRestart = 0xD0,
  kLastRestart = 0xD7,
  kStartOfScan = 0xDA,
  kJfif = 0xE0,
  kAdobe = 0xEE,
};

struct Segment {
  std::uint8_t marker;
  Bytes content;
};

// Passes over fill and stray bytes just as the codec will, so that both see the same frame header.
std::optional<Segment> ReadSegment(platform::ByteCursor& cursor) {
  std::uint8_t previous = 0;
  while (const auto byte = cursor.Read<std::uint8_t>()) {
    const bool has_content =
        *byte > kTemporary && *byte != 0xFF && (*byte < kFirstRestart || *byte > kLastRestart);
    if (previous == 0xFF && has_content) {
      const std::uint16_t length = cursor.Read<std::uint16_t>(std::endian::big).value_or(0);
      const auto content = length >= 2 ? cursor.Take(length - 2) : std::nullopt;
      return content ? std::optional(Segment{*byte, *content}) : std::nullopt;
    }
    previous = *byte;
  }
  return std::nullopt;
}

// Of the three components of a frame, each of which has a byte for its name, sampling and quantisation table.
enum Field : std::size_t { kName, kSampling, kTable };
bool AreAlike(Bytes components, Field field) {
  return components[field] == components[3 + field] && components[field] == components[6 + field];
}

// For a stream that doesn't say.
bool LookLikeYCbCr(Bytes components) {
  const auto are_named = [&](std::uint8_t first, std::uint8_t second, std::uint8_t third) {
    return components[0] == first && components[3] == second && components[6] == third;
  };
  // Slide scanners write RGB under the names 0, 1, 2. A YCbCr coder is thriftier with colour than with light.
  return !are_named('R', 'G', 'B') &&
         !(are_named(0, 1, 2) && AreAlike(components, kSampling) && AreAlike(components, kTable));
}

// A Huffman code has at least one bit, and stands for one lossless sample or one block of a lossy frame.
bool IsLongEnough(const JpegStream& stream) {
  constexpr std::uint64_t kMostPixelsPerBlock = 2 * 8 * 8;  // no component need have the full resolution
  const std::uint64_t pixels = static_cast<std::uint64_t>(stream.width) * stream.height;
  return pixels <= stream.scans.size() * 8 * (stream.lossless ? 1 : kMostPixelsPerBlock);
}

std::optional<JpegStream> Describe(const Segment& frame, std::optional<bool> declared_ycbcr, Bytes headers,
                                   Bytes scans) {
  const Bytes fields = frame.content;
  if (fields.size() < 6 || fields.size() != 6u + 3 * fields[5]) return std::nullopt;
  JpegStream stream{.width = platform::Load<std::uint16_t>(&fields[3], std::endian::big),
                    .height = platform::Load<std::uint16_t>(&fields[1], std::endian::big),
                    .components = fields[5],
                    .precision = fields[0],
                    .lossless = frame.marker == kLosslessFrame,
                    .headers = headers,
                    .scans = scans};
  const bool known_precision = stream.lossless ? stream.precision >= 2 && stream.precision <= 16
                                               : stream.precision == 8 || stream.precision == 12;
  const bool colour = stream.components == 3 && stream.precision <= 8;
  if (!known_precision || (stream.components != 1 && !colour)) return std::nullopt;
  if (stream.width == 0 || stream.height == 0 || !IsLongEnough(stream)) return std::nullopt;
  if (!std::in_range<std::uint32_t>(stream.DecodedSize())) return std::nullopt;
  const Bytes components = fields.subspan(6);
  if (colour && !stream.lossless && declared_ycbcr.value_or(LookLikeYCbCr(components)))
    stream.colors = AreAlike(components, kSampling) ? JpegColors::kYcc : JpegColors::kSubsampledYcc;
  return stream;
}

}  // namespace

std::optional<JpegStream> ReadJpegHeaders(Bytes bytes) {
  platform::ByteCursor cursor(bytes);
  if (cursor.Read<std::uint16_t>(std::endian::big) != 0xFFD8) return std::nullopt;
  Segment frame{};
  std::optional<bool> declared_ycbcr;
  while (const auto segment = ReadSegment(cursor)) {
    const std::string_view text = platform::AsChars(segment->content);
    if (segment->marker >= kBaselineFrame && segment->marker <= kLosslessFrame) {
      frame = *segment;
    } else if (segment->marker == kAdobe && text.size() >= 12 && text.starts_with("Adobe")) {
      declared_ycbcr = text[11] != 0;
    } else if (segment->marker == kJfif && text.starts_with("JFIF") && !declared_ycbcr.has_value()) {
      declared_ycbcr = true;
    } else if (segment->marker == kStartOfScan) {
      return Describe(frame, declared_ycbcr, bytes.first(bytes.size() - cursor.rest().size()), cursor.rest());
    }
  }
  return std::nullopt;
}

}  // namespace decompressor
