#include "components/decompressor/rle.h"

#include <algorithm>
#include <array>
#include <cstring>

namespace decompressor {
namespace {

constexpr std::size_t kHeaderSize = 64;
constexpr std::size_t kLongestRun = 128;
constexpr std::uint8_t kIdle = 128;  // a code for nothing
// The segments are unpacked side by side, so many bytes at a time: they are still in the cache when merged.
constexpr std::size_t kStretch = 4096;
// Runs are written in whole blocks, which is much faster than a copy of the exact length.
constexpr std::size_t kBlock = 32;

class Segment {
 public:
  void Open(platform::Bytes packed) { packed_ = packed; }

  // The next `count` bytes, at most `kStretch`, valid until the next call. Null when the segment ends early.
  const std::uint8_t* Unpack(std::size_t count) {
    // The last run of the previous call may have reached into this one.
    std::memmove(unpacked_.data(), unpacked_.data() + taken_, filled_ - taken_);
    std::size_t filled = filled_ - taken_;
    platform::Bytes packed = packed_;
    while (filled < count) {
      if (packed.size() < 2) return nullptr;
      const std::size_t code = packed[0];
      std::uint8_t* const out = unpacked_.data() + filled;
      std::size_t length = 0;
      if (code < 128) {
        length = std::min(code + 1, packed.size() - 1);
        if (packed.size() > kLongestRun) {
          for (std::size_t i = 0; i < length; i += kBlock) std::memcpy(out + i, &packed[1 + i], kBlock);
        } else {
          std::memcpy(out, &packed[1], length);
        }
        packed = packed.subspan(1 + length);
      } else if (code != kIdle) {
        length = 257 - code;
        const std::uint8_t value = packed[1];
        for (std::size_t i = 0; i < length; i += kBlock) std::memset(out + i, value, kBlock);
        packed = packed.subspan(2);
      } else {
        packed = packed.subspan(1);
      }
      filled += length;
    }
    packed_ = packed;
    filled_ = filled;
    taken_ = count;
    return unpacked_.data();
  }

  // Whether only padding is left: zeros, or one byte of whatever value, which is too short for a run. The
  // last run may be too long, as some writers have it.
  bool IsAtEnd() const {
    return packed_.size() < 2 ||
           std::ranges::all_of(packed_, [](std::uint8_t code) { return code == 0 || code == kIdle; });
  }

 private:
  platform::Bytes packed_;
  std::size_t filled_ = 0;
  std::size_t taken_ = 0;
  std::array<std::uint8_t, kStretch + kLongestRun> unpacked_;
};

template <std::size_t kSegments>
bool Decode(platform::Bytes frame, std::size_t count, std::uint8_t* destination) {
  const auto header = [&](std::size_t word) { return platform::Load<std::uint32_t>(&frame[4 * word]); };
  if (frame.size() < kHeaderSize || header(0) != kSegments) return false;

  std::array<Segment, kSegments> segments;
  for (std::size_t k = 0; k < kSegments; ++k) {
    const std::size_t start = header(1 + k);
    const std::size_t end = k + 1 < kSegments ? header(2 + k) : frame.size();
    if (start < kHeaderSize || start > end || end > frame.size()) return false;
    // Of a word, the high byte's segment comes first.
    segments[kSegments == 2 ? 1 - k : k].Open(frame.subspan(start, end - start));
  }

  for (std::size_t done = 0; done < count; done += kStretch) {
    const std::size_t stretch = std::min(kStretch, count - done);
    std::array<const std::uint8_t*, kSegments> planes;
    for (std::size_t k = 0; k < kSegments; ++k) {
      planes[k] = segments[k].Unpack(stretch);
      if (!planes[k]) return false;
    }
    for (std::size_t i = 0; i < stretch; ++i) {
      for (const std::uint8_t* plane : planes) *destination++ = plane[i];
    }
  }
  return std::ranges::all_of(segments, &Segment::IsAtEnd);
}

}  // namespace

bool DecodeRle(platform::Bytes frame, RlePixel pixel, std::size_t count, std::uint8_t* destination) {
  if (pixel == RlePixel::kByte) return Decode<1>(frame, count, destination);
  if (pixel == RlePixel::kWord) return Decode<2>(frame, count, destination);
  return Decode<3>(frame, count, destination);
}

}  // namespace decompressor
