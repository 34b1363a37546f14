/*
 * Takes memory from one of three sources by size, and gives it back to the same one. Which source
 * that was isn't recorded: `Release` works it out from `data_`, `mapping_` and `capacity_`, so
 * these must change together, and both functions must use the same limit.
 */
#include "element/value_storage.h"

#include <cstring>

#include "platform/system/swallowed.h"
#include "storage/allocators.h"
#include "storage/file_mapping_view.h"
#include "storage/private_heap.h"

namespace NUV_dicom {
namespace {

constexpr std::uint32_t kVirtualMemoryFrom = 64 << 10;
constexpr std::uint32_t kMappingFrom = 300 << 20;

// Null when memory is short.
void* Allocate(std::uint32_t size, std::unique_ptr<NUV_std::TanFileMappingView>& mapping) try {
  if (size < kVirtualMemoryFrom) return nalloc::TanMSMemoryHeapAllocator<0>().Allocate(size);
  if (size < kMappingFrom) return NUV_std::TanMSVirtualMemoryAlloc().Allocate(size);
  mapping = std::make_unique<NUV_std::TanFileMappingView>();
  return mapping->Create(size).MapView(0, size);
} catch (const std::exception&) {
  platform::ReportSwallowed();
  return nullptr;
}

}  // namespace

// Defined here, where the mapping's class is complete, as its `unique_ptr` needs.
ValueStorage::ValueStorage() = default;

ValueStorage::~ValueStorage() { Release(); }

bool ValueStorage::Grow(std::uint32_t capacity, std::uint32_t kept) {
  std::unique_ptr<NUV_std::TanFileMappingView> mapping;
  auto* data = static_cast<std::uint8_t*>(Allocate(capacity, mapping));
  if (!data) return false;
  std::memcpy(data, data_, kept);
  // Only after the copy, since this frees the source, and before the fields are set, since it
  // reads the old ones to choose how to free.
  Release();
  data_ = data;
  mapping_ = std::move(mapping);
  capacity_ = capacity;
  return true;
}

void ValueStorage::Release() {
  if (data_ == local_) return;
  if (mapping_) {
    mapping_->UnmapView(data_);
    mapping_.reset();
  } else if (capacity_ >= kVirtualMemoryFrom) {
    NUV_std::TanMSVirtualMemoryAlloc().Deallocate(data_);
  } else {
    nalloc::TanMSMemoryHeapAllocator<0>().Deallocate(data_);
  }
  data_ = local_;
  capacity_ = sizeof(local_);
}

}  // namespace NUV_dicom
