#include "storage/block_heap.h"

#include <gtest/gtest.h>
#include <sys/mman.h>
#include <sys/resource.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <barrier>
#include <cstdint>
#include <functional>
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

// The segments or the arenas that the blocks lie in.
std::set<std::uintptr_t> Homes(const std::vector<void*>& blocks, std::uintptr_t home_size) {
  std::set<std::uintptr_t> homes;
  for (void* block : blocks) homes.insert(reinterpret_cast<std::uintptr_t>(block) & -home_size);
  return homes;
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

TEST(BlockHeap, GivesAllButASpareArenaBackToTheSystem) {
  std::set<std::uintptr_t> arenas;
  std::jthread([&] {
    const std::vector<void*> blocks = Take<144>(100'000);
    arenas = Homes(blocks, BlockHeap::kArenaSize);
    GiveBack<144>(blocks);
  }).join();
  EXPECT_EQ(arenas.size(), 7u);

  std::erase_if(arenas, std::not_fn(IsMapped));
  EXPECT_EQ(arenas.size(), 1u);
  EXPECT_EQ(Homes(Take<144>(10'000), BlockHeap::kArenaSize), arenas);
}

TEST(BlockHeapDeathTest, AnswersNullWhenMemoryIsShort) {
  const auto starve = [] {
    GiveBack<152>(Take<152>(1));
    const rlimit no_more = {0, 0};
    setrlimit(RLIMIT_AS, &no_more);
    while (TanNUVMemoryHeap<152>::cache.Allocate()) continue;
    _exit(0);
  };
  EXPECT_EXIT(starve(), testing::ExitedWithCode(0), "");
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

  const std::vector<void*> next = Take<160>(TanNUVMemoryHeap<160>::heap.blocks_per_segment());
  EXPECT_EQ(Homes(next, BlockHeap::kSegmentSize), Homes(first, BlockHeap::kSegmentSize));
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
