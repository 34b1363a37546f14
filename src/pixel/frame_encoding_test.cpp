// Frames go the whole way: through the drivers and the compressor component, and back through DCMTK.
#include "pixel/frame_encoding.h"

#include <gtest/gtest.h>

#include <thread>

#include "tests/dcmtk_frames.h"

namespace NUV_dicom {
namespace {

using namespace dcmtk_frames;
using enum TransferSyntaxKind;

// DCMTK does the decoding, so a mistake that the project's own coder and decoder had in common
// would still show.
void ExpectNoLoss(const Picture& picture, E_TransferSyntax syntax) {
  Buffer frame, decoded;
  ASSERT_TRUE(EncodeFramePixels(picture.pixels, frame, picture.Format(), KindOf(syntax)));
  DcmDataset set = Encapsulate(picture, frame, syntax);
  EXPECT_TRUE(Decompress(set, decoded) && decoded == picture.pixels)
      << picture.columns << " x " << picture.rows << " x " << picture.samples << ", " << picture.bits
      << " bits";
}

TEST(FrameEncoding, LosesNothingOfTinyNoisyOrFlatFrames) {
  std::minstd_rand random;
  for (const auto syntax : {EXS_JPEGProcess14SV1, EXS_RLELossless}) {
    for (const auto& [samples, bits] : {std::pair{1, 8}, {1, 16}, {3, 8}}) {
      // The widths 129 and 259 go past the 128 bytes that one RLE run can stand for, and 5000 rows
      // of one pixel allow no run at all.
      for (const auto& [columns, rows] : {std::pair{1, 1}, {1, 5000}, {2, 3}, {129, 4}, {259, 40}}) {
        Picture picture(columns, rows, samples, bits);
        for (const unsigned levels : {1, 2, 256}) {
          // One level gives a flat picture of zeros, two give short runs, and 256 give noise.
          for (std::uint8_t& byte : picture.pixels) byte = (random() >> 8) % levels;
          ExpectNoLoss(picture, syntax);
        }
      }
    }
  }
}

TEST(FrameEncoding, ServesManyThreadsAtOnce) {
  std::vector<std::jthread> threads;
  // Alternates the depths so that calls of different sample widths overlap.
  for (const int bits : {8, 16, 8, 16}) {
    threads.emplace_back([picture = Picture(64, 64, 1, bits)] {
      for (int i = 0; i < 20; ++i) {
        Buffer frame, decoded;
        ASSERT_TRUE(EncodeFramePixels(picture.pixels, frame, picture.Format(), kJpegLossless));
        ASSERT_TRUE(DecodeFramePixels(frame, decoded, picture.Format(), kJpegLossless) &&
                    decoded == picture.pixels);
      }
    });
  }
}

TEST(FrameEncoding, CodesEachRleRowOnItsOwnAndPadsTheSegment) {
  Buffer frame;
  ASSERT_TRUE(CompressRleMonochrome({5, 2}, 8, Buffer{1, 2, 7, 7, 7, 7, 7, 7, 7, 7}, frame));
  // Behind the header of 64 bytes, 1 copies the two bytes 1 and 2, 0xFE repeats 7 for 257 - 254 =
  // 3 times, and 0xFC for 5. The eight sevens aren't joined across the end of the row. That makes
  // seven bytes, and the zero brings the segment to an even length.
  EXPECT_EQ(Buffer(frame.begin() + 64, frame.end()), (Buffer{1, 1, 2, 0xFE, 7, 0xFC, 7, 0}));
}

TEST(FrameEncoding, RefusesPixelsThatDisagreeWithTheirFormat) {
  const struct {
    const char* name;
    FrameFormat format;
    std::size_t size;
    // Cases are refused unless they say otherwise. Nine pixels may come in 10 bytes but not in 11,
    // and 2 x 2 pixels in 8 bytes only when their kind is subsampled.
    bool taken = false;
  } cases[] = {
      {"padded to even", {3, 3, 8, "MONOCHROME2"}, 10, true},
      {"subsampled", {2, 2, 8, "YBR_FULL_422"}, 8, true},
      {"too long", {3, 3, 8, "MONOCHROME2"}, 11},
      {"too short", {3, 3, 8, "RGB", 1}, 26},
      {"too short for its colours", {2, 2, 8, "YBR_FULL"}, 8},
      {"unknown colours", {2, 2, 8, "monochrome2"}, 4},
      {"32-bit grey", {2, 2, 32, "MONOCHROME2"}, 16},
      {"16-bit colour", {2, 2, 16, "YBR_FULL"}, 24},
      {"hostile size", {30000, 30000, 8, "YBR_FULL"}, 4},
      {"no pixels", {0, 0, 8, "RGB"}, 0},
  };
  for (const auto& c : cases) {
    for (const auto kind : {kJpegLossless, kRle}) {
      Buffer frame;
      // The pixels are all zero, since only their number matters here.
      EXPECT_EQ(EncodeFramePixels(Buffer(c.size), frame, c.format, kind), c.taken) << c.name;
    }
  }
}

}  // namespace
}  // namespace NUV_dicom
