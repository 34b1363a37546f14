#include "storage/block_heap.h"

#include <gtest/gtest.h>
#include <sys/mman.h>

#include <algorithm>
#include <array>
#include <barrier>
#include <cstdint>
#include <memory>
#include <set>
#include <thread>
#include <vector>

namespace nalloc {
namespace {

// Each test has a block size, and with it a heap, of its own. They call the caches themselves, since the
// allocator passes them by under AddressSanitizer.
template <std::size_t kSize>
std::vector<void*> Take(std::size_t count) {
  std::vector<void*> blocks(count);
  for (void*& block : blocks) block = TanNUVMemoryHeap<kSize>::cache.Allocate();
  return blocks;
}

template <std::size_t kSize>
void GiveBack(const std::vector<void*>& blocks) {
  for (void* block : blocks) TanNUVMemoryHeap<kSize>::cache.Deallocate(block);
}

std::set<std::uintptr_t> SegmentsOf(const std::vector<void*>& blocks) {
  std::set<std::uintptr_t> segments;
  for (void* block : blocks)
    segments.insert(reinterpret_cast<std::uintptr_t>(block) & -BlockHeap::kSegmentSize);
  return segments;
}

bool IsMapped(std::uintptr_t page) {
  unsigned char resident;
  return mincore(reinterpret_cast<void*>(page), 1, &resident) == 0;
}

TEST(BlockHeap, BlocksKeepTheirBytesAndMayBeFreedByAnotherThread) {
  using Object = std::array<int, 34>;
  constexpr int kThreads = 4, kCount = 20'000;
  std::vector<void*> blocks[kThreads];
  std::barrier all(kThreads);
  const auto work = [&](int me) {
    const int neighbour = (me + 1) % kThreads;
    for (int round = 0; round < 5; ++round) {
      blocks[me] = Take<sizeof(Object)>(kCount);
      for (int i = 0; i < kCount; ++i) (new (blocks[me][i]) Object)->fill(me * kCount + i);
      all.arrive_and_wait();
      const std::vector<void*> theirs = blocks[neighbour];
      all.arrive_and_wait();
      for (int i = 0; i < kCount; ++i) {
        EXPECT_EQ(std::ranges::count(*static_cast<Object*>(theirs[i]), neighbour * kCount + i), 34);
      }
      GiveBack<sizeof(Object)>(theirs);
    }
  };
  std::vector<std::jthread> threads;
  for (int me = 0; me < kThreads; ++me) threads.emplace_back(work, me);
}

TEST(BlockHeap, GivesAllButTheSpareSegmentsBackToTheSystem) {
  const std::vector<void*> blocks = Take<144>(100'000);
  const auto segments = SegmentsOf(blocks);
  GiveBack<144>(blocks);
  const std::size_t kept = std::ranges::count_if(segments, IsMapped);
  EXPECT_GE(kept, BlockHeap::kSpareSegments);
  EXPECT_LE(kept, BlockHeap::kSpareSegments + 4);  // the thread's cache holds on to a few

  for (const auto segment : SegmentsOf(Take<144>(5'000))) EXPECT_TRUE(segments.contains(segment));
}

TEST(BlockHeap, AThreadThatEndsKeepsNoBlocks) {
  struct LateUser {
    ~LateUser() { GiveBack<160>(Take<160>(3)); }
  };
  std::vector<void*> first;
  std::jthread([&] {
    thread_local LateUser destroyed_after_the_cache_is_closed;
    GiveBack<160>(first = Take<160>(3));
  }).join();

  EXPECT_EQ(SegmentsOf(Take<160>(TanNUVMemoryHeap<160>::heap.blocks_per_segment())), SegmentsOf(first));
}

TEST(BlockHeap, ServesTheOperatorsOfAClass) {
  struct alignas(16) Object {
    static void* operator new(std::size_t) noexcept { return TanNUVMemoryHeapAllocator<Object>().Allocate(); }
    static void operator delete(void* block) { TanNUVMemoryHeapAllocator<Object>().Deallocate(block); }
    char bytes[48];
  };
  const auto a = std::make_unique<Object>(), b = std::make_unique<Object>();
  EXPECT_NE(a, b);
  EXPECT_EQ(reinterpret_cast<std::uintptr_t>(b.get()) % 16, 0u);
  TanNUVMemoryHeapAllocator<Object>().Deallocate(nullptr);
}

}  // namespace
}  // namespace nalloc
