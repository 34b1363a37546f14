#include "storage/allocators.h"

#include <algorithm>
#include <cstddef>
#include <cstdlib>
#include <cstring>

#include "platform/system/memory.h"

namespace NUV_std {
namespace {

// Stands before every block, since callers give back the pointer alone.
struct alignas(std::max_align_t) Header {
  std::uint64_t size;
};

Header* HeaderOf(void* block) { return static_cast<Header*>(block) - 1; }

// Below a large page, clearing memory that the process has already is far cheaper than faulting in new pages.
bool IsLarge(std::uint64_t size) { return size >= platform::kLargePageSize; }

}  // namespace

const char* TanNUVStdAllocatorException::GetText() const noexcept {
  return code_ == kCannotAllocate ? "Cannot allocate memory." : "Cannot reallocate memory.";
}

void* iALLOCATOR::Allocate(std::uint64_t size) {
  return NewBlock(size, TanNUVStdAllocatorException::kCannotAllocate);
}

void* iALLOCATOR::Reallocate(std::uint64_t size, void* block) {
  void* moved = NewBlock(size, TanNUVStdAllocatorException::kCannotReallocate);
  if (moved && block) std::memcpy(moved, block, std::min(size, HeaderOf(block)->size));
  Deallocate(block);
  return moved;
}

iALLOCATOR& iALLOCATOR::Deallocate(void* block) {
  if (block) GiveBack(HeaderOf(block), sizeof(Header) + HeaderOf(block)->size);
  return *this;
}

void iALLOCATOR::Compact() { platform::TrimProcessHeap(); }

void* iALLOCATOR::NewBlock(std::uint64_t size, TanNUVStdAllocatorException::Code failure) {
  if (size == 0 && !HasEmptyBlocks()) return nullptr;
  void* memory = size <= PTRDIFF_MAX ? Obtain(sizeof(Header) + size) : nullptr;
  if (!memory) throw TanNUVStdAllocatorException(failure);
  return new (memory) Header{size} + 1;
}

void* TanCPPAllocator::Obtain(std::uint64_t size) { return ::operator new(size, std::nothrow); }

void TanCPPAllocator::GiveBack(void* memory, std::uint64_t) { ::operator delete(memory); }

void* TanMSVirtualMemoryAlloc::Obtain(std::uint64_t size) {
  return IsLarge(size) ? platform::AllocateRegion(size) : std::calloc(1, size);
}

void TanMSVirtualMemoryAlloc::GiveBack(void* memory, std::uint64_t size) {
  IsLarge(size) ? platform::FreeRegion(memory, size) : std::free(memory);
}

}  // namespace NUV_std
