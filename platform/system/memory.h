// Memory straight from the system, in whole pages.
#pragma once

#include <cstdint>

namespace platform {

// Filling a large page takes one page fault in place of 512, but its first byte costs as much memory as all.
inline constexpr std::uint64_t kLargePageSize = 2 << 20;
enum class Pages { kSmall, kLargeWhereTheyFit };

std::uint64_t PageSize();

// Zero-filled; a page takes memory only once it is touched. `alignment` is a power of two.
// Null for size 0, and when memory is short.
void* AllocateRegion(std::uint64_t size, std::uint64_t alignment = 1,
                     Pages pages = Pages::kLargeWhereTheyFit);

// `size` is the one that the region was allocated with.
void FreeRegion(void* region, std::uint64_t size);

// Makes the process heap give back what it doesn't use.
void TrimProcessHeap();

}  // namespace platform
