#include "storage/container_allocators.h"

#include <thread>

namespace NUV_std {

void* AllocatePatiently(iALLOCATOR& allocator, std::uint64_t size) {
  const auto deadline = std::chrono::steady_clock::now() + allocation_retry_time.load();
  while (true) {
    try {
      return allocator.Allocate(size);
    } catch (const std::bad_alloc&) {
      if (std::chrono::steady_clock::now() >= deadline) throw;
    }
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
    allocator.Compact();
  }
}

}  // namespace NUV_std
