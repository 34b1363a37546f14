// Sets and sequences of growing size: the time for each element should stay the same.
#include <benchmark/benchmark.h>

#include "element/element_set.h"

namespace {

using namespace NUV_dicom;

// Builds sets and sequences one element at a time, or reads through ready ones, at sizes of 1,000,
// 10,000 and 100,000. `Set` and `Sequence` are the makers: `Append` times them, and the reading
// benchmarks call them before their loops. Each benchmark reports its elements per second, so a
// rate that falls with the size shows work that grows faster than the count.
constexpr Encoding kEncoding = EncodingOf(TransferSyntaxKind::kExplicitLittle);

std::unique_ptr<iDDE> Number(TanTag tag) {
  auto element = MakeElement(kEncoding, tag, "US");
  element->PushUShort(1);
  return element;
}

std::unique_ptr<iDDE> Set(std::int64_t count) {
  auto item = MakeElement(kEncoding, tags::kItem, "no");
  // The counter itself is the tag, so the tags ascend and differ: 65,536 becomes group 1, element
  // 0.
  for (std::int64_t i = 0; i < count; ++i) item->AsItem()->Insert(Number(i));
  return item;
}

// Each item is filled where it stands, so every change climbs through the sequence.
std::unique_ptr<iDDE> Sequence(std::int64_t count) {
  auto sequence = MakeElement(kEncoding, 0x0008'1140, "SQ");
  sequence->MakeLengthUndefined();
  for (std::int64_t i = 0; i < count; ++i) {
    sequence->AsSequence()->Insert(MakeElement(kEncoding, tags::kItem, "no"));
    TanItems(sequence->AsSequence()).Item(i)->Insert(Number(tags::kRows));
  }
  return sequence;
}

void Append(benchmark::State& state, std::unique_ptr<iDDE> (*make)(std::int64_t)) {
  // The result dies at the end of the statement, so freeing it is timed too.
  for (auto _ : state) benchmark::DoNotOptimize(make(state.range()));
  state.SetItemsProcessed(state.iterations() * state.range());
}

void FindInSet(benchmark::State& state) {
  const auto set = Set(state.range());
  for (auto _ : state) {
    // These are just the tags that `Set` inserted, so `Find` has an element to return each time.
    for (std::int64_t i = 0; i < state.range(); ++i)
      benchmark::DoNotOptimize(set->AsItem()->Find(i)->GetUShort());
  }
  state.SetItemsProcessed(state.iterations() * state.range());
}

void ReadSequence(benchmark::State& state) {
  const auto sequence = Sequence(state.range());
  // Made once, so the loop times the access to the items and not the making of this view.
  const TanItems items(sequence->AsSequence());
  for (auto _ : state) {
    for (std::int64_t i = 0; i < items.Count(); ++i) {
      benchmark::DoNotOptimize(items.Item(i)->Find(tags::kRows)->GetUShort());
    }
  }
  state.SetItemsProcessed(state.iterations() * state.range());
}

void Sizes(benchmark::internal::Benchmark* run) { run->RangeMultiplier(10)->Range(1'000, 100'000); }

BENCHMARK_CAPTURE(Append, set, Set)->Apply(Sizes);
BENCHMARK_CAPTURE(Append, sequence, Sequence)->Apply(Sizes);
BENCHMARK(FindInSet)->Apply(Sizes);
BENCHMARK(ReadSequence)->Apply(Sizes);

}  // namespace
