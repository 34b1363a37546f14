#pragma once

#include <stdexcept>

#include "element/value.h"
#include "element/value_storage.h"

namespace NUV_dicom {

// The bytes of a text, of numbers or of an array, exactly as they are encoded.
// An operation that finds no memory answers false and leaves the value empty and invalid.
class TanValueBuffer : public TanValueBasis {
 public:
  std::endian order() const { return order_; }

  // Good until the length changes.
  platform::Bytes Data() const { return {storage_.data(), Length()}; }
  platform::MutableBytes Data() { return {storage_.data(), Length()}; }

  // Exactly `length` zeros, for a reader to fill.
  bool Allocate(std::uint64_t length);
  // New bytes are zeros. Here and in `Assign` an odd length gets the VR's pad byte, unless the VR is "no".
  bool Resize(std::uint64_t length, bool discard = false);
  // Copies `bytes`, which are in `order` and not part of this value.
  bool Assign(platform::Bytes bytes, std::endian order);
  bool Assign(platform::Bytes bytes) { return Assign(bytes, order_); }
  // The same for a part of the value, which must have room for it.
  void Overwrite(std::uint64_t offset, platform::Bytes bytes, std::endian order);

  // The bytes seen as numbers of type T. An index past the end throws `std::out_of_range`.
  template <typename T>
  T NumberAt(std::size_t index) const {
    return platform::Load<T>(Place<T>(index), order_);
  }
  template <typename T>
  void SetNumberAt(std::size_t index, T number) {
    platform::Store(number, Place<T>(index), order_);
  }
  template <typename T>
  bool PushNumber(T number) {
    if (!Resize(Length() + sizeof(T))) return false;
    SetNumberAt(Length() / sizeof(T) - 1, number);
    return true;
  }

  void Encode(const ByteSink& sink) const final { sink(Data()); }

 protected:
  TanValueBuffer(ValueKind kind, TanVR vr, std::endian order) : TanValueBasis(kind), vr_(vr), order_(order) {}

  bool ReplaceByText(std::string text);  // a copy, since the text may be part of this value

 private:
  template <typename T>
  std::uint8_t* Place(std::size_t index) const {
    if (index >= Length() / sizeof(T)) throw std::out_of_range("vector");
    return storage_.data() + index * sizeof(T);
  }
  bool Reallocate(std::uint64_t length, std::uint64_t kept, const char* failure);
  bool ReallocatePadded(std::uint64_t length, std::uint64_t kept, const char* failure);

  TanVR vr_;
  std::endian order_;
  ValueStorage storage_;
};

// Copies `source` to `target`, which may be the same place, reversing each whole unit of `width` bytes.
void CopySwapped(platform::Bytes source, std::uint8_t* target, std::size_t width);

}  // namespace NUV_dicom
