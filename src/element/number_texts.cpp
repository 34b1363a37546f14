#include "element/number_texts.h"

#include <charconv>
#include <stdexcept>
#include <utility>

#include "platform/text.h"

namespace NUV_utility {
namespace {

constexpr std::string_view kDigits = "0123456789";

}  // namespace

TanStr2Int::TanStr2Int(std::string_view text) {
  text = platform::Trim(text);
  if (text.starts_with('-')) kept_ = '-';
  // Without digits the search gives `npos`, and `min` turns that into dropping the whole text.
  text.remove_prefix(std::min(text.find_first_of(kDigits), text.size()));
  kept_ += text.substr(0, text.find_first_not_of(kDigits));
}

std::int32_t TanStr2Int::ToInt() const {
  std::int32_t number = 0;
  // On failure `from_chars` leaves `number` at 0.
  std::from_chars(kept_.data(), kept_.data() + kept_.size(), number);
  return number;
}

TanStr2Float::TanStr2Float(std::string_view text) {
  text = platform::Trim(text.substr(0, text.find('\\')));
  if (text.starts_with('-')) kept_ = '-';
  if (text.starts_with('-') || text.starts_with('+')) text.remove_prefix(1);
  // Some writers use the decimal comma of their country. To drop it would turn 0,488 mm into 488.
  const char decimal_mark = text.find('.') == text.npos ? ',' : '.';
  bool point = false;
  bool exponent = false;
  bool sign = false;
  for (char c : text) {
    // With a point present a comma is just dropped: "1,234.5" keeps "1234.5".
    if (c == decimal_mark) c = '.';
    bool* once = c == '.'               ? &point
                 : c == 'e' || c == 'E' ? &exponent
                 : c == '+' || c == '-' ? &sign
                                        : nullptr;
    if (once ? !std::exchange(*once, true) : kDigits.find(c) != kDigits.npos) kept_ += c;
  }
}

double TanStr2Float::ToDouble() const {
  if (kept_.empty()) return 0;
  if (const auto number = platform::TextToNumber(kept_)) return *number;
  throw std::invalid_argument("\"" + kept_ + "\" is not a number.");
}

std::string DecimalText(double number) {
  constexpr std::size_t kLongest = 16;
  std::string text = platform::NumberToText(number);
  // Each round gives up one more digit until the text fits.
  for (int digits = platform::kSignificantDigits - 1; text.size() > kLongest; --digits) {
    text = platform::NumberToText(number, digits);
  }
  return text;
}

}  // namespace NUV_utility
