// The block heaps and the allocator of large values beside plain `new`.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <vector>

#include "storage/allocators.h"
#include "storage/block_heap.h"

namespace {

// About the size of a data element.
struct PlainObject {
  std::uint64_t fields[18] = {};
};

struct BlockObject : PlainObject {
  static void* operator new(std::size_t) noexcept {
    return nalloc::TanNUVMemoryHeapAllocator<BlockObject>::Allocate();
  }
  static void operator delete(void* block) {
    nalloc::TanNUVMemoryHeapAllocator<BlockObject>::Deallocate(block);
  }
};

// A million objects among all threads, of which `range(0)` live at a time on each: a few hundred, as when
// files are read one after the other, or all.
template <typename Object>
void MakeAndFreeAMillion(benchmark::State& state) {
  const std::int64_t share = 1'000'000 / state.threads();
  std::vector<Object*> objects(std::min(state.range(0), share));
  for (auto _ : state) {
    for (std::int64_t made = 0; made < share; made += objects.size()) {
      for (Object*& object : objects) object = new Object;
      benchmark::ClobberMemory();
      for (Object* object : objects) delete object;
    }
  }
  state.SetItemsProcessed(state.iterations() * share);
}

void Loads(benchmark::internal::Benchmark* run) {
  run->ArgName("live")->Arg(500)->Arg(1'000'000)->Threads(1)->Threads(4)->UseRealTime()->Unit(
      benchmark::kMillisecond);
}
BENCHMARK(MakeAndFreeAMillion<PlainObject>)->Apply(Loads);
BENCHMARK(MakeAndFreeAMillion<BlockObject>)->Apply(Loads);

template <typename Allocator>
void AllocateAndFill100MB(benchmark::State& state) {
  constexpr std::uint64_t kSize = 100'000'000;
  for (auto _ : state) {
    void* block = Allocator().Allocate(kSize);
    benchmark::DoNotOptimize(std::memset(block, 1, kSize));
    Allocator().Deallocate(block);
  }
  state.SetBytesProcessed(state.iterations() * kSize);
}
BENCHMARK(AllocateAndFill100MB<NUV_std::TanCPPAllocator>)->Unit(benchmark::kMillisecond);
BENCHMARK(AllocateAndFill100MB<NUV_std::TanMSVirtualMemoryAlloc>)->Unit(benchmark::kMillisecond);

}  // namespace
