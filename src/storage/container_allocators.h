// Allocators for standard containers that wait for memory before they give up.
#pragma once

#include <atomic>
#include <chrono>
#include <cstddef>
#include <cstdint>
#include <new>

#include "storage/allocators.h"

namespace NUV_std {

// How long an allocation keeps trying, in the whole process.
inline std::atomic<std::chrono::milliseconds> allocation_retry_time{std::chrono::seconds(30)};

// While memory is short, compacts and tries again every millisecond: another thread may be about to free a
// frame. Throws `std::bad_alloc` after the retry time.
void* AllocatePatiently(iALLOCATOR& allocator, std::uint64_t size);

// Has no state, and any thread may call.
template <typename T, typename Allocator>
struct PatientAllocator {
  using value_type = T;

  PatientAllocator() = default;
  template <typename Other>
  PatientAllocator(const PatientAllocator<Other, Allocator>&) {}

  // Null for a count of 0.
  T* allocate(std::size_t count) {
    static_assert(alignof(T) <= alignof(std::max_align_t));
    if (count > PTRDIFF_MAX / sizeof(T)) throw std::bad_array_new_length();
    Allocator allocator;
    return count != 0 ? static_cast<T*>(AllocatePatiently(allocator, count * sizeof(T))) : nullptr;
  }

  void deallocate(T* block, std::size_t) { Allocator().Deallocate(block); }

  friend bool operator==(PatientAllocator, PatientAllocator) { return true; }
};

namespace standard {

template <typename T>
using TanSTLMSVirtualMemoryAllocator = PatientAllocator<T, TanMSVirtualMemoryAlloc>;
template <typename T>
using TanSTLMSHeapAllocator = PatientAllocator<T, TanCPPAllocator>;

}  // namespace standard
}  // namespace NUV_std
