#pragma once

#include <charconv>
#include <limits>
#include <string>

#include "platform/text.h"

namespace platform {

// `number` rounded to that many digits, a hundred at most, behind a point.
inline std::u16string WithDecimals(double number, int digits) {
  char text[2 * std::numeric_limits<double>::max_exponent10];
  return Widen({text, std::to_chars(text, std::end(text), number, std::chars_format::fixed, digits).ptr});
}

}  // namespace platform
