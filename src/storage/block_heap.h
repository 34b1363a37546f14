// Heaps of equal blocks for the objects that parsing makes by the million.
#pragma once

#include <cstddef>
#include <mutex>
#include <new>

#include "platform/system/memory.h"

namespace nalloc {

// Free blocks, linked through their first bytes.
class BlockList {
 public:
  std::size_t size() const { return size_; }

  void Push(void* block) {
    first_ = new (block) Link{first_};
    ++size_;
  }

  // Null when the list is empty.
  void* Pop() {
    Link* block = first_;
    if (!block) return nullptr;
    first_ = block->next;
    --size_;
    return block;
  }

 private:
  struct Link {
    Link* next;
  };

  Link* first_ = nullptr;
  std::size_t size_ = 0;
};

// The blocks of one size. Memory comes from the system in arenas of one large page, and goes back when all
// blocks of an arena are free; threads get it in segments. Any thread may call.
class BlockHeap {
 public:
  static constexpr std::size_t kArenaSize = platform::kLargePageSize;
  static constexpr std::size_t kSegmentSize = 64 << 10;

  explicit constexpr BlockHeap(std::size_t block_size) : block_size_(block_size) {}
  // Gives the spare arena back when the library is unloaded. At exit it does nothing: other threads may still
  // be using the heap.
  ~BlockHeap();

  std::size_t blocks_per_segment() const;

  // The free blocks of one segment. None when memory is short.
  BlockList Take();
  void GiveBack(BlockList blocks);

 private:
  struct Segment;

  void Grow(std::unique_lock<std::mutex>& lock);
  void Link(Segment& segment);
  void Unlink(Segment& segment);
  void UnlinkArena(Segment& arena);

  const std::size_t block_size_;
  std::mutex mutex_;            // guards the rest, and the segments' heads
  Segment* offered_ = nullptr;  // the segments that have free blocks
  // One unused arena is kept, or reading file after file could cost system calls for each.
  Segment* spare_arena_ = nullptr;
  bool has_arena_ = false;
};

// The free blocks that one thread has at hand. Must be `thread_local`. It has no destructor, so that it still
// serves objects that are destroyed late in the life of the thread or the process.
class BlockCache {
 public:
  explicit constexpr BlockCache(BlockHeap& heap) : heap_(heap) {}

  void* Allocate() { return blocks_.size() != 0 ? blocks_.Pop() : RefillAndAllocate(); }

  void Deallocate(void* block) {
    blocks_.Push(block);
    if (blocks_.size() > limit_) Spill();
  }

 private:
  class Closer;

  void* RefillAndAllocate();
  void Spill();
  void Open();

  BlockHeap& heap_;
  BlockList blocks_;
  std::size_t limit_ = 0;            // 0 unless the cache is open
  BlockCache* next_open_ = nullptr;  // of this thread
};

template <std::size_t kBlockSize>
struct TanNUVMemoryHeap {
  static_assert(kBlockSize % sizeof(void*) == 0 && kBlockSize <= BlockHeap::kSegmentSize / 16);

  static inline constinit BlockHeap heap{kBlockSize};
  static inline constinit thread_local BlockCache cache{heap};
};

// AddressSanitizer finds a use after free, or a leak, only in the process heap.
#if defined(__SANITIZE_ADDRESS__)
inline constexpr bool kUseProcessHeap = true;
#elif defined(__has_feature)
inline constexpr bool kUseProcessHeap = __has_feature(address_sanitizer);
#else
inline constexpr bool kUseProcessHeap = false;
#endif

// Room for one `T`, for its operators new and delete. Classes of equal size share a heap. Any thread may
// call, and a block may be given back by another thread than took it.
template <typename T>
class TanNUVMemoryHeapAllocator {
 public:
  // Null when memory is short.
  static void* Allocate() {
    static_assert(alignof(T) <= alignof(std::max_align_t));
    if constexpr (kUseProcessHeap) return ::operator new(sizeof(T), std::nothrow);
    return TanNUVMemoryHeap<sizeof(T)>::cache.Allocate();
  }

  // Ignores null.
  static void Deallocate(void* block) {
    if constexpr (kUseProcessHeap) return ::operator delete(block);
    if (block) TanNUVMemoryHeap<sizeof(T)>::cache.Deallocate(block);
  }
};

}  // namespace nalloc
