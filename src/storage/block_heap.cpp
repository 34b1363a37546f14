#include "storage/block_heap.h"

#include <cstdint>
#include <utility>

#include "platform/memory.h"

namespace nalloc {

// The head of a segment; the blocks follow it. Segments are aligned to their size, so a block needs no header
// to find its own.
struct alignas(std::max_align_t) BlockHeap::Segment {
  static Segment* Of(void* block) {
    return reinterpret_cast<Segment*>(reinterpret_cast<std::uintptr_t>(block) / kSegmentSize * kSegmentSize);
  }

  BlockList free;
  Segment* previous = nullptr;
  Segment* next = nullptr;
};

std::size_t BlockHeap::blocks_per_segment() const { return (kSegmentSize - sizeof(Segment)) / block_size_; }

BlockList BlockHeap::Take() {
  if (const std::lock_guard lock(mutex_); Segment* segment = offered_) {
    Unlink(segment);
    if (segment->free.size() == blocks_per_segment()) --spare_count_;
    return std::exchange(segment->free, {});
  }
  return CutNewSegment();
}

void BlockHeap::GiveBack(BlockList blocks) {
  const std::size_t all = blocks_per_segment();
  BlockList unwanted_segments;
  std::unique_lock lock(mutex_);
  while (void* block = blocks.Pop()) {
    Segment* segment = Segment::Of(block);
    if (segment->free.size() == 0) Link(segment);
    segment->free.Push(block);
    if (segment->free.size() < all) continue;
    if (spare_count_ < kSpareSegments) {
      ++spare_count_;
    } else {
      Unlink(segment);
      unwanted_segments.Push(segment);
    }
  }
  lock.unlock();
  while (void* segment = unwanted_segments.Pop()) platform::FreeRegion(segment, kSegmentSize);
}

BlockList BlockHeap::CutNewSegment() const {
  BlockList blocks;
  void* region = platform::AllocateRegion(kSegmentSize, kSegmentSize);
  if (!region) return blocks;
  auto* first = reinterpret_cast<std::uint8_t*>(new (region) Segment + 1);
  // Backwards, so that they are handed out in the order of their addresses.
  for (std::size_t i = blocks_per_segment(); i-- > 0;) blocks.Push(first + i * block_size_);
  return blocks;
}

void BlockHeap::Link(Segment* segment) {
  segment->previous = nullptr;
  segment->next = std::exchange(offered_, segment);
  if (segment->next) segment->next->previous = segment;
}

void BlockHeap::Unlink(Segment* segment) {
  (segment->previous ? segment->previous->next : offered_) = segment->next;
  if (segment->next) segment->next->previous = segment->previous;
}

// Empties and closes the caches of a thread when it ends.
class BlockCache::Closer {
 public:
  static inline constinit thread_local bool done = false;

  void Add(BlockCache& cache) { cache.next_open_ = std::exchange(first_, &cache); }

  ~Closer() {
    done = true;
    for (BlockCache* cache = first_; cache; cache = cache->next_open_) {
      cache->limit_ = 0;
      cache->Spill();
    }
  }

 private:
  BlockCache* first_ = nullptr;
};

void BlockCache::Open() {
  if (limit_ != 0 || Closer::done) return;
  thread_local Closer closer;
  closer.Add(*this);
  limit_ = 2 * heap_.blocks_per_segment();
}

void* BlockCache::RefillAndAllocate() {
  Open();
  blocks_ = heap_.Take();
  void* block = blocks_.Pop();
  if (Closer::done) Spill();
  return block;
}

void BlockCache::Spill() {
  Open();
  heap_.GiveBack(std::exchange(blocks_, {}));
}

}  // namespace nalloc
