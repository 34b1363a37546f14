#include "storage/block_heap.h"

#include <cstdint>
#include <span>
#include <utility>

#include "platform/system/process_wide.h"

namespace nalloc {
namespace {

void* RoundDown(void* address, std::size_t size) {
  return reinterpret_cast<void*>(reinterpret_cast<std::uintptr_t>(address) / size * size);
}

}  // namespace

// Arenas and segments are aligned to their sizes, so a block needs no header to find its own.
struct BlockHeap::Segment {
  static constexpr std::size_t kPerArena = kArenaSize / kSegmentSize;

  static Segment& Of(void* block) { return *static_cast<Segment*>(RoundDown(block, kSegmentSize)); }
  // The first segment of the arena, which stands for it.
  Segment* Arena() { return static_cast<Segment*>(RoundDown(this, kArenaSize)); }

  BlockList free;
  Segment* previous = nullptr;
  Segment* next = nullptr;
  std::size_t blocks_out_of_arena = 0;  // kept by the first segment only

  alignas(std::max_align_t) std::uint8_t blocks[kSegmentSize - 48];  // all that the head leaves
};

BlockHeap::~BlockHeap() {
  if (!platform::library_is_unloading || !spare_arena_) return;
  UnlinkArena(*spare_arena_);
  platform::FreeRegion(std::exchange(spare_arena_, nullptr), kArenaSize);
}

std::size_t BlockHeap::blocks_per_segment() const { return sizeof(Segment::blocks) / block_size_; }

BlockList BlockHeap::Take() {
  std::unique_lock lock(mutex_);
  if (!offered_) Grow(lock);
  if (!offered_) return {};
  Segment& segment = *offered_;
  Unlink(segment);
  BlockList blocks = std::exchange(segment.free, {});
  const std::size_t uncut = blocks.size() == 0 ? blocks_per_segment() : 0;
  segment.Arena()->blocks_out_of_arena += blocks.size() + uncut;
  if (segment.Arena() == spare_arena_) spare_arena_ = nullptr;
  lock.unlock();

  // Backwards, so that they are handed out in the order of their addresses.
  for (std::size_t i = uncut; i-- > 0;) blocks.Push(&segment.blocks[i * block_size_]);
  return blocks;
}

void BlockHeap::GiveBack(BlockList blocks) {
  BlockList unwanted_arenas;
  std::unique_lock lock(mutex_);
  while (void* block = blocks.Pop()) {
    Segment& segment = Segment::Of(block);
    if (segment.free.size() == 0) Link(segment);
    segment.free.Push(block);
    if (--segment.Arena()->blocks_out_of_arena != 0) continue;
    if (Segment* unwanted = std::exchange(spare_arena_, segment.Arena())) {
      UnlinkArena(*unwanted);
      unwanted_arenas.Push(unwanted);
    }
  }
  lock.unlock();
  while (void* arena = unwanted_arenas.Pop()) platform::FreeRegion(arena, kArenaSize);
}

// A new segment is offered with an empty list: its pages stay untouched until somebody takes it.
void BlockHeap::Grow(std::unique_lock<std::mutex>& lock) {
  static_assert(sizeof(Segment) == kSegmentSize);
  // Most heaps never fill their first arena, and shouldn't pay for all of it.
  const auto pages = has_arena_ ? platform::Pages::kLargeWhereTheyFit : platform::Pages::kSmall;
  lock.unlock();
  void* region = platform::AllocateRegion(kArenaSize, kArenaSize, pages);
  Segment* arena = region ? new (region) Segment[Segment::kPerArena] : nullptr;
  lock.lock();
  if (!arena) return;
  for (Segment& segment : std::span(arena, Segment::kPerArena)) Link(segment);
  has_arena_ = true;
}

void BlockHeap::Link(Segment& segment) {
  segment.previous = nullptr;
  segment.next = std::exchange(offered_, &segment);
  if (segment.next) segment.next->previous = &segment;
}

void BlockHeap::Unlink(Segment& segment) {
  (segment.previous ? segment.previous->next : offered_) = segment.next;
  if (segment.next) segment.next->previous = segment.previous;
}

void BlockHeap::UnlinkArena(Segment& arena) {
  for (Segment& part : std::span(&arena, Segment::kPerArena)) Unlink(part);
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
