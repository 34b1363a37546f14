// Through the library: print records of 512 x 512 a second, from the request to the status file.
#include <benchmark/benchmark.h>

#include "bench/phantom_series.h"
#include "include/engine/export_records.h"
#include "include/engine/records.h"
#include "tests/test_host.h"

namespace {

using namespace NUV_image;

// Measures how fast the library turns a generated series of 200 images into print files. Print
// does its loading, waiting and layout before the timed loop; each iteration then hands the engine
// one request and waits at the barrier until it has been dealt with. WritingAlone writes 200 files
// of 524,288 bytes each without the library, for comparison.
constexpr std::int32_t kImages = 200;
constexpr std::size_t kPixelBytes = 512 * 512 * 2;

void Print(benchmark::State& state, Record kind, std::int32_t records) {
  TestHost host({1920, 1080});
  if (!host.Load(PhantomFiles("--size 512 512 " + std::to_string(kImages))))
    return state.SkipWithError("not loaded");
  host.AwaitAllImages();
  host.Attach();
  host.Post(Command::kSetLayout, 0, platform::PackWords(4, 3));
  host.Barrier();
  for (auto _ : state) {
    // Made anew in each iteration and inside the timed loop, so its making and removal count
    // towards the result, here as in WritingAlone.
    const ScratchFolder folder;
    const DicomPrintRequest range{.last = kImages - 1};
    // The struct's raw bytes come first, then the path and its closing null. The struct can
    // contain zero bytes itself, so the length of the string has to be used, not its first null.
    const std::string request =
        std::string(platform::AsChars(platform::BytesOf(range))) + folder.path() + '\0';
    const platform::CopyData data{static_cast<std::uint32_t>(kind), platform::AsBytes(request)};
    host.engine->HandleCopyData(platform::WM_COPYDATA, 0, &data);
    host.Barrier();
    // Without this test, a print that fails early would pass for a fast one.
    if (folder.Read("success").empty()) return state.SkipWithError("not printed");
  }
  // A page counts as one record although it shows twelve cells, so the rates of the two benchmarks
  // are for different units of work.
  state.SetItemsProcessed(state.iterations() * records);
}
BENCHMARK_CAPTURE(Print, images, Record::kPrintRange, kImages)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Print, page_of_12, Record::kPrintScreen, 1)->UseRealTime()->Unit(benchmark::kMillisecond);

// The yardstick: what it takes to write as many such files.
void WritingAlone(benchmark::State& state) {
  const std::string pixels(kPixelBytes, 1);
  for (auto _ : state) {
    const ScratchFolder folder;
    for (std::int32_t i = 0; i < kImages; ++i) folder.Write(std::to_string(i), pixels);
  }
  state.SetItemsProcessed(state.iterations() * kImages);
}
BENCHMARK(WritingAlone)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
