#pragma once

#include <cstdint>
#include <initializer_list>
#include <iterator>
#include <random>

namespace random_host {

// Chance that is the same for one seed with every standard library. Never throw twice in the arguments of one
// call, but between braces: only there the order is certain.
class Dice {
 public:
  explicit Dice(std::uint32_t seed) : engine_(seed) {}

  std::uint32_t Bits() { return engine_(); }
  // Both ends included.
  std::int32_t Between(std::int32_t least, std::int32_t most) { return least + Bits() % (most - least + 1); }
  bool OneIn(std::int32_t count) { return Between(1, count) == 1; }

  const auto& Pick(const auto& choices) { return choices[Bits() % std::size(choices)]; }
  template <typename T>
  T Pick(std::initializer_list<T> choices) {
    return std::data(choices)[Bits() % choices.size()];
  }

 private:
  std::mt19937 engine_;
};

}  // namespace random_host
