// How the values behind a pixel become one: start with `kStart`, `Add` each, and take the `Result`.
#pragma once

#include <algorithm>
#include <cmath>
#include <limits>

#include "include/components/volume.h"

namespace sampling {

template <typename Number>
struct Minimum {
  static constexpr Number kStart = std::numeric_limits<Number>::max();
  static Number Add(Number total, Number value) { return std::min(total, value); }
  static double Result(Number total, std::int32_t) { return total; }
};

template <typename Number>
struct Maximum {
  static constexpr Number kStart = std::numeric_limits<Number>::lowest();
  static Number Add(Number total, Number value) { return std::max(total, value); }
  static double Result(Number total, std::int32_t) { return total; }
};

template <typename Number>
struct Mean {
  static constexpr Number kStart = 0;
  static Number Add(Number total, Number value) { return total + value; }
  static double Result(Number total, std::int32_t count) { return static_cast<double>(total) / count; }
};

// Calls `action` with the rule of `mode`. The middle of a slab is a single value, which every rule keeps.
template <typename Number, typename Action>
void WithSlabRule(components::SlabMode mode, Action action) {
  switch (mode) {
    case components::SlabMode::kMinimum:
      return action(Minimum<Number>{});
    case components::SlabMode::kMean:
      return action(Mean<Number>{});
    default:
      return action(Maximum<Number>{});
  }
}

// The nearest sample, signed or not; halves go up. Cutting a positive number is cheaper than `floor`.
inline std::uint16_t NearestSample(double value) {
  constexpr double kWholeTurn = 1 << 16;
  return static_cast<std::int32_t>(value + (kWholeTurn + 0.5));
}

}  // namespace sampling
