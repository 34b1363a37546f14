#pragma once

#include <cstdint>
#include <cstdlib>

namespace nalloc {

// Zero-filled blocks for objects of `kSize` bytes, or with `kSize` 0 for small values of any size. Any thread
// may call. The process heap keeps blocks of one size together by itself, so all sizes stand on it.
template <std::uint64_t kSize>
class TanMSMemoryHeapAllocator {
 public:
  // Null for 0 bytes, and when memory is short.
  static void* Allocate(std::uint64_t bytes = kSize) { return bytes != 0 ? std::calloc(1, bytes) : nullptr; }

  // Ignores null.
  static void Deallocate(void* block) { std::free(block); }
};

}  // namespace nalloc
