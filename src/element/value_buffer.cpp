/*
 * Sizes, fills and byte-swaps the storage of a value. The changes of size end in `Reallocate`,
 * which settles the storage, the validity and the reported length together; `ReallocatePadded`
 * first adds a byte to odd lengths. After a failure the value is empty and invalid until a later
 * call succeeds.
 */
#include "element/value_buffer.h"

#include <algorithm>
#include <cassert>

#include "element/header.h"

namespace NUV_dicom {
namespace {

constexpr char kCannotAllocate[] = "Unable to allocate memory.";
constexpr char kCannotReallocate[] = "Unable to reallocate memory.";

std::uint16_t Swapped(std::uint16_t unit) { return __builtin_bswap16(unit); }
std::uint32_t Swapped(std::uint32_t unit) { return __builtin_bswap32(unit); }
std::uint64_t Swapped(std::uint64_t unit) { return __builtin_bswap64(unit); }

// Answers the bytes done. Plain enough for the compiler to vectorise.
template <typename Unit>
std::size_t SwapUnits(platform::Bytes source, std::uint8_t* target) {
  // Of 7 bytes in 2-byte units, 6 are swapped; the caller copies the rest.
  const std::size_t whole = source.size() - source.size() % sizeof(Unit);
  for (std::size_t at = 0; at < whole; at += sizeof(Unit)) {
    Unit unit;
    std::memcpy(&unit, source.data() + at, sizeof unit);
    unit = Swapped(unit);
    std::memcpy(target + at, &unit, sizeof unit);
  }
  return whole;
}

}  // namespace

void CopySwapped(platform::Bytes source, std::uint8_t* target, std::size_t width) {
  const std::size_t done = width == 2   ? SwapUnits<std::uint16_t>(source, target)
                           : width == 4 ? SwapUnits<std::uint32_t>(source, target)
                           : width == 8 ? SwapUnits<std::uint64_t>(source, target)
                                        : 0;
  // Takes the incomplete last unit, or everything when the width is 1.
  if (done < source.size()) std::memmove(target + done, source.data() + done, source.size() - done);
}

bool TanValueBuffer::Allocate(std::uint64_t length) { return Reallocate(length, 0, kCannotAllocate); }

bool TanValueBuffer::Resize(std::uint64_t length, bool discard) {
  return ReallocatePadded(length, discard ? 0 : Length(), kCannotReallocate);
}

// `bytes` mustn't lie in this value, whose storage is cleared or replaced before they are copied.
bool TanValueBuffer::Assign(platform::Bytes bytes, std::endian order) {
  if (!ReallocatePadded(bytes.size(), 0, kCannotAllocate)) return false;
  Overwrite(0, bytes, order);
  return true;
}

void TanValueBuffer::Overwrite(std::uint64_t offset, platform::Bytes bytes, std::endian order) {
  assert(offset + bytes.size() <= Length());
  // A width of 1 makes this a plain copy when the orders agree.
  CopySwapped(bytes, storage_.data() + offset, order == order_ ? 1 : TraitsOf(vr_).width);
}

// Owns its text, which may therefore have been made from this value's own bytes.
bool TanValueBuffer::ReplaceByText(std::string text) {
  if (!Resize(text.size(), /*discard=*/true)) return false;
  std::ranges::copy(text, storage_.data());
  return true;
}

bool TanValueBuffer::ReallocatePadded(std::uint64_t length, std::uint64_t kept, const char* failure) {
  // A length of 5 becomes 6, with the pad at index 5. Leaving out lengths over the limit also
  // keeps the largest 64-bit one from wrapping to 0.
  const bool pads = length % 2 == 1 && length <= kMaxValueLength && vr_ != "no";
  if (!Reallocate(length + pads, std::min(kept, length), failure)) return false;
  if (pads) storage_.data()[length] = TraitsOf(vr_).pad;
  return true;
}

// Needs `kept` <= `length`. When the storage must grow, keeping 100 bytes and asking for 102
// requests room for 200, while keeping none requests just the length.
bool TanValueBuffer::Reallocate(std::uint64_t length, std::uint64_t kept, const char* failure) {
  bool fits = length <= storage_.capacity();
  if (fits) {
    // The storage may hold old bytes past `kept`, which mustn't show up in the value.
    std::fill(storage_.data() + kept, storage_.data() + length, 0);
  } else if (length <= kMaxValueLength) {
    // A value that keeps its bytes is being filled piece by piece: spare room makes that linear.
    fits = storage_.Grow(std::clamp<std::uint64_t>(2 * kept, length, kMaxValueLength), kept);
  }
  if (fits) {
    SetValid();
  } else {
    Invalidate(failure);
    length = 0;
  }
  if (length == 0) storage_.Release();
  // Comes last, so that the elements told of the change find the storage and validity settled.
  SetLength(length);
  return fits;
}

}  // namespace NUV_dicom
