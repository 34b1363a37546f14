// Bytes of pixels per second for each codec and depth, beside DCMTK's work on the same frame.
#include <benchmark/benchmark.h>

#include "pixel/frame_encoding.h"
#include "tests/dcmtk_frames.h"

namespace {

using namespace dcmtk_frames;
using namespace NUV_dicom;

// Both benchmarks make a picture of 1024 x 1024 and run one codec over it, with argument 0 for our
// code and 1 for DCMTK. `Decode` compresses the picture once, outside the loop, and gives the same
// frame to either side. `Encode` wraps each side in a lambda that answers whether it succeeded, so
// that one loop serves both. Rates count the bytes of the uncompressed pixels, whatever the length
// of the stream, so codecs can be compared with each other.
void Decode(benchmark::State& state, E_TransferSyntax syntax, int samples, int bits) {
  const Picture picture(1024, 1024, samples, bits);
  const Buffer frame = Compress(picture, syntax);
  // Only the DCMTK side needs a data set around the frame; ours takes the bare frame and is told
  // the format and the codec.
  DcmDataset set = Encapsulate(picture, frame, syntax);
  Buffer pixels;
  for (auto _ : state) {
    const bool decoded = state.range(0) ? Decompress(set, pixels)
                                        : DecodeFramePixels(frame, pixels, picture.Format(), KindOf(syntax));
    if (!decoded) state.SkipWithError("not decoded");
  }
  state.SetBytesProcessed(state.iterations() * picture.pixels.size());
}

void Encode(benchmark::State& state, E_TransferSyntax syntax, int samples, int bits) {
  const Picture picture(1024, 1024, samples, bits);
  // Only lossy_8 and lossy_12 take the monochrome route. Lossy_rgb and the lossless and RLE cases
  // go through `EncodeFramePixels`.
  const bool lossy_grey = DcmXfer(syntax).isLossy() && samples == 1;
  Buffer frame;
  const auto ours = [&] {
    return lossy_grey ? CompressJpegLossyMonochrome({picture.columns, picture.rows}, bits, false, {},
                                                    kQuality, picture.pixels, frame)
                      : EncodeFramePixels(picture.pixels, frame, picture.Format(), KindOf(syntax), kQuality);
  };
  // In RGB, as we do: in YCbCr the stream is half as long, and so is written sooner.
  const auto dcmtk = [&] {
    // The result is a buffer instead of a flag, and an empty one means failure.
    frame = Compress(picture, syntax, ECC_lossyRGB);
    return !frame.empty();
  };
  for (auto _ : state) {
    if (!(state.range(0) ? dcmtk() : ours())) state.SkipWithError("not encoded");
  }
  state.SetBytesProcessed(state.iterations() * picture.pixels.size());
  // The length of the last frame written, since a faster encoder may just have compressed less.
  state.counters["size"] = frame.size();
}

void OursThenDcmtk(benchmark::internal::Benchmark* benchmark) {
  // The argument arrives as `state.range(0)`, so every registration below gives two rows, ours
  // first.
  benchmark->ArgName("dcmtk")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);
}

BENCHMARK_CAPTURE(Decode, lossless_8, EXS_JPEGProcess14SV1, 1, 8)->Apply(OursThenDcmtk);
BENCHMARK_CAPTURE(Decode, lossless_12, EXS_JPEGProcess14SV1, 1, 12)->Apply(OursThenDcmtk);
BENCHMARK_CAPTURE(Decode, lossless_16, EXS_JPEGProcess14SV1, 1, 16)->Apply(OursThenDcmtk);
BENCHMARK_CAPTURE(Decode, lossless_rgb, EXS_JPEGProcess14SV1, 3, 8)->Apply(OursThenDcmtk);
BENCHMARK_CAPTURE(Decode, lossy_8, EXS_JPEGProcess2_4, 1, 8)->Apply(OursThenDcmtk);
// Lossy cases stop at 12 bits, the most that this JPEG process can hold in a sample.
BENCHMARK_CAPTURE(Decode, lossy_12, EXS_JPEGProcess2_4, 1, 12)->Apply(OursThenDcmtk);
BENCHMARK_CAPTURE(Decode, lossy_rgb, EXS_JPEGProcess2_4, 3, 8)->Apply(OursThenDcmtk);
BENCHMARK_CAPTURE(Decode, rle_8, EXS_RLELossless, 1, 8)->Apply(OursThenDcmtk);
// DICOM's RLE codes each byte of a pixel as a segment of its own: two here, one for rle_8 and
// three for rle_rgb.
BENCHMARK_CAPTURE(Decode, rle_16, EXS_RLELossless, 1, 16)->Apply(OursThenDcmtk);
BENCHMARK_CAPTURE(Decode, rle_rgb, EXS_RLELossless, 3, 8)->Apply(OursThenDcmtk);

BENCHMARK_CAPTURE(Encode, lossless_8, EXS_JPEGProcess14SV1, 1, 8)->Apply(OursThenDcmtk);
BENCHMARK_CAPTURE(Encode, lossless_16, EXS_JPEGProcess14SV1, 1, 16)->Apply(OursThenDcmtk);
BENCHMARK_CAPTURE(Encode, lossless_rgb, EXS_JPEGProcess14SV1, 3, 8)->Apply(OursThenDcmtk);
BENCHMARK_CAPTURE(Encode, lossy_8, EXS_JPEGProcess2_4, 1, 8)->Apply(OursThenDcmtk);
BENCHMARK_CAPTURE(Encode, lossy_12, EXS_JPEGProcess2_4, 1, 12)->Apply(OursThenDcmtk);
BENCHMARK_CAPTURE(Encode, lossy_rgb, EXS_JPEGProcess2_4, 3, 8)->Apply(OursThenDcmtk);
BENCHMARK_CAPTURE(Encode, rle_8, EXS_RLELossless, 1, 8)->Apply(OursThenDcmtk);
BENCHMARK_CAPTURE(Encode, rle_16, EXS_RLELossless, 1, 16)->Apply(OursThenDcmtk);
BENCHMARK_CAPTURE(Encode, rle_rgb, EXS_RLELossless, 3, 8)->Apply(OursThenDcmtk);

}  // namespace
