// Each image operation on a frame of 512 x 512 x 16 bits, in place as the loader applies it, beside memcpy.
#include <benchmark/benchmark.h>

#include <chrono>
#include <cstring>

#include "pixel/lookup_operations.h"
#include "tests/dcmtk_frames.h"

namespace {

using namespace NUV_image;

// Each operation works on a fresh copy of the same frame, and only the call itself is timed.
// `Measure` copies the frame and hands the buffer to an action; `Apply` makes an operation into
// such an action, and `Memcpy` does the same with a plain copy. Since `Measure` sets the time
// itself, each registration needs `UseManualTime`.
const std::vector<std::uint8_t> kFrame = dcmtk_frames::Picture(512, 512, 1, 12).pixels;
// 4096 entries, one for each value of 12 bits.
const std::vector<std::uint16_t> kEntries(4096, 0x1234);

// Times `action` alone, on a fresh frame each time, at the start of a buffer of so many frames' size.
template <typename Action>
void Measure(benchmark::State& state, std::size_t frames, Action action) {
  std::vector<std::uint8_t> buffer(frames * kFrame.size());
  for (auto _ : state) {
    // The operation before has overwritten the buffer, so the input is restored, outside the timed
    // part.
    std::ranges::copy(kFrame, buffer.begin());
    const auto start = std::chrono::steady_clock::now();
    benchmark::DoNotOptimize(action(buffer));
    state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
  }
  // Counts the input only, also where the output is larger.
  state.SetBytesProcessed(state.iterations() * kFrame.size());
}

void Memcpy(benchmark::State& state) {
  Measure(state, 1, [](platform::MutableBytes buffer) {
    return std::memcpy(buffer.data(), kFrame.data(), kFrame.size());
  });
}

void Apply(benchmark::State& state, iSTATIC_IMAGE_OPERATION&& operation, std::size_t frames = 1) {
  Measure(state, frames, [&](platform::MutableBytes buffer) { return operation.ApplyInPlace(buffer); });
}

BENCHMARK(Memcpy)->UseManualTime();
BENCHMARK_CAPTURE(Apply, stored_bits, TgbPixelDataCorrector({16, 12, 13, true}))->UseManualTime();
BENCHMARK_CAPTURE(Apply, padding_signed, TgbPaddingCorrector(16, true, {true, 10}))->UseManualTime();
BENCHMARK_CAPTURE(Apply, padding_unsigned, TgbPaddingCorrector(16, false, {true, 10}))->UseManualTime();
BENCHMARK_CAPTURE(Apply, flip_rows, TgbImageFlipRows(512, 512, 1, 16, 0))->UseManualTime();
// With slope 1 and a whole intercept, 100 becomes -924. The next case needs a multiplication and
// gives a fraction, 169.5.
BENCHMARK_CAPTURE(Apply, rescale_intercept, TgbModalityLUT(1, -1024, 16, 11, false))->UseManualTime();
BENCHMARK_CAPTURE(Apply, rescale_slope, TgbModalityLUT(1.7f, -0.5f, 16, 11, false))->UseManualTime();
BENCHMARK_CAPTURE(Apply, table, TgVOILUT({100, kEntries}, 16, 16, false))->UseManualTime();
// Three tables make three samples of each pixel, so the buffer has room for three frames.
BENCHMARK_CAPTURE(Apply, palette, TgbPaletteColor({0, kEntries, kEntries, kEntries}, 16, 16, false), 3)
    ->UseManualTime();

}  // namespace
