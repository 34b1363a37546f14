/*
 * Gives ranges their bytes: every fill drops the old block, asks the concrete type for a new one
 * and then copies. The size and count are set only once the block exists, so a failure at any step
 * leaves an empty range and not a half-made one. The two concrete types differ in where the block
 * comes from and in which ranges they accept by assignment.
 */
#include "storage/segment_range.h"

#include <cstring>
#include <new>

#include "platform/system/memory.h"

namespace NUV_std {

// Copying from itself would read a block that `Reset` has just released. An empty source gives a
// null pointer, which empties this range too.
void iREGULAR_MEMORY_SEGMENT_RANGE::Assign(const iREGULAR_MEMORY_SEGMENT_RANGE& other) {
  if (&other != this) CopyFrom(other.At(0), other.element_size_, other.count_);
}

bool iREGULAR_MEMORY_SEGMENT_RANGE::Reset(std::uint64_t element_size, std::uint32_t count) {
  bytes_ = nullptr;
  element_size_ = count_ = 0;
  // Dividing keeps the check itself from overflowing: an element size of 2^63 + 1 with count 2
  // would multiply to just 2.
  if (element_size == 0 || count == 0 || element_size > PTRDIFF_MAX / count) return false;
  try {
    bytes_ = Allocate(element_size * count);
  } catch (const std::bad_alloc&) {
    return false;
  }
  element_size_ = element_size;
  count_ = count;
  return true;
}

SegmentRangePtr iREGULAR_MEMORY_SEGMENT_RANGE::Filled(iREGULAR_MEMORY_SEGMENT_RANGE* range,
                                                      const void* source, std::uint64_t element_size,
                                                      std::uint32_t count) {
  // The fill runs on a finished object because `Allocate` is pure virtual in the base and can't be
  // called from its constructor.
  if (range) range->CopyFrom(source, element_size, count);
  return SegmentRangePtr(range);
}

void iREGULAR_MEMORY_SEGMENT_RANGE::CopyFrom(const void* source, std::uint64_t element_size,
                                             std::uint32_t count) {
  if (Reset(element_size, source ? count : 0)) std::memcpy(bytes_.get(), source, element_size * count);
}

}  // namespace NUV_std

namespace NUV_std_impl {

using NUV_std::SegmentRangePtr;

SegmentRangePtr TanMemorySegmentRange::Create(const void* source, std::uint64_t element_size,
                                              std::uint32_t count) {
  return Filled(new (std::nothrow) TanMemorySegmentRange, source, element_size, count);
}

std::shared_ptr<std::uint8_t[]> TanMemorySegmentRange::Allocate(std::uint64_t size) const {
  return std::make_unique_for_overwrite<std::uint8_t[]>(size);
}

SegmentRangePtr TanMemorySegmentRangeAdditional::Create(const void* source, std::uint64_t element_size,
                                                        std::uint32_t count) {
  return Filled(new (std::nothrow) TanMemorySegmentRangeAdditional, source, element_size, count);
}

// An emptied range has element size 0, so from then on it accepts only empty ranges until `Reset`
// gives it a size again.
void TanMemorySegmentRangeAdditional::Assign(const iREGULAR_MEMORY_SEGMENT_RANGE& other) {
  if (other.GetElementSize() == GetElementSize()) {
    iREGULAR_MEMORY_SEGMENT_RANGE::Assign(other);
  } else {
    Reset(0, 0);
  }
}

std::shared_ptr<std::uint8_t[]> TanMemorySegmentRangeAdditional::Allocate(std::uint64_t size) const {
  auto* region = static_cast<std::uint8_t*>(platform::AllocateRegion(size));
  if (!region) throw std::bad_alloc();
  // The deleter carries the size, which freeing needs and the pointer doesn't tell.
  return {region, [size](std::uint8_t* bytes) { platform::FreeRegion(bytes, size); }};
}

}  // namespace NUV_std_impl
