/*
 * Bridges a sample type known at run time to a C++ type: WithType hands its action a zero of which
 * only the type matters, and SampleAt can then read with that type.
 */
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>

namespace platform {

enum class SampleType { kByte, kWord, kSignedWord };

constexpr std::size_t SizeOf(SampleType type) { return type == SampleType::kByte ? 1 : 2; }

// Calls `action` with a value of that type.
template <typename Action>
auto WithType(SampleType type, Action action) {
  if (type == SampleType::kByte) return action(std::uint8_t{});
  return type == SampleType::kWord ? action(std::uint16_t{}) : action(std::int16_t{});
}

template <typename T>
T SampleAt(const std::uint8_t* samples, std::size_t index) {
  T sample;
  // Copied because samples of two bytes may start at an odd address.
  std::memcpy(&sample, samples + index * sizeof(T), sizeof(T));
  return sample;
}

}  // namespace platform
