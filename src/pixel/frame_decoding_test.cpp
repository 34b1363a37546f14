// Frames go the whole way: through the drivers and the decompressor component.
#include "pixel/frame_decoding.h"

#include <dcmtk/dcmdata/dcfilefo.h>
#include <gtest/gtest.h>

#include <bit>
#include <thread>

#include "pixel/frame_drivers.h"
#include "pixel/ybr.h"
#include "tests/dcmtk_frames.h"

namespace NUV_dicom {
namespace {

using namespace dcmtk_frames;
using namespace std::literals;

constexpr auto kLossless = EXS_JPEGProcess14SV1;
constexpr auto kLossy = EXS_JPEGProcess2_4;
constexpr auto kProgressive = EXS_JPEGProcess10_12;
constexpr auto kRle = EXS_RLELossless;

constexpr struct Coding {
  E_TransferSyntax syntax;
  int samples, bits;
} kCodings[] = {
    {kLossless, 1, 8},    {kLossless, 1, 12}, {kLossless, 1, 16}, {kLossless, 3, 8},
    {kLossy, 1, 8},       {kLossy, 1, 12},    {kLossy, 3, 8},     {kProgressive, 1, 12},
    {kProgressive, 3, 8}, {kRle, 1, 8},       {kRle, 1, 16},      {kRle, 3, 8},
};

// A frame that has pixels never decodes to an empty buffer, so an empty one can stand for refusal.
const Buffer kRefused;

Buffer Decode(const Buffer& frame, const FrameFormat& format, E_TransferSyntax syntax) {
  Buffer pixels;
  return DecodeFramePixels(frame, pixels, format, KindOf(syntax)) ? pixels : kRefused;
}

// Gives the end of the stream when the text isn't there.
Buffer::iterator Find(Buffer& stream, std::string_view text) {
  return std::ranges::search(stream, platform::AsBytes(text)).begin();
}

// A literal with zero bytes in it needs the sv suffix, or it would end at the first of them.
// Iterators into the stream are invalid afterwards, so callers search anew.
void Insert(Buffer& stream, Buffer::iterator at, std::string_view text) {
  stream.insert(at, text.begin(), text.end());
}

// One row of lossless JPEG, in the precisions that DCMTK doesn't write. A size's code is that size in five
// bits.
Buffer LosslessRow(std::uint8_t precision, const std::vector<int>& samples) {
  // The width has a single byte of its own here, so a row can have at most 255 samples.
  Buffer stream{0xFF, 0xD8, 0xFF, 0xC3, 0, 11, precision, 0, 1, 0, std::uint8_t(samples.size()),
                1,    1,    0x11, 0};
  Insert(stream, stream.end(), "\xFF\xC4\0\x24\0\0\0\0\0\x11\0\0\0\0\0\0\0\0\0\0\0"sv);
  // The sizes are listed in ascending order, which is what makes the code of each size equal to
  // the size itself.
  for (int size = 0; size <= 16; ++size) stream.push_back(size);
  Insert(stream, stream.end(), "\xFF\xDA\0\x08\1\1\0\1\0\0"sv);
  // The leading 1 counts the bits gathered so far: after the bits 101 the value is binary 1101,
  // and after eight bits it has reached 256 or more, when the low byte is complete.
  unsigned byte = 1;
  const auto put = [&](int bits, int count) {
    while (count-- > 0) {
      byte = byte << 1 | (bits >> count & 1);
      if (byte < 256) continue;
      stream.push_back(byte);
      // 0x1FF is a full byte of 0xFF under the leading 1. JPEG wants a zero after such a byte in
      // coded data, as it would otherwise read as the start of a marker.
      if (std::exchange(byte, 1) == 0x1FF) stream.push_back(0);
    }
  };
  // The first sample is predicted as half the range, 128 for 8 bits, and each later one as its
  // left neighbour.
  int previous = 1 << (precision - 1);
  for (const int sample : samples) {
    // Differences are taken modulo 65536: going from 0 to 65535 is coded as -1, not as 65535,
    // which keeps every size within 16.
    const int difference = std::int16_t(sample - std::exchange(previous, sample));
    const int size = std::bit_width(unsigned(std::abs(difference)));
    put(size, 5);
    // A negative difference is sent as the low bits of itself less one: -3 has size 2 and sends
    // the low two bits of -4, 00. Size 16 stands for one difference only, so it is followed by no
    // bits.
    put(difference - (difference < 0), size % 16);
  }
  // Seven ones complete a byte that has been begun. If none has, they don't make a whole byte and
  // fall away.
  put(~0, 7);
  Insert(stream, stream.end(), "\xFF\xD9");
  return stream;
}

TEST(FrameDecoding, GivesBackWhatWasCodedOnManyThreadsAtOnce) {
  std::vector<std::jthread> threads;
  for (const auto& [syntax, samples, bits] : kCodings) {
    const Picture picture(131, 77, samples, bits);
    const Buffer frame = Compress(picture, syntax);
    // Lossless codings must give back the original samples. For lossy ones Decompress replaces
    // them with DCMTK's own result, which the decoder has to match bit for bit.
    Buffer want = picture.pixels;
    DcmDataset set = Encapsulate(picture, frame, syntax);
    ASSERT_TRUE(DcmXfer(syntax).isLossless() || Decompress(set, want));
    // Everything is captured by copy, since the loop's variables are gone while the thread still
    // runs. The threads are joined when the vector is destroyed.
    threads.emplace_back([=, syntax = syntax] {
      for (int i = 0; i < 10; ++i) {
        ASSERT_TRUE(Decode(frame, picture.Format(), syntax) == want)
            << DcmXfer(syntax).getXferName() << ", " << picture.samples << " x " << picture.bits;
      }
    });
  }
}

TEST(FrameDecoding, TakesEveryLosslessPrecisionThatFits) {
  for (int precision = 2; precision <= 16; ++precision) {
    // Both ends of the range, a near neighbour of zero and the middle: 0, 3, 1, 2 for two bits. At
    // 16 bits the steps between them include -32768, the one difference of size 16.
    const std::vector<int> samples{0, (1 << precision) - 1, 1, 1 << (precision - 1)};
    const Buffer frame = LosslessRow(precision, samples);
    Buffer words;
    // Low byte first, as the decoder promises.
    for (const int sample : samples)
      words.insert(words.end(), {std::uint8_t(sample), std::uint8_t(sample >> 8)});
    EXPECT_EQ(Decode(frame, {4, 1, 16, "MONOCHROME1"}, kLossless), words) << precision;
    // Up to 8 bits the samples fit as they are; from 9 bits on the stream has two bytes a sample,
    // and its byte count no longer matches the destination.
    EXPECT_EQ(Decode(frame, {4, 1, 8, "PALETTE COLOR"}, kLossless),
              precision <= 8 ? Buffer(samples.begin(), samples.end()) : kRefused);
  }
}

TEST(FrameDecoding, TakesNarrowLosslessFrames) {
  for (int columns = 1; columns < 9; ++columns) {
    // In narrow pictures many samples begin a row, where lossless JPEG predicts from the sample
    // above instead of the one to the left.
    for (int rows = 2; rows < 60; ++rows) {
      const Picture picture(columns, rows, 1, 8);
      EXPECT_EQ(Decode(Compress(picture, kLossless), picture.Format(), kLossless), picture.pixels)
          << columns << " x " << rows;
    }
  }
}

TEST(FrameDecoding, InterleavesPlanarColour) {
  const Picture picture(9, 5, 3, 8);
  const FrameFormat planar{9, 5, 8, "RGB", 1};
  // A stream with three components is taken as interleaved, whatever the planar configuration
  // says.
  EXPECT_EQ(Decode(Compress(picture, kLossless), planar, kLossless), picture.pixels);
  EXPECT_EQ(Decode(Compress(picture, kRle), planar, kRle), picture.pixels);

  Picture tall(9, 15, 1, 8);
  // Lays the three planes of 45 samples one under another in a grey image. Sample 4, the green of
  // the second pixel, moves to 1 * 45 + 1 = 46.
  for (std::size_t i = 0; i < tall.pixels.size(); ++i) tall.pixels[i % 3 * 45 + i / 3] = picture.pixels[i];
  EXPECT_EQ(Decode(Compress(tall, kLossless), planar, kLossless), picture.pixels);
  // The same grey stream is refused once the format doesn't announce planes.
  EXPECT_EQ(Decode(Compress(tall, kLossless), picture.Format(), kLossless), kRefused);
}

TEST(FrameDecoding, ConvertsYbrExactlyOnce) {
  const Picture picture(9, 5, 3, 8);
  const FrameFormat format{9, 5, 8, "YBR_FULL_422", 0};
  Buffer rgb = picture.pixels;
  // The expected pixels are converted as YBR_FULL, because the compressed picture has three
  // samples for each pixel even though the format names a subsampled kind.
  NUV_image::TgbYBR(5, 9, 0, "YBR_FULL").ConvertInPlace(rgb, rgb.size());
  EXPECT_EQ(Decode(Compress(picture, kRle), format, kRle), rgb);
  EXPECT_EQ(Decode(Compress(picture, kLossless), format, kLossless), rgb);
  // Files that name the wrong one of the JPEG transfer syntaxes.
  EXPECT_EQ(Decode(Compress(picture, kLossless), format, kLossy), rgb);
  const Buffer lossy = Compress(picture, kLossy);
  // The lossless syntax leads through another driver, but the stream is recognised as lossy and
  // isn't converted a second time.
  EXPECT_EQ(Decode(lossy, format, kLossless), Decode(lossy, picture.Format(), kLossy));
}

TEST(FrameDecoding, TellsTheColourSpaceOfRealLossyStreams) {
  const struct {
    const char* file;
    int side;
    Buffer first_pixel;
  } cases[] = {
      {"SC_rgb_dcmtk_+eb+cr.dcm", 100, {255, 0, 0}},     // Adobe marker: RGB
      {"SC_rgb_dcmtk_+eb+cy+np.dcm", 100, {255, 0, 0}},  // JFIF
      {"SC_rgb_jpeg_lossy_gdcm.dcm", 100, {255, 0, 0}},  // no marker, YCbCr though the data set says RGB
      {"SC_jpeg_no_color_transform.dcm", 256, {243, 243, 243}},  // no marker, RGB
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.file);
    DcmFileFormat file;
    ASSERT_TRUE(file.loadFile((SAMPLE_FOLDER "/test_files/"s + c.file).c_str()).good());
    Buffer frame = FirstFragment(*file.getDataset());
    const Buffer pixels = Decode(frame, {c.side, c.side, 8, "RGB"}, kLossy);
    // The loop below indexes the first three samples, so a refused frame must end the test here.
    ASSERT_NE(pixels, kRefused);
    for (int k = 0; k < 3; ++k) EXPECT_NEAR(pixels[k], c.first_pixel[k], 2);

    // The rest applies to streams with an Adobe marker only.
    if (Find(frame, "Adobe") == frame.end()) continue;
    // The JFIF segment goes in front of the first quantisation table, so the stream then carries
    // both markers.
    Insert(frame, Find(frame, "\xFF\xDB"), "\xFF\xE0\0\x10JFIF\0\1\1\0\0\1\0\1\0\0"sv);
    EXPECT_TRUE(Decode(frame, {c.side, c.side, 8, "RGB"}, kLossy) == pixels)
        << "the Adobe marker outranks JFIF";
  }
}

TEST(FrameDecoding, RefusesFramesThatDisagreeWithTheDataSet) {
  // Several cases have a plausible byte count, so the size alone can't give them away: 4 x 12 has
  // the 48 pixels of 8 x 6, and so has -8 times -6.
  const struct {
    const char* name;
    Coding coding;
    FrameFormat format;
  } cases[] = {
      {"same area", {kLossless, 1, 8}, {4, 12, 8, "MONOCHROME2"}},
      {"colour for grey", {kLossless, 3, 8}, {8, 6, 16, "MONOCHROME2"}},
      {"grey for colour", {kLossless, 1, 16}, {8, 6, 8, "RGB", 1}},
      {"unknown colours", {kLossless, 3, 8}, {8, 6, 8, "HSV"}},
      {"unknown YBR", {kRle, 3, 8}, {8, 6, 8, "YBR_OTHER"}},
      {"words for bytes", {kLossy, 1, 12}, {8, 6, 8, "MONOCHROME2"}},
      {"16-bit colour", {kRle, 3, 8}, {8, 6, 16, "RGB"}},
      {"32-bit grey", {kRle, 1, 16}, {8, 6, 32, "MONOCHROME2"}},
      {"other segments", {kRle, 1, 16}, {8, 6, 8, "MONOCHROME2"}},
      {"short segments", {kRle, 1, 8}, {8, 7, 8, "MONOCHROME2"}},
      {"negative", {kRle, 1, 8}, {-8, -6, 8, "MONOCHROME2"}},
  };
  for (const auto& [name, coding, format] : cases) {
    const Buffer frame = Compress(Picture(8, 6, coding.samples, coding.bits), coding.syntax);
    EXPECT_EQ(Decode(frame, format, coding.syntax), kRefused) << name;
  }

  const Picture picture(8, 6, 1, 8);
  const Buffer frame = Compress(picture, kLossless);
  // Width and height are compared as an unordered pair, and the samples come out in the order of
  // the stream.
  EXPECT_EQ(Decode(frame, {6, 8, 8, "MONOCHROME2"}, kLossless), picture.pixels) << "either order will do";
  // One byte less than the 48 that the frame needs. The buffer must still be all ones afterwards,
  // which shows that the refusal comes before any writing.
  Buffer too_small(47, 1);
  EXPECT_FALSE(DecompressJpeg(8, 6, frame, too_small));
  EXPECT_FALSE(DecompressRleMonochrome(8, 6, 8, Compress(picture, kRle), too_small));
  EXPECT_EQ(too_small, Buffer(47, 1));
}

TEST(FrameDecoding, AllocatesNothingForAHostileSize) {
  for (const auto& [syntax, header] : {std::pair{kLossless, "\xFF\xC3"}, {kLossy, "\xFF\xC1"}, {kRle, ""}}) {
    Buffer frame = Compress(Picture(8, 6, 1, 8), syntax), pixels;
    const FrameFormat format{65000, 65000, 8, "MONOCHROME2"};
    EXPECT_FALSE(DecodeFramePixels(frame, pixels, format, KindOf(syntax)));
    // Height and width start 5 bytes into the frame header, after the marker, the length and the
    // precision. 0xFDE8 is 65000. Now the comparison of format and stream can't refuse the frame,
    // and ReadJpegShape has to find it too short.
    if (syntax != kRle)
      std::ranges::copy("\xFD\xE8\xFD\xE8"sv, Find(frame, header) + 5);  // the stream agrees
    EXPECT_FALSE(DecodeFramePixels(frame, pixels, format, KindOf(syntax)));
    // Capacity, unlike size, would also betray a buffer that was filled and emptied again.
    EXPECT_EQ(pixels.capacity(), 0);
  }
}

TEST(FrameDecoding, AllocatesNothingForMoreThanAValueCanHold) {
  Buffer frame = Compress(Picture(8, 6, 3, 8), kLossy), pixels;
  // Makes the header claim 65535 x 65535 pixels, 12884508675 bytes in three colours.
  std::ranges::copy("\xFF\xFF\xFF\xFF"sv, Find(frame, "\xFF\xC1") + 5);
  frame.resize(5 << 20);  // long enough for so many pixels
  EXPECT_FALSE(ReadJpegShape(frame));
  EXPECT_FALSE(DecodeFramePixels(frame, pixels, {65535, 65535, 8, "RGB"}, KindOf(kLossy)));
  EXPECT_EQ(pixels.capacity(), 0);
  // The product, 8589672450, doesn't fit in 32 bits, so a narrower calculation would wrap to a
  // smaller size.
  EXPECT_EQ(DecodedByteCount(65535, 65535, 1, 16), 0);
}

TEST(FrameDecoding, ForgivesStrayBytesButNotMissingOnes) {
  const Picture picture(64, 64, 1, 12);
  for (const auto syntax : {kLossless, kLossy, kProgressive}) {
    Buffer frame = Compress(picture, syntax);
    const Buffer want = Decode(frame, picture.Format(), syntax);
    ASSERT_FALSE(want == kRefused);
    // The last stray byte stands right before the marker's own 0xFF, where JPEG allows fill bytes.
    Insert(frame, Find(frame, "\xFF\xDA"), "stray\xFF");
    Insert(frame, Find(frame, "\xFF\xD9"), std::string(40, '\0'));
    EXPECT_TRUE(Decode(frame, picture.Format(), syntax) == want);
    for (const int missing : {4, 50, 460}) {
      Buffer cut = Compress(picture, syntax);
      // Bytes go from the end of the coded data while the end marker stays, so the stream still
      // closes properly and only its missing codes can show the loss.
      cut.erase(Find(cut, "\xFF\xD9") - missing, Find(cut, "\xFF\xD9"));
      EXPECT_TRUE(Decode(cut, picture.Format(), syntax) == kRefused) << syntax << ' ' << missing;
    }
  }
}

// As a failing disk leaves them. Only by chance do the codes behind the damage still come out even.
TEST(FrameDecoding, RefusesFramesWithAZeroedOrALostSector) {
  constexpr int kSector = 512;
  int damaged = 0, taken = 0;
  for (const auto& [syntax, samples, bits] : kCodings) {
    const Picture picture(131, 77, samples, bits);
    const Buffer whole = Compress(picture, syntax);
    // Damage starts at the second sector and leaves more than one sector behind it: a frame of
    // 2000 bytes is hit at 512 only, since 1024 + 1024 exceeds it. Lossy codings never enter the
    // loop.
    for (int at = kSector; at + 2 * kSector < std::ssize(whole) && DcmXfer(syntax).isLossless();
         at += kSector) {
      Buffer zeroed = whole, cut = whole;
      std::fill_n(zeroed.begin() + at, kSector, 0);
      cut.erase(cut.begin() + at, cut.begin() + at + kSector);
      for (const Buffer& frame : {zeroed, cut}) {
        ++damaged;
        taken += Decode(frame, picture.Format(), syntax) != kRefused;
      }
    }
  }
  // At most one damaged frame in fifty may pass, rounded down.
  EXPECT_LE(taken, damaged / 50);
}

// The codes of a black ground are zeros too.
TEST(FrameDecoding, TellsPaddingFromTheCodesOfABlackGround) {
  for (const auto& [syntax, samples, bits] : kCodings) {
    for (int rows = 33; rows <= 40; ++rows) {
      Picture picture(61, rows, samples, bits);
      // Blackens the second half of the samples, so the coded data ends in a long stretch of codes
      // for zero that must not be mistaken for padding.
      std::fill(picture.pixels.begin() + picture.pixels.size() / 2, picture.pixels.end(), 0);
      const Buffer frame = Compress(picture, syntax);
      const Buffer want = Decode(frame, picture.Format(), syntax);
      // A lossy picture needs only to decode here; its result then serves as the measure for the
      // padded frames.
      EXPECT_TRUE(DcmXfer(syntax).isLossy() ? want != kRefused : want == picture.pixels);
      for (const std::string& padding :
           {"\0"s, std::string(5, '\0'), std::string(60, '\0'), std::string(99, '\xFF'), "\0stray"s}) {
        // The padding with text is tried on kLossy alone, and that of 0xFF on the JPEG codings
        // alone.
        if (padding.ends_with('y') ? syntax != kLossy : padding[0] != 0 && syntax == kRle) continue;
        Buffer padded = frame;
        // RLE has no end marker, so its padding goes after the last segment.
        Insert(padded, syntax == kRle ? padded.end() : Find(padded, "\xFF\xD9"), padding);
        EXPECT_TRUE(Decode(padded, picture.Format(), syntax) == want)
            << syntax << ' ' << bits << ' ' << rows << ' ' << padding.size();
      }
    }
  }
}

TEST(FrameDecoding, TakesIdleCodesOverlongRunsAndAnyPaddingByteInRle) {
  // An RLE frame starts with 64 bytes of header: the number of segments, then their offsets, in
  // little-endian words of four bytes. Here one segment starts at 64.
  Buffer frame(64);
  frame[0] = 1;
  frame[4] = 64;
  // 128 does nothing, 1 copies the two bytes 7 and 8, and 129 repeats the 9 for 257 - 129 = 128
  // times, of which the row of five has room for three. The last byte is padding that isn't zero.
  frame.insert(frame.end(), {128, 1, 7, 8, 128, 129, 9, 0x20});
  EXPECT_EQ(Decode(frame, {5, 1, 8, "MONOCHROME2"}, kRle), (Buffer{7, 8, 9, 9, 9}));
}

TEST(FrameDecoding, SurvivesDamageInSilence) {
  // The default seed makes each run damage the same bytes.
  std::minstd_rand random;
  testing::internal::CaptureStderr();
  for (const auto& [syntax, samples, bits] : kCodings) {
    const Picture picture(23, 17, samples, bits);
    const Buffer whole = Compress(picture, syntax);
    for (int i = 0; i < 840; ++i) {
      // The remainder of i by 4 picks the damage: 0 cuts the frame short, 1 changes one side of
      // the format, 2 and 3 flip one to four bits.
      Buffer frame(whole.begin(), i % 4 == 0 ? whole.begin() + random() % whole.size() : whole.end());
      FrameFormat format = picture.Format();
      if (i % 4 == 1) {
        (i % 8 == 1 ? format.columns : format.rows) = random() % 40;
      } else if (i % 4 > 1) {
        const std::size_t reach = i % 4 == 2 ? 100 : frame.size();  // the headers, or anywhere
        for (int flips = 1 + random() % 4; flips > 0; --flips) frame[random() % reach] ^= 1 << random() % 8;
      }
      const Buffer pixels = Decode(frame, format, syntax);
      // Damage may go unnoticed; what is taken must still have the size that the format asks for.
      if (pixels == kRefused) continue;
      EXPECT_EQ(pixels.size(), DecodedByteCount(format.columns, format.rows, samples, format.bits_allocated));
    }
  }
  // Neither the decoder nor the libraries under it may write to the error stream.
  EXPECT_EQ(testing::internal::GetCapturedStderr(), "");
}

}  // namespace
}  // namespace NUV_dicom
