#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

#include "platform/sample_type.h"

namespace dynamic_operations {

using platform::SampleType;

// Bytes are never signed. Words are also when the rescale that made them reaches below zero.
SampleType TypeOfSamples(std::int32_t bytes, bool is_signed, float slope = 1, float intercept = 0);

struct Window {
  double centre = 0;
  double width = 0;

  bool IsUsable() const;

  friend bool operator==(const Window&, const Window&) = default;
};

// Leaves bytes as they are.
inline constexpr Window kAllLevels{127.5, 255};

// From the smallest of the samples to the largest, and at least 2 wide.
Window WindowOfAllValues(SampleType type, const std::uint8_t* samples, std::size_t count);

// The grey level of every value that a sample can have.
class WindowTable {
 public:
  // Comes first, with a usable window. It costs nothing while window and type stay the same.
  void Set(const Window& window, SampleType type);

  // `destination` may be `samples`.
  void Apply(const std::uint8_t* samples, std::size_t count, std::uint8_t* destination) const;

 private:
  Window window_;
  SampleType type_ = SampleType::kByte;
  std::array<std::uint8_t, 1 << 16> levels_;  // by the sample's bits
};

}  // namespace dynamic_operations
