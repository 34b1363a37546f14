/*
 * Checks the finders on byte strings built from a few small pieces. One table drives the JPEG and
 * the RLE finder alike and pairs each input with the wanted offsets, or with nothing for a
 * failure. The offsets follow from the sizes of the pieces, so changing a piece moves them.
 */
#include "pixel/frame_finders.h"

#include <gtest/gtest.h>

#include <string>

namespace NUV_dicom {
namespace {

using namespace std::literals;
using platform::AsBytes;
using Starts = std::vector<std::uint32_t>;

const std::string kStart = "\xFF\xD8";
// The suffix keeps the zeros inside the literal. The length of 8 counts itself and all that
// follows it.
const std::string kFrameHeader = "\xFF\xC0\0\x08\x08\0\1\0\1\3"s;
const std::string kJpeg = kStart + kFrameHeader + "scan\xFF\xD9";  // 18 bytes

// `size` must cover the words of `header`, since the copy doesn't check. The rest is zero, so a
// length that isn't given reads as 0.
std::string Rle(std::initializer_list<std::uint32_t> header, std::size_t size) {
  std::string frame(size, '\0');
  std::memcpy(frame.data(), header.begin(), 4 * header.size());
  return frame;
}

TEST(FrameFinders, FindWhereFramesStart) {
  // The segment's length, 0x14, is 20: 2 for itself and 18 for the stream inside. The walk steps
  // from 2 to 24, over the inner start.
  const std::string with_thumbnail = kStart + "\xFF\xE1\0\x14"s + kJpeg + kFrameHeader;
  std::string endless;
  for (int i = 0; i < 1 << 20; ++i) endless += kStart;
  const struct {
    const char* name;
    decltype(&FindJpegFrameStarts) find;
    std::string bytes;
    std::int32_t count;
    std::optional<Starts> want;
  } cases[] = {
      {"two streams", FindJpegFrameStarts, kJpeg + kJpeg, 2, Starts{0, 18}},
      {"one too few", FindJpegFrameStarts, kJpeg + kJpeg, 3, {}},
      {"odd offset", FindJpegFrameStarts, kJpeg + "x" + kJpeg + "x" + kJpeg, 2, Starts{0, 38}},
      {"start without a header", FindJpegFrameStarts, kJpeg + kStart + "xxxx" + kJpeg, 2, Starts{0, 24}},
      {"thumbnail", FindJpegFrameStarts, with_thumbnail + kJpeg, 2, Starts{0, 34}},
      {"TEM and fill", FindJpegFrameStarts, kStart + "\xFF\x01\xFF" + kFrameHeader, 1, Starts{0}},
      {"segment beyond the end", FindJpegFrameStarts, kStart + "\xFF\xE0\xFF\xFFxx", 1, {}},
      {"only starts, in linear time", FindJpegFrameStarts, endless, 1, {}},
      {"negative count", FindJpegFrameStarts, kJpeg, -1, {}},
      {"standard header", FindRleFrameStarts, Rle({1, 64}, 200), 1, Starts{0}},
      {"standard header runs to the end", FindRleFrameStarts, Rle({1, 64}, 80) + Rle({1, 64}, 80), 2, {}},
      {"header with length", FindRleFrameStarts, Rle({2, 64, 70, 80}, 80) + Rle({1, 64}, 70), 2,
       Starts{0, 80}},
      {"no segments", FindRleFrameStarts, Rle({0}, 80), 1, {}},
      {"too many segments", FindRleFrameStarts, Rle({16, 64}, 64), 1, {}},
      {"offset outside", FindRleFrameStarts, Rle({1, 81}, 80), 1, {}},
      {"doesn't advance", FindRleFrameStarts, Rle({1, 0}, 80), 1 << 30, {}},
      {"cut header", FindRleFrameStarts, Rle({1, 64}, 63), 1, {}},
  };
  for (const auto& c : cases) {
    Starts starts;
    // After a failure, the offsets already appended aren't compared.
    EXPECT_EQ(c.find(AsBytes(c.bytes), c.count, starts) ? std::optional(starts) : std::nullopt, c.want)
        << c.name;
  }
}

TEST(FrameFinders, ReadTheComponentCountWhenItIsThere) {
  std::int32_t count = 7;
  EXPECT_FALSE(ReadJpegComponentCount(AsBytes(kFrameHeader), count));
  // The header is found at 2, but its count would be at 2 + 9 = 11, just past these bytes.
  EXPECT_TRUE(ReadJpegComponentCount(AsBytes(kJpeg).first(11), count));
  EXPECT_EQ(count, 7);
  EXPECT_TRUE(ReadJpegComponentCount(AsBytes(kJpeg), count));
  EXPECT_EQ(count, 3);
}

}  // namespace
}  // namespace NUV_dicom
