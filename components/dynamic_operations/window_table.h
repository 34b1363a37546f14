#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

namespace dynamic_operations {

enum class SampleType { kByte, kWord, kSignedWord };

// Bytes are never signed. Words are also when the rescale that made them reaches below zero.
SampleType TypeOfSamples(std::int32_t bytes, bool is_signed, float slope, float intercept);

struct Window {
  double centre = 0;
  double width = 0;

  bool IsUsable() const;

  friend bool operator==(const Window&, const Window&) = default;
};

// From the smallest of the samples to the largest, and at least 2 wide.
Window WindowOfAllValues(SampleType type, const std::uint8_t* samples, std::size_t count);

// The grey level of every value that a sample can have. It is rebuilt only when window or type change.
class WindowTable {
 public:
  // The window is usable. `destination` may be `samples`.
  void Apply(const Window& window, SampleType type, const std::uint8_t* samples, std::size_t count,
             std::uint8_t* destination);

 private:
  Window window_;
  SampleType type_ = SampleType::kByte;
  std::array<std::uint8_t, 1 << 16> levels_;  // by the sample's bits
};

}  // namespace dynamic_operations
