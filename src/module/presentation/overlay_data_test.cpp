/*
 * Checks the run encoding of overlay planes through its setters and decoders. Small planes written
 * out by hand pin down the box, the bit order and the run bytes, while random planes are encoded,
 * decoded and put back in place to compare with their source. `Drawn` turns an object into text,
 * and on the way checks that both decoders agree.
 */
#include "module/presentation/overlay_data.h"

#include <gtest/gtest.h>

#include <random>

#include "tests/wire.h"

namespace ndl_impl {
namespace {

using platform::Size;

// "left,top" and the rows of the box.
std::string Drawn(const TanOverlayData& data) {
  if (data.IsEmpty()) return "empty";
  // Filled with 0xEE, so that a pixel which a decoder leaves unwritten shows up as neither 0 nor
  // 1.
  Blob bytes(data.GetPixelCount(), 0xEE), bits(data.GetPackedSize(), 0xEE);
  EXPECT_EQ(data.DecodeToBytes(bytes), data.GetPixelCount());
  EXPECT_EQ(data.DecodeToBits(bits), data.GetPackedSize());
  std::string text = std::to_string(data.GetLeft()) + ',' + std::to_string(data.GetTop());
  for (std::size_t i = 0; i < bytes.size(); ++i) {
    EXPECT_EQ(bits[i / 8] >> i % 8 & 1, bytes[i]);
    if (i % data.GetWidth() == 0) text += ' ';
    text += bytes[i] ? '#' : '.';
  }
  return text;
}

TEST(OverlayData, KeepsTheBoxRoundTheSetPixels) {
  // In the second case 0x40 sets pixel 6, which is row 1 and column 1 at a width of 5, and 0x30
  // sets pixels 12 and 13 in row 2. The box therefore begins at 1,1 and is three columns wide.
  const struct {
    const char* name;
    Size size;
    const char* bits;
    const char* want;
  } cases[] = {
      {"first pixel", {8, 2}, "01 00", "0,0 #"},
      {"rows that begin inside a byte", {5, 3}, "40 30", "1,1 #.. .##"},
      {"nothing set", {8, 2}, "00 00", "empty"},
      {"padding and further frames", {3, 2}, "D0 FF", "1,1 #"},
      {"ends behind the box", {8, 4}, "00 06", "1,1 ##"},
      {"ends inside the box", {6, 2}, "60", "empty"},
      {"hostile size", {65535, 65535}, "02", "1,0 #"},
      {"no columns", {0, 2}, "FF", "empty"},
  };
  for (const auto& c : cases) {
    TanOverlayData data;
    const bool encoded = data.SetFromBits(Wire(c.bits), c.size);
    EXPECT_EQ(Drawn(data), c.want) << c.name;
    EXPECT_EQ(encoded, !data.IsEmpty()) << c.name;
  }
}

TEST(OverlayData, TakesOneBitOfWordsAndAnyColourOfTriples) {
  TanOverlayData data;
  // The words are little endian: FFEF has every bit but 12, and 0010 has bit 12 alone. The fifth
  // lies behind the 2 by 2 plane and is ignored.
  data.SetFromWords(Wire("FFEF 0010 0010 FFEF 0010"), {2, 2}, 12);
  EXPECT_EQ(Drawn(data), "0,0 .# #.");
  data.SetFromTriples(Wire("000000 000001 000000 010000"), {4, 1});
  EXPECT_EQ(Drawn(data), "1,0 #.#");
  EXPECT_FALSE(data.SetFromWords(Wire("FFFF"), {1, 1}, 40));
}

TEST(OverlayData, RunsCrossRowsAndEndAt127) {
  // The first row of 6 is blank and the other 50 are set, so the box has 300 pixels: 127 + 127 +
  // 46, the last stored as 0xAE. The leading 00 is the empty run that `Encode` starts with, as
  // pixel 0 is clear.
  Blob bits(39, 0xFF);
  bits[0] = 0xC0;
  TanOverlayData data;
  data.SetFromBits(bits, {6, 51});
  EXPECT_EQ(ToBlob(data.GetEncoded()), Wire("00 FF FF AE"));
}

TEST(OverlayData, CopiesShareTheirRuns) {
  TanOverlayData data;
  ASSERT_TRUE(data.SetFromBits(Wire("02"), {8, 1}));
  const TanOverlayData copy = data;
  EXPECT_EQ(copy.GetEncoded().data(), data.GetEncoded().data());
}

TEST(OverlayData, RandomPlanesComeBack) {
  // The fixed seed gives the same planes each time.
  std::mt19937 random(1);
  for (int longest = 1; longest <= 200; ++longest) {
    const Size size = {static_cast<int>(1 + random() % 150), static_cast<int>(1 + random() % 6)};
    Blob pixels, bits(size.Area() / 8 + 1);
    for (bool value = false; std::ssize(pixels) < size.Area(); value = !value) {
      // May add nothing, which joins two runs of the other value. Lengths up to 200 go beyond the
      // 127 of one byte.
      pixels.resize(pixels.size() + random() % (longest + 1), value);
    }
    pixels.resize(size.Area());
    for (std::size_t i = 0; i < pixels.size(); ++i) bits[i / 8] |= pixels[i] << i % 8;

    TanOverlayData data;
    data.SetFromBits(bits, size);
    // Zeros stand for what lies outside the box, so a plane without set pixels compares equal too.
    Blob box(data.GetPixelCount()), plane(size.Area());
    data.DecodeToBytes(box);
    for (int row = 0; row < data.GetHeight(); ++row) {
      std::copy_n(&box[row * data.GetWidth()], data.GetWidth(),
                  &plane[(data.GetTop() + row) * size.width + data.GetLeft()]);
    }
    ASSERT_EQ(plane, pixels) << "runs up to " << longest;
  }
}

TEST(OverlayData, RunsThatOutgrowTheBoxStayInsideTheBuffer) {
  TanOverlayData data;
  data.SetFromBits(Wire("03"), {2, 1});
  // Claims 254 pixels for a box of 2. The first run is cut to 2 pixels and the second is skipped,
  // yet both are counted.
  data.SetEncoded(Wire("FF FF"));
  Blob bytes(2), bits(1);
  EXPECT_EQ(data.DecodeToBytes(bytes), 254);
  EXPECT_EQ(data.DecodeToBits(bits), 0);
  EXPECT_EQ(bits, Wire("03"));
}

}  // namespace
}  // namespace ndl_impl
