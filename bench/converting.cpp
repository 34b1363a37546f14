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

// Times the copying of data sets held in memory. `Convert` enlarges a small CT file to 200 frames
// and copies it into another transfer syntax, while `Memcpy` moves as many bytes for comparison.
// `DescendingItem` encodes a sequence by hand and either parses it or copies the parsed element,
// so that the two times can be set side by side.
constexpr int kFrames = 200;
// 200 x 512 x 512 x 2 = 104,857,600 bytes.
constexpr std::size_t kSize = std::size_t{kFrames} * 512 * 512 * 2;

void Convert(benchmark::State& state, TransferSyntaxKind kind) {
  TanDicomFileObject file;
  file.ReadFromFile(SamplePath("CT_small.dcm"));
  TanIOD& content = file.GetContent();
  content.Find(tags::kRows)->SetUShort(512);
  content.Find(tags::kColumns)->SetUShort(512);
  // The number of frames, which together with the new rows and columns makes the header agree with
  // the enlarged pixel buffer.
  content.Insert(
      TanDDEFactory(file.GetContentKind()).Get()->MakeByTag(0x0028, 0x0008, std::to_string(kFrames)));
  TanValueBuffer& pixels = *content.Find(tags::kPixelData)->AsBuffer();
  pixels.Resize(kSize);
  std::ranges::fill(pixels.Data(), 7);

  const TanIODFactory factory(kind);
  for (auto _ : state) {
    // A new target each time, so the cost of getting its memory counts, unlike in `Memcpy`.
    TanIOD converted;
    if (!factory.Get()->CopySet(converted, content, false)) return state.SkipWithError("not converted");
  }
  state.SetBytesProcessed(state.iterations() * kSize);
  rusage usage;
  getrusage(RUSAGE_SELF, &usage);
  // Linux gives the peak in units of 1024 bytes, for the whole process so far. The source alone
  // accounts for about 1, and a full copy beside it for another 1.
  state.counters["peak_memory_over_size"] = usage.ru_maxrss * 1024.0 / kSize;
}

// Copying an item takes about as long as reading it, also when its tags run backwards.
void DescendingItem(benchmark::State& state, bool copies) {
  constexpr std::uint32_t kCount = 400'000;
  Blob wire = Wire("0800 4011 FFFFFFFF FEFF00E0 FFFFFFFF");
  for (std::uint32_t i = kCount; i > 0; --i) {
    wire.resize(wire.size() + 8);
    // The group is in the low half and the element in the high half. For i = 400,000 that is 12 x
    // 32,768 + 6,784, hence group 0x1019 and element 0x9A80; the last, i = 1, gives 0x1001 and
    // 0x8001. The four bytes after the tag stay zero, an empty value's length.
    platform::Store<std::uint32_t>((0x1001 + i / 0x8000 * 2) | (0x8000 + i % 0x8000) << 16, &wire.end()[-8]);
  }
  // The item and the sequence were opened with undefined length, so each needs its delimiter.
  std::ranges::copy(Wire("FEFF0DE0 00000000 FEFFDDE0 00000000"), std::back_inserter(wire));
  const TanDDEFactory factory(TransferSyntaxKind::kImplicitLittle);
  const auto read = factory.Get()->MakeFromRecord(wire);
  for (auto _ : state) {
    if (!(copies ? factory.Get()->MakeFromDDE(*read) : factory.Get()->MakeFromRecord(wire)))
      return state.SkipWithError("not made");
  }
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
BENCHMARK_CAPTURE(DescendingItem, read, false);
BENCHMARK_CAPTURE(DescendingItem, copy, true);

}  // namespace
