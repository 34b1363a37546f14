// The steps, and the calls and operations that are made of them.
#include "pixel/samples.h"

#include <gtest/gtest.h>

#include <cmath>

#include "pixel/lookup_operations.h"
#include "pixel/normalization.h"

namespace NUV_image {
namespace {

using Buffer = std::vector<std::uint8_t>;
using Values = std::vector<int>;
using Entries = std::vector<std::uint16_t>;

// The values many times over, so that each meets both the vectorised part of a loop and its tail.
Buffer Pack(int bits_allocated, const Values& values) {
  // Each sample takes its low byte first, and a word its high byte after that.
  Buffer samples;
  for (int copy = 0; copy < 37; ++copy) {
    for (const int value : values) {
      samples.push_back(value);
      // The shift keeps the sign, so -2 becomes 0xFE, 0xFF, just as the word is stored. What lies
      // above the word is cut off.
      if (bits_allocated == 16) samples.push_back(value >> 8);
    }
  }
  return samples;
}

// Both ways of applying an operation must agree.
Buffer Applied(iSTATIC_IMAGE_OPERATION&& operation, Buffer samples) {
  // Apply runs first, while the samples are still the source. ApplyInPlace then overwrites them,
  // and the copy must equal that. Both calls answer with the number of source bytes, so this
  // helper suits only operations whose output is as long as their input.
  Buffer copy(operation.OutputSize(samples.size()));
  EXPECT_EQ(operation.Apply(samples, copy), samples.size());
  EXPECT_EQ(operation.ApplyInPlace(samples), samples.size());
  EXPECT_EQ(copy, samples);
  return samples;
}

// With 12 stored bits and high bit 15 the samples move down by 4, so 0xABCD becomes 0xABC and
// 0x000F becomes 0. With high bit 13 they move by 2: 0x3FFC gives 0xFFF, which is -1 in 12 signed
// bits, and 0xC004 gives 1 once the bits above are gone.
TEST(Samples, StoredBitsComeDownAndLoseTheirNeighbours) {
  const struct {
    const char* name;
    SampleFormat format, want_format;
    Values samples, want;
  } cases[] = {
      {"at the top", {16, 12, 15, false}, {16, 12, 11, false}, {0xABCD, 0x000F}, {0xABC, 0}},
      {"stray bits", {16, 12, 11, false}, {16, 12, 11, false}, {0xF123}, {0x123}},
      {"signed", {16, 12, 11, true}, {16, 16, 15, true}, {0x800, 0x7FF, 0xF7FF}, {-2048, 2047, 2047}},
      {"signed in the middle", {16, 12, 13, true}, {16, 16, 15, true}, {0x3FFC, 0xC004}, {-1, 1}},
      {"signed bytes", {8, 6, 6, true}, {8, 8, 7, true}, {0x40, 0x3F, 0x82}, {-32, 31, 1}},
      {"all bits", {16, 16, 15, true}, {16, 16, 15, true}, {-32768, 32767}, {-32768, 32767}},
      {"more bits than there are", {8, 200, 7, false}, {8, 200, 7, false}, {255}, {255}},
      {"high bit outside", {16, 12, 65535, false}, {16, 12, 11, false}, {0xFFFF}, {0}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    const int bits = c.format.bits_allocated;
    EXPECT_EQ(Applied(TgbPixelDataCorrector(c.format), Pack(bits, c.samples)), Pack(bits, c.want));
    // Signed samples end with their sign in all upper bits, so their format then counts 16 stored
    // bits, or 8 for bytes. Unsigned ones keep their count, and only the high bit comes down to
    // 11.
    EXPECT_EQ(TgbPixelDataCorrector(c.format).Prepare(), c.want_format);
  }
}

// Padding from 50 to 100 at the low end takes 120, the smallest sample above it. Where the padding
// is just 100 and 100 is already the smallest sample, nothing changes. As a signed byte 200 would
// be -56 and no candidate. An end of 356 must not be cut to a byte: it would become 100, and 50
// would be replaced.
TEST(Samples, PaddingTakesTheNearestValueOfThePicture) {
  const struct {
    const char* name;
    int bits;
    bool is_signed;
    Padding padding;
    Values samples, want;
  } cases[] = {
      {"low end", 16, false, {true, 50, 100}, {50, 100, 120, 40000}, {120, 120, 120, 40000}},
      {"high end", 16, false, {false, 3000, 40000}, {10, 3000, 40000, 2500}, {10, 2500, 2500, 2500}},
      {"signed low end", 16, true, {true, -1100, -2000}, {-2000, -1024, 5}, {-1024, -1024, 5}},
      {"signed high end", 16, true, {false, 7, 0}, {-9, -5, 7}, {-9, -5, -5}},
      {"bytes are unsigned", 8, true, {true, 0, 100}, {50, 200}, {200, 200}},
      {"is the extreme", 16, false, {true, 100, 100}, {100, 120}, {100, 120}},
      {"amid the picture", 16, true, {true, 0, 0}, {-900, 0, 5, 900}, {-900, 5, 5, 900}},
      {"nothing but the limit above", 16, true, {true, -5, 0}, {-5, 32767}, {-5, 32767}},
      {"outside the type", 8, false, {true, 0, 256 + 100}, {50, 200}, {50, 200}},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(Applied(TgbPaddingCorrector(c.bits, c.is_signed, c.padding), Pack(c.bits, c.samples)),
              Pack(c.bits, c.want))
        << c.name;
  }
}

// The slope 0.5 with intercept -1.25 turns -3 into -2.75 and then -2, and 2 into -0.25 and then 0.
// Clamping follows the sign of the output: 65535 - 1024 is 64511, which a signed word holds as
// 32767, while 2 x 40000 stops at 65535 because that output can't be negative. Slope and intercept
// both zero leave the samples alone, and a result that is not a number becomes 0.
TEST(Samples, RescaleRoundsTowardZeroAndClamps) {
  const struct {
    const char* name;
    float slope, intercept;
    int bits, high_bit;
    bool is_signed;
    Values samples, want;
  } cases[] = {
      {"CT", 1, -1024, 16, 11, false, {0, 4095}, {-1024, 3071}},
      {"all bits become signed", 1, -1024, 16, 15, false, {0, 33791, 65535}, {-1024, 32767, 32767}},
      {"signed becomes unsigned", 1, 32768, 16, 15, true, {-32768, 32767}, {0, 65535}},
      {"signed stays in range", 1, -1024, 16, 15, true, {-32768, 0}, {-32768, -1024}},
      {"bright stays bright", 2, 0, 16, 15, false, {30000, 40000}, {60000, 65535}},
      {"fractions", 0.5, -1.25, 16, 15, true, {-3, 2, 5}, {-2, 0, 1}},
      {"small slope", 0.001, 0, 16, 15, false, {60000}, {60}},
      {"negative slope", -2, 8190, 16, 11, false, {0, 4095}, {8190, 0}},
      {"negative slope below zero", -2, 0, 16, 11, false, {4095}, {-8190}},
      {"bytes", 2, -100, 8, 7, false, {10, 100, 200}, {0, 100, 255}},
      {"switched off", 0, 0, 16, 15, false, {7}, {7}},
      {"huge intercept", 1, 1e30, 16, 15, false, {7}, {65535}},
      {"not a number", NAN, 0, 16, 15, false, {7}, {0}},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(Applied(TgbModalityLUT(c.slope, c.intercept, c.bits, c.high_bit, c.is_signed),
                      Pack(c.bits, c.samples)),
              Pack(c.bits, c.want))
        << c.name;
  }
}

// A table that begins at -1 gives -2000 its first entry and 5000 its last. First values at the
// limits of 32 bits make a plain difference from the sample overflow. Byte samples keep entries
// that fit in a byte; otherwise the range of the entries is stretched over 0 to 255. From 1000 to
// 9000 the entry 3000 becomes 2000 x 255 / 8000, or 63, and 9000 counts although no sample reaches
// it.
TEST(Samples, TablesKeepTheWidthOfTheSamples) {
  const struct {
    const char* name;
    int first_mapped;
    Entries entries;
    int bits_per_entry, bits;
    bool is_signed;
    Values samples, want;
  } cases[] = {
      {"signed", -1, {10, 60000, 30}, 16, 16, true, {-2000, -1, 0, 5000}, {10, 10, 60000, 30}},
      {"unsigned", 40000, {10, 20, 30}, 16, 16, false, {5, 40001, 65535}, {10, 20, 30}},
      {"begins below the samples", -1, {10, 20, 30}, 16, 16, false, {0, 1, 9}, {20, 30, 30}},
      {"wholly below the samples", INT32_MIN, {10, 20}, 16, 16, true, {-32768, 32767}, {20, 20}},
      {"wholly above the samples", INT32_MAX, {10, 20}, 16, 16, true, {-32768, 32767}, {10, 10}},
      {"words through a table of bytes", 0, {10, 20}, 8, 16, false, {1, 0}, {20, 10}},
      {"bytes", 254, {10, 20, 30}, 8, 8, true, {0, 255}, {10, 20}},
      {"words that fit", 0, {10, 20, 255}, 16, 8, false, {0, 1, 2}, {10, 20, 255}},
      {"wide range squeezed", 0, {1000, 3000, 5000, 9000}, 16, 8, false, {0, 1, 2}, {0, 63, 127}},
      {"narrow range spread", 0, {1000, 1004, 1010}, 16, 8, false, {0, 1, 2}, {0, 102, 255}},
      {"no range", 0, {1000}, 16, 8, false, {0, 9}, {0, 0}},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(Applied(TgbModalityLUT({c.first_mapped, c.entries}, c.bits_per_entry, c.bits, c.is_signed),
                      Pack(c.bits, c.samples)),
              Pack(c.bits, c.want))
        << c.name;
  }
}

TEST(Samples, ATableCanBeChanged) {
  const std::uint16_t first[] = {10, 20}, longer[] = {1, 2, 3}, shorter[] = {7};
  TgbLUT lut({}, 8, 8, false);
  // Takes its samples by value, so each call starts from fresh bytes.
  const auto apply = [&](std::vector<std::uint8_t> samples) {
    lut.ApplyInPlace(samples);
    return samples;
  };
  ASSERT_TRUE(lut.SetTable({5, first}, 8));
  EXPECT_EQ(apply({5, 7}), (std::vector<std::uint8_t>{10, 20}));
  // Loading replaces entries but keeps the first mapped value 5 and the count of 2. The third
  // entry of the longer table is dropped, and the shorter one replaces only the first. That leaves
  // 7, 2, so sample 7 still takes the last entry, 2.
  lut.LoadTable(longer);
  lut.LoadTable(shorter);
  EXPECT_EQ(apply({5, 7}), (std::vector<std::uint8_t>{7, 2}));
}

// Without entries there is no nearest one to take, so the operations answer 0 and set an error
// text.
TEST(Samples, EmptyTablesFail) {
  Buffer samples(6);
  TgVOILUT table({}, 16, 16, false);
  TgbPaletteColor palette({}, 16, 8, false);
  for (auto* operation : std::initializer_list<iSTATIC_IMAGE_OPERATION*>{&table, &palette}) {
    EXPECT_EQ(operation->ApplyInPlace(samples), 0);
    EXPECT_EQ(operation->GetLastError(), "Memory allocation error");
  }
}

// In place, the samples fill the first third of the frame, here the words 0 and -1 in 4 of 12
// bytes. Each gives the high byte of its entry in every colour, and the planes follow each other
// closely: 2, 1, then 4, 3, then 6, 5. The rest keeps its 9s.
TEST(Samples, PaletteIndicesBecomeThreePlanes) {
  const Entries red{0x0100, 0x02FF}, green{0x0300, 0x0400}, blue{0x0500, 0x0600};
  TgbPaletteColor of_words({-1, red, green, blue}, 16, 16, true);
  Buffer frame{0, 0, 0xFF, 0xFF, 9, 9, 9, 9, 9, 9, 9, 9};
  EXPECT_EQ(of_words.ApplyInPlace(frame), 12);
  EXPECT_EQ(frame, (Buffer{2, 1, 4, 3, 6, 5, 9, 9, 9, 9, 9, 9}));

  // Into another buffer the planes of two samples begin 4 bytes apart, at 0, 4 and 8. The call
  // needs 14 bytes in all and refuses the 12 of the frame.
  const Entries narrow{7, 8};
  TgbPaletteColor of_bytes({10, narrow, narrow, narrow}, 8, 8, false);
  EXPECT_EQ(of_bytes.Apply(Buffer{200, 0}, frame), 0);
  Buffer planes(14);
  EXPECT_EQ(of_bytes.Apply(Buffer{200, 0}, planes), 14);
  EXPECT_EQ(planes, (Buffer{8, 7, 0, 0, 8, 7, 0, 0, 8, 7, 0, 0, 0, 0}));
}

// The arguments are rows, columns, samples per pixel, bits and planar configuration. Interleaved
// rows of 2 pixels move as 6 bytes, while planar ones move as 2 bytes within their own plane, so
// that colours stay in place.
TEST(Samples, RowsChangePlaces) {
  const Buffer frame{1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12};
  EXPECT_EQ(Applied(TgbImageFlipRows(3, 2, 1, 16, 1), frame),
            (Buffer{9, 10, 11, 12, 5, 6, 7, 8, 1, 2, 3, 4}));
  EXPECT_EQ(Applied(TgbImageFlipRows(2, 2, 3, 8, 0), frame), (Buffer{7, 8, 9, 10, 11, 12, 1, 2, 3, 4, 5, 6}));
  EXPECT_EQ(Applied(TgbImageFlipRows(2, 2, 3, 8, 1), frame), (Buffer{3, 4, 1, 2, 7, 8, 5, 6, 11, 12, 9, 10}));
  Buffer too_small(11);
  EXPECT_EQ(TgbImageFlipRows(2, 2, 3, 8, 1).ApplyInPlace(too_small), 0);
}

// Only unsigned words lose their lowest bit, so 3 and 65535 count as 2 and 65534, while -32767 and
// 4001 stay exact. A single byte holds no whole word and gives zeros.
TEST(Samples, TheRangeScanMissesNoSample) {
  EXPECT_EQ(ScanPixelRange(8, true, Buffer{7, 7, 7, 7, 200, 3}), (ValueRange{3, 200}));
  EXPECT_EQ(ScanPixelRange(16, true, Pack(16, {5, -32767, 4001})), (ValueRange{-32767, 4001}));
  EXPECT_EQ(ScanPixelRange(16, false, Pack(16, {3, 65535, 4001})), (ValueRange{2, 65534}));
  EXPECT_EQ(ScanPixelRange(16, false, Buffer{9}), ValueRange{});
}

// The stored bits come down first and give 0, 2 and 4095. Only then is the first sample within the
// padding from 0 to 1, and it takes the 2; as stored it was 15. Rescaling comes last and subtracts
// 1024.
TEST(Samples, NormalizationTakesItsStepsInOrder) {
  const PixelConversionOptions options{.replace_padding = true, .padding = {true, 0, 1}};
  const Buffer stored = Pack(16, {0x000F, 0x002F, 0xFFFF});

  Buffer samples = stored;
  SampleFormat format{16, 12, 15, false};
  NormalizePixelsWithRescale(options, {1, -1024}, format, samples);
  EXPECT_EQ(samples, Pack(16, {-1022, -1022, 3071}));
  EXPECT_EQ(format, (SampleFormat{16, 12, 11, true}));

  // Signed, the same bits come down to 0, 2 and -1, which the table from -1 on maps to 20, 30 and
  // 10.
  samples = stored;
  format = {16, 12, 15, true};
  EXPECT_TRUE(NormalizePixelsWithModalityLUT({}, {-1, Entries{10, 20, 30}}, format, samples));
  EXPECT_EQ(samples, Pack(16, {20, 30, 10}));
  EXPECT_EQ(format, (SampleFormat{16, 16, 15, true}));
}

}  // namespace
}  // namespace NUV_image
