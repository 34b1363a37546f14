// The allocators of image buffers and large values. They have no state, and any thread may use them.
#pragma once

#include <cstdint>
#include <new>

namespace NUV_std {

class TanNUVStdAllocatorException : public std::bad_alloc {
 public:
  enum Code : std::int32_t { kCannotAllocate = 11, kCannotReallocate = 12 };

  explicit TanNUVStdAllocatorException(Code code) : code_(code) {}

  std::int32_t GetCode() const { return code_; }
  const char* GetText() const noexcept;
  const char* what() const noexcept override { return GetText(); }

 private:
  Code code_;
};

// Blocks are aligned as those of `new` are, and go back to the kind of allocator that they came from.
class iALLOCATOR {
 public:
  virtual ~iALLOCATOR() = default;

  // Throws `TanNUVStdAllocatorException` when memory is short.
  void* Allocate(std::uint64_t size);
  // A new block that starts with as much of the old one as fits. The old one, which may be null, is given
  // back unless this throws.
  void* Reallocate(std::uint64_t size, void* block);
  // Ignores null.
  iALLOCATOR& Deallocate(void* block);

  // Gives memory that isn't in use back to the system.
  void Compact();
  bool IsValid() const { return true; }

 private:
  void* NewBlock(std::uint64_t size, TanNUVStdAllocatorException::Code failure);

  virtual bool HasEmptyBlocks() const = 0;
  virtual void* Obtain(std::uint64_t size) = 0;  // null when memory is short
  virtual void GiveBack(void* memory, std::uint64_t size) = 0;
};

// Blocks of undefined content from `new`.
class TanCPPAllocator final : public iALLOCATOR {
 private:
  bool HasEmptyBlocks() const override { return true; }
  void* Obtain(std::uint64_t size) override;
  void GiveBack(void* memory, std::uint64_t size) override;
};

// Zero-filled blocks; null for size 0. Large ones come straight from the system and go straight back.
class TanMSVirtualMemoryAlloc final : public iALLOCATOR {
 private:
  bool HasEmptyBlocks() const override { return false; }
  void* Obtain(std::uint64_t size) override;
  void GiveBack(void* memory, std::uint64_t size) override;
};

}  // namespace NUV_std
