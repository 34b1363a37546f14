// Converting a multi-frame image of 100 MB, beside `memcpy` between two buffers that are already in use.
#include <benchmark/benchmark.h>
#include <sys/resource.h>

#include <cstring>

#include "dataset/factories.h"
#include "element/value_buffer.h"
#include "file/dicom_file.h"
#include "tests/wire.h"

namespace {

using namespace NUV_dicom;

constexpr int kFrames = 200;
constexpr std::size_t kSize = std::size_t{kFrames} * 512 * 512 * 2;

void Convert(benchmark::State& state, TransferSyntaxKind kind) {
  TanDicomFileObject file;
  file.ReadFromFile(SamplePath("CT_small.dcm"));
  TanIOD& content = file.GetContent();
  content.Find(tags::kRows)->SetUShort(512);
  content.Find(tags::kColumns)->SetUShort(512);
  content.Insert(
      TanDDEFactory(file.GetContentKind()).Get()->MakeByTag(0x0028, 0x0008, std::to_string(kFrames)));
  TanValueBuffer& pixels = *content.Find(tags::kPixelData)->AsBuffer();
  pixels.Resize(kSize);
  std::ranges::fill(pixels.Data(), 7);

  const TanIODFactory factory(kind);
  for (auto _ : state) {
    TanIOD converted;
    if (!factory.Get()->CopySet(converted, content, false)) return state.SkipWithError("not converted");
  }
  state.SetBytesProcessed(state.iterations() * kSize);
  rusage usage;
  getrusage(RUSAGE_SELF, &usage);
  state.counters["peak_memory_over_size"] = usage.ru_maxrss * 1024.0 / kSize;
}

void Memcpy(benchmark::State& state) {
  const Blob source(kSize, 7);
  Blob target(kSize);
  for (auto _ : state) {
    std::memcpy(target.data(), source.data(), kSize);
    benchmark::DoNotOptimize(target.data());
    benchmark::ClobberMemory();
  }
  state.SetBytesProcessed(state.iterations() * kSize);
}

BENCHMARK_CAPTURE(Convert, implicit, TransferSyntaxKind::kImplicitLittle);
BENCHMARK_CAPTURE(Convert, big, TransferSyntaxKind::kExplicitBig);
BENCHMARK(Memcpy);

}  // namespace
