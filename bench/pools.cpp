// 500 frames of 512 x 512 x 16 bits through a named image pool, beside `memcpy` of the same frames.
#include <benchmark/benchmark.h>
#include <unistd.h>

#include <cstdint>
#include <cstring>
#include <string>
#include <vector>

#include "storage/image_pool.h"

namespace {

using namespace NUV_std;

// Reads 500 frames through a pool, once while they still have to be loaded and once when they are
// already there. `NewPool` supplies a load operation that hands out frames from one static buffer,
// and `AcquireAll` asks for them in order. `Memcpy` copies the same frames without a pool, as the
// yardstick.
constexpr std::uint32_t kFrames = 500;
constexpr std::uint64_t kFrameSize = 512 * 512 * 2;

const std::uint8_t* Frame(std::uint32_t index) {
  // 262,144,000 bytes, made at the first call and kept to the end, so pointers into it stay valid
  // for every pool.
  static const std::vector<std::uint8_t> frames(kFrames * kFrameSize, 1);
  return &frames[index * kFrameSize];
}

ImagePoolPtr NewPool() {
  const auto load = [](std::uint32_t index, SegmentRangePtr& range) {
    range = NUV_std_impl::TanMemorySegmentRange::Create(Frame(index), kFrameSize);
    return true;
  };
  return TanAsynchronousAccessMemoryPool::Create(load, kFrameSize + 8, kFrames,
                                                 "bench " + std::to_string(getpid()));
}

void AcquireAll(benchmark::State& state, const ImagePoolPtr& pool) {
  for (std::uint32_t index = 0; index < kFrames; ++index) {
    // Let go at the end of each pass, so this loop holds one frame at a time.
    SegmentRangePtr range;
    if (pool->Acquire(index, &range) != SegmentStatusReady) return state.SkipWithError("a frame isn't ready");
  }
}

void Memcpy(benchmark::State& state) {
  // The two pointers span exactly one frame, which sizes the target and puts its memory into use
  // before timing.
  std::vector<std::uint8_t> copy(Frame(0), Frame(1));
  for (auto _ : state) {
    for (std::uint32_t index = 0; index < kFrames; ++index) {
      benchmark::DoNotOptimize(std::memcpy(copy.data(), Frame(index), kFrameSize));
    }
  }
  state.SetBytesProcessed(state.iterations() * kFrames * kFrameSize);
}
BENCHMARK(Memcpy)->UseRealTime()->Unit(benchmark::kMillisecond);

// With the load operation's own copy, and with making and removing the pool.
void FirstRead(benchmark::State& state) {
  // The temporary pool lives until `AcquireAll` returns, so its removal falls inside the timed
  // loop.
  for (auto _ : state) AcquireAll(state, NewPool());
  state.SetBytesProcessed(state.iterations() * kFrames * kFrameSize);
}
BENCHMARK(FirstRead)->UseRealTime()->Unit(benchmark::kMillisecond);

void SecondRead(benchmark::State& state) {
  ImagePoolPtr pool;
  for (auto _ : state) {
    state.PauseTiming();
    // Removes the old pool first; the assignment below would otherwise make the new one while the
    // old still holds the same name.
    pool = {};
    // The untimed first pass loads every frame, so the timed one finds them ready.
    AcquireAll(state, pool = NewPool());
    state.ResumeTiming();
    AcquireAll(state, pool);
  }
  state.SetBytesProcessed(state.iterations() * kFrames * kFrameSize);
}
BENCHMARK(SecondRead)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
