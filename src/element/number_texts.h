// The numbers in IS and DS texts, read with the patience that real files need.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace NUV_utility {

// Keeps a leading minus and the first run of digits: "512.0" is 512.
class TanStr2Int {
 public:
  explicit TanStr2Int(std::string_view text);

  // 0 without digits, and for a number beyond 32 bits.
  std::int32_t ToInt() const;

 private:
  std::string kept_;
};

// Keeps, of the first value, the sign, the digits, one point, one exponent letter and one exponent sign.
class TanStr2Float {
 public:
  explicit TanStr2Float(std::string_view text);

  // 0 when nothing was kept. Throws `std::invalid_argument` when what was kept is no number, such as "1E".
  double ToDouble() const;

 private:
  std::string kept_;
};

// With as many digits as a DS has room for.
std::string DecimalText(double number);

}  // namespace NUV_utility
