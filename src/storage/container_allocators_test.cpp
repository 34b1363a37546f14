#include "storage/container_allocators.h"

#include <gtest/gtest.h>

#include <list>
#include <vector>

namespace NUV_std {
namespace {

using namespace std::chrono_literals;

TEST(ContainerAllocators, ServeStandardContainers) {
  std::vector<int, standard::TanSTLMSVirtualMemoryAllocator<int>> numbers;
  for (int i = 0; i < 1'000'000; ++i) numbers.push_back(i);
  const std::list<int, standard::TanSTLMSHeapAllocator<int>> last(numbers.end() - 2, numbers.end());
  EXPECT_EQ(last.front(), 999'998);
}

TEST(ContainerAllocators, WaitOutAShortageThatPasses) {
  class ShortAtFirst : public iALLOCATOR {
    bool HasEmptyBlocks() const override { return true; }
    void* Obtain(std::uint64_t size) override { return ++attempts_ > 3 ? std::malloc(size) : nullptr; }
    void GiveBack(void* memory, std::uint64_t) override { std::free(memory); }
    int attempts_ = 0;
  } allocator;
  EXPECT_NO_THROW(allocator.Deallocate(AllocatePatiently(allocator, 10)));
}

TEST(ContainerAllocators, ThrowAfterTheRetryTime) {
  const auto usual = allocation_retry_time.exchange(20ms);
  const auto start = std::chrono::steady_clock::now();
  EXPECT_THROW(standard::TanSTLMSVirtualMemoryAllocator<int>().allocate(1ull << 58), std::bad_alloc);
  EXPECT_GE(std::chrono::steady_clock::now() - start, 20ms);
  allocation_retry_time = usual;
}

}  // namespace
}  // namespace NUV_std
