// In a message a fraction travels as its ten-thousandths, cut toward zero, in the low 32 bits of a parameter.
#pragma once

#include <cstdint>

#include "platform/geometry.h"

namespace NUV_image {

inline constexpr double kFixedPointOne = 10000;

constexpr std::int32_t ToFixedPoint(double number) { return platform::Truncate(number * kFixedPointOne); }
constexpr double FromFixedPoint(std::int64_t parameter) {
  return static_cast<std::int32_t>(parameter) / kFixedPointOne;
}

}  // namespace NUV_image
