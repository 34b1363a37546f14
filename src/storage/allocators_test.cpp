#include "storage/allocators.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <span>

#include "storage/private_heap.h"

namespace NUV_std {
namespace {

std::span<std::uint8_t> BytesAt(void* block, std::size_t size) {
  return {static_cast<std::uint8_t*>(block), size};
}

template <typename Allocator>
class EachAllocator : public testing::Test {};
using Allocators = testing::Types<TanCPPAllocator, TanMSVirtualMemoryAlloc>;
TYPED_TEST_SUITE(EachAllocator, Allocators);

TYPED_TEST(EachAllocator, ReallocatingCarriesOverWhatFits) {
  void* block = nullptr;
  std::size_t old_size = 0;
  for (const std::size_t size : {100, 70'000, 3'000'000, 5'000'000, 10}) {
    block = TypeParam().Reallocate(size, block);
    const std::size_t kept = std::min(size, old_size);
    EXPECT_EQ(std::ranges::count(BytesAt(block, kept), std::uint8_t(old_size)), kept);
    std::ranges::fill(BytesAt(block, size), std::uint8_t(size));
    old_size = size;
  }
  TypeParam().Deallocate(block).Deallocate(nullptr);
}

TYPED_TEST(EachAllocator, ThrowsWhenMemoryIsShortAndKeepsTheOldBlock) {
  const auto failure = [](auto call) -> std::string {
    try {
      call();
    } catch (const TanNUVStdAllocatorException& error) {
      return std::to_string(error.GetCode()) + ' ' + error.GetText();
    }
    return "none";
  };
  void* block = TypeParam().Allocate(1);
  EXPECT_EQ(failure([] { TypeParam().Allocate(UINT64_MAX); }), "11 Cannot allocate memory.");
  EXPECT_EQ(failure([&] { TypeParam().Reallocate(UINT64_MAX, block); }), "12 Cannot reallocate memory.");
  TypeParam().Deallocate(block);
}

template <typename Allocator>
void ExpectZerosAlsoInUsedMemory(Allocator allocator) {
  for (const std::size_t size : {100, 100, 70'000, 70'000, 3'000'000, 3'000'000}) {
    const auto bytes = BytesAt(allocator.Allocate(size), size);
    EXPECT_EQ(std::ranges::count(bytes, 0), size);
    std::ranges::fill(bytes, 1);
    allocator.Deallocate(bytes.data());
  }
  EXPECT_EQ(allocator.Allocate(0), nullptr);
}

TEST(VirtualMemoryAllocator, GivesZeros) { ExpectZerosAlsoInUsedMemory(TanMSVirtualMemoryAlloc()); }
TEST(PrivateHeap, GivesZeros) { ExpectZerosAlsoInUsedMemory(nalloc::TanMSMemoryHeapAllocator<0>()); }

}  // namespace
}  // namespace NUV_std
