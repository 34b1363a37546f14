/*
 * Maps regions of private memory, rounded up to whole pages and aligned by mapping too much and
 * cutting off the ends. No record of a region is kept, so `FreeRegion` depends on the caller for
 * the size.
 */
#include "platform/system/memory.h"

#include <malloc.h>
#include <sys/mman.h>
#include <unistd.h>

#include <algorithm>
#include <cstddef>

namespace platform {

std::uint64_t PageSize() { return sysconf(_SC_PAGESIZE); }

void* AllocateRegion(std::uint64_t size, std::uint64_t alignment, Pages pages) {
  // The upper limit also keeps the rounding below from wrapping: UINT64_MAX would come out as 0
  // pages.
  if (size == 0 || size > PTRDIFF_MAX) return nullptr;
  const std::uint64_t page = PageSize();
  const bool large = pages == Pages::kLargeWhereTheyFit && size >= kLargePageSize;
  alignment = std::max(alignment, large ? kLargePageSize : page);
  size = (size + page - 1) / page * page;

  // The system aligns to pages only: take more, and give back what lies before and after.
  const std::uint64_t slack = alignment - page;
  void* mapped = mmap(nullptr, size + slack, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
  if (mapped == MAP_FAILED) return nullptr;
  // The distance up to the next multiple of `alignment`. With 4 KiB pages and 2 MiB alignment, a
  // mapping at 0x201000 gives 0x1FF000, so the region starts at 0x400000; that is the whole slack,
  // and nothing is left to cut off behind it.
  const std::uint64_t before = -reinterpret_cast<std::uintptr_t>(mapped) % alignment;
  auto* region = static_cast<std::uint8_t*>(mapped) + before;
  if (before != 0) munmap(mapped, before);
  if (before != slack) munmap(region + size, slack - before);

  // Only a hint: if the system declines, the region works with small pages, so the result isn't
  // looked at.
  if (large) madvise(region, size, MADV_HUGEPAGE);
  return region;
}

void FreeRegion(void* region, std::uint64_t size) { munmap(region, size); }

void TrimProcessHeap() { malloc_trim(0); }

}  // namespace platform
