#pragma once

#include <cstdint>
#include <memory>

namespace NUV_std {
class TanFileMappingView;
}

namespace NUV_dicom {

// The memory of one value. Its size decides where it lives: in this object, as most values do, on the private
// heap, in virtual memory from 64 KiB, in a mapping of its own from 300 MiB.
class ValueStorage {
 public:
  ValueStorage();
  ValueStorage(const ValueStorage&) = delete;
  ValueStorage& operator=(const ValueStorage&) = delete;
  ~ValueStorage();

  std::uint8_t* data() const { return data_; }
  std::uint32_t capacity() const { return capacity_; }

  // Moves the first `kept` bytes into a larger place, zeros behind them. False, and no change, without
  // memory.
  bool Grow(std::uint32_t capacity, std::uint32_t kept);
  // Gives back what `Grow` took.
  void Release();

 private:
  std::uint8_t* data_ = local_;
  std::unique_ptr<NUV_std::TanFileMappingView> mapping_;
  std::uint32_t capacity_ = sizeof(local_);
  alignas(8) std::uint8_t local_[24];
};

}  // namespace NUV_dicom
