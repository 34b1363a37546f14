// Reading all modules of a file beside parsing it, and enhanced images of growing size.
#include <benchmark/benchmark.h>

#include "tests/enhanced_image.h"
#include "tests/modules/all.h"
#include "tests/wire.h"

namespace {

using NUV_dicom::TanDicomFileObject;

// Times the parsing of a small CT file, the loading of all modules from it, and the loading of
// functional groups from enhanced images. Each loop starts from bytes or a file object already in
// memory, so reading the disk isn't counted. An empty answer from a read call means success.
void ParseCt(benchmark::State& state) {
  const Blob bytes = Sample("CT_small.dcm");
  for (auto _ : state) {
    if (!TanDicomFileObject().ReadFromMemory(bytes).empty()) return state.SkipWithError("not read");
  }
}

void AllModulesOfCt(benchmark::State& state) {
  TanDicomFileObject file;
  if (!file.ReadFromFileUpToPixelData(SamplePath("CT_small.dcm")).empty())
    return state.SkipWithError("not read");
  for (auto _ : state) ForEachModule([&](auto&& set) { benchmark::DoNotOptimize(set.Load(file)); });
}

void FunctionalGroups(benchmark::State& state) {
  using namespace enhanced;
  // Every frame gets its own copy of these groups, so the work grows with the number of frames.
  const Attributes own = {Position("-120.5\\-98.25\\37.75"), Content("1", "7", "1"), Window("50", "350"),
                          Rescale("1.5", "-1000")};
  const TanDicomFileObject file = FileWith(Image(state.range(), std::vector(state.range(), own)));
  for (auto _ : state) {
    // A new set each time, so nothing loaded before can shorten the work.
    ndl_impl::TanDICOMObjectModuleSet<ndl::ModuleNumber::kFunctionalGroups> set;
    if (!set.Load(file)) return state.SkipWithError("not read");
  }
}

BENCHMARK(ParseCt);
BENCHMARK(AllModulesOfCt);
BENCHMARK(FunctionalGroups)->Arg(1'000)->Arg(10'000)->Unit(benchmark::kMillisecond);

}  // namespace
