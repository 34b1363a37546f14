// Decoded bytes per second for each codec and depth, beside DCMTK's decoding of the same frame.
#include <benchmark/benchmark.h>

#include "pixel/frame_decoding.h"
#include "tests/dcmtk_frames.h"

namespace {

using namespace dcmtk_frames;

void Decode(benchmark::State& state, E_TransferSyntax syntax, int samples, int bits) {
  const Picture picture(1024, 1024, samples, bits);
  const Buffer frame = Compress(picture, syntax);
  DcmDataset set = Encapsulate(picture, frame, syntax);
  Buffer pixels;
  for (auto _ : state) {
    const bool decoded = state.range(0) ? Decompress(set, pixels)
                                        : DecodeFramePixels(frame, pixels, picture.Format(), KindOf(syntax));
    if (!decoded) state.SkipWithError("not decoded");
  }
  state.SetBytesProcessed(state.iterations() * picture.pixels.size());
}

void OursThenDcmtk(benchmark::internal::Benchmark* benchmark) {
  benchmark->ArgName("dcmtk")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);
}

BENCHMARK_CAPTURE(Decode, lossless_8, EXS_JPEGProcess14SV1, 1, 8)->Apply(OursThenDcmtk);
BENCHMARK_CAPTURE(Decode, lossless_12, EXS_JPEGProcess14SV1, 1, 12)->Apply(OursThenDcmtk);
BENCHMARK_CAPTURE(Decode, lossless_16, EXS_JPEGProcess14SV1, 1, 16)->Apply(OursThenDcmtk);
BENCHMARK_CAPTURE(Decode, lossless_rgb, EXS_JPEGProcess14SV1, 3, 8)->Apply(OursThenDcmtk);
BENCHMARK_CAPTURE(Decode, lossy_8, EXS_JPEGProcess2_4, 1, 8)->Apply(OursThenDcmtk);
BENCHMARK_CAPTURE(Decode, lossy_12, EXS_JPEGProcess2_4, 1, 12)->Apply(OursThenDcmtk);
BENCHMARK_CAPTURE(Decode, lossy_rgb, EXS_JPEGProcess2_4, 3, 8)->Apply(OursThenDcmtk);
BENCHMARK_CAPTURE(Decode, rle_8, EXS_RLELossless, 1, 8)->Apply(OursThenDcmtk);
BENCHMARK_CAPTURE(Decode, rle_16, EXS_RLELossless, 1, 16)->Apply(OursThenDcmtk);
BENCHMARK_CAPTURE(Decode, rle_rgb, EXS_RLELossless, 3, 8)->Apply(OursThenDcmtk);

}  // namespace
