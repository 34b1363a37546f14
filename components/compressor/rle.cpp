#include "components/compressor/rle.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <vector>

namespace compressor {
namespace {

constexpr std::size_t kHeaderSize = 64;
constexpr std::size_t kLongestRun = 128;
// A shorter one would save nothing in the middle of a literal run.
constexpr std::size_t kShortestRepetition = 3;

// Bytes are compared eight at a time, and copied in whole blocks: both reach past the end of a row.
using Eight = std::uint64_t;
constexpr Eight kEachByte = 0x0101010101010101;
constexpr std::size_t kBlock = 32;

Eight EightAt(const std::uint8_t* at) {
  Eight bytes;
  std::memcpy(&bytes, at, sizeof bytes);
  return bytes;
}

// The first place before `end` whose byte is set in the eight that `marks` gives, else `end`.
template <typename Marks>
const std::uint8_t* FindFirst(const std::uint8_t* at, const std::uint8_t* end, Marks marks) {
  for (; at < end; at += sizeof(Eight)) {
    if (const Eight marked = marks(at))
      return at + std::min<std::ptrdiff_t>(std::countr_zero(marked) / 8, end - at);
  }
  return end;
}

// Up to the first of them, exactly the bytes that the next two equal.
Eight StartsOfRepetitions(const std::uint8_t* at) {
  const Eight differences = (EightAt(at) ^ EightAt(at + 1)) | (EightAt(at) ^ EightAt(at + 2));
  return (differences - kEachByte) & ~differences & kEachByte << 7;
}

std::uint8_t* PackRow(const std::uint8_t* at, const std::uint8_t* const end, std::uint8_t* out) {
  while (at < end) {
    const std::uint8_t* const limit = at + std::min<std::size_t>(kLongestRun, end - at);
    const Eight first = *at * kEachByte;
    std::size_t length = FindFirst(at, limit, [first](auto place) { return EightAt(place) ^ first; }) - at;
    if (length >= kShortestRepetition) {
      *out++ = 1 - length;
      *out++ = *at;
    } else {
      length = FindFirst(at + 1, limit, StartsOfRepetitions) - at;
      *out++ = length - 1;
      for (std::size_t i = 0; i < length; i += kBlock) std::memcpy(out + i, at + i, kBlock);
      out += length;
    }
    at += length;
  }
  return out;
}

// Of every `kStep`th byte from `source` on. No run crosses the end of a row.
template <std::size_t kStep>
std::uint8_t* PackSegment(platform::Size size, const std::uint8_t* source, std::uint8_t* out) {
  const std::size_t width = size.width;
  std::vector<std::uint8_t> room(width + kBlock);
  std::uint8_t* const row = room.data();
  for (std::int32_t y = 0; y < size.height; ++y) {
    const std::uint8_t* const from = source + y * width * kStep;
    for (std::size_t x = 0; x < width; ++x) row[x] = from[x * kStep];
    out = PackRow(row, row + width, out);
  }
  return out;
}

std::uint8_t* PackSegment(RleSource layout, std::size_t index, platform::Size size,
                          const std::uint8_t* source, std::uint8_t* out) {
  if (layout == RleSource::kWords)
    return PackSegment<2>(size, source + 1 - index, out);  // the high byte first
  if (layout == RleSource::kTriples) return PackSegment<3>(size, source + index, out);
  return PackSegment<1>(size, source + index * size.Area(), out);
}

}  // namespace

std::size_t EncodeRle(RleSource layout, platform::Size size, const std::uint8_t* source,
                      std::uint8_t* destination) {
  std::uint32_t header[kHeaderSize / sizeof(std::uint32_t)] = {};
  header[0] = SegmentCount(layout);
  std::uint8_t* out = destination + kHeaderSize;
  for (std::size_t k = 0; k < SegmentCount(layout); ++k) {
    header[1 + k] = out - destination;
    out = PackSegment(layout, k, size, source, out);
    if ((out - destination) % 2 != 0) *out++ = 0;
  }
  std::memcpy(destination, header, kHeaderSize);
  return out - destination;
}

}  // namespace compressor
