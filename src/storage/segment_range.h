#pragma once

#include <cstdint>
#include <memory>

#include "platform/bytes.h"
#include "storage/counted_reference.h"

namespace NUV_std {

class iREGULAR_MEMORY_SEGMENT_RANGE;
using SegmentRangePtr = NUV_std_impl::TanReferenceSharePtr<iREGULAR_MEMORY_SEGMENT_RANGE>;

// A run of elements of one size that owns its bytes: the form in which bytes enter and leave a pool. Nothing
// throws: a range that can't be made or copied ends empty. Several threads may read one at once.
class iREGULAR_MEMORY_SEGMENT_RANGE : public NUV_std_impl::TanIntefaceRreference {
 public:
  bool IsEmpty() const { return count_ == 0; }
  std::uint32_t GetCount() const { return count_; }
  std::uint64_t GetElementSize() const { return element_size_; }  // 0 when empty

  // From the start of an element to the end of the range; 0 past the last element.
  std::uint64_t GetBytesFrom(std::uint32_t index) const {
    return index < count_ ? element_size_ * (count_ - index) : 0;
  }
  // The same pointer every time, good until the range is changed or gone. Null past the last element.
  std::uint8_t* At(std::uint32_t index) const {
    return index < count_ ? bytes_.get() + element_size_ * index : nullptr;
  }
  platform::MutableBytes bytes() const { return {At(0), GetBytesFrom(0)}; }

  // Makes this range a copy of the other.
  virtual void Assign(const iREGULAR_MEMORY_SEGMENT_RANGE& other);
  // Drops the bytes and makes room for the caller to fill. False when the range ends empty.
  bool Reset(std::uint64_t element_size, std::uint32_t count);

 protected:
  // Takes over a range that was just made, or null.
  static SegmentRangePtr Filled(iREGULAR_MEMORY_SEGMENT_RANGE* range, const void* source,
                                std::uint64_t element_size, std::uint32_t count);

 private:
  void CopyFrom(const void* source, std::uint64_t element_size, std::uint32_t count);
  // Throws `std::bad_alloc`.
  virtual std::shared_ptr<std::uint8_t[]> Allocate(std::uint64_t size) const = 0;

  std::shared_ptr<std::uint8_t[]> bytes_;
  std::uint64_t element_size_ = 0;
  std::uint32_t count_ = 0;
};

}  // namespace NUV_std

namespace NUV_std_impl {

// A range on the heap, for bytes on their way.
class TanMemorySegmentRange final : public NUV_std::iREGULAR_MEMORY_SEGMENT_RANGE {
 public:
  // A copy of the source; empty without one. Null when memory is so short that not even that can be made.
  static NUV_std::SegmentRangePtr Create(const void* source = nullptr, std::uint64_t element_size = 0,
                                         std::uint32_t count = 1);

 private:
  std::shared_ptr<std::uint8_t[]> Allocate(std::uint64_t size) const override;
};

// A range in a mapping of its own, for decoded frames: they stay long, and their pages go back to the system
// with them. It holds no file descriptor, so there may be thousands.
class TanMemorySegmentRangeAdditional final : public NUV_std::iREGULAR_MEMORY_SEGMENT_RANGE {
 public:
  // As for a range on the heap.
  static NUV_std::SegmentRangePtr Create(const void* source, std::uint64_t element_size,
                                         std::uint32_t count = 1);

  // Ends empty unless the other range has the same element size.
  void Assign(const iREGULAR_MEMORY_SEGMENT_RANGE& other) override;

 private:
  std::shared_ptr<std::uint8_t[]> Allocate(std::uint64_t size) const override;
};

}  // namespace NUV_std_impl
