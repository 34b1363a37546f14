/*
 * Converts texts with fixed ASCII rules, one table for the code page, and `to_chars` and
 * `from_chars` for numbers. Widening and narrowing use the same table in opposite directions,
 * which is why bytes survive the round trip. Reading a number trims it first, and asks a stream
 * only when the number is out of a double's range.
 */
#include "platform/text.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <sstream>

namespace platform {
namespace {

// Code page 1252 differs from the first 256 code points only here.
constexpr char16_t kFirstSpecial = 0x80;
// Entry i belongs to byte 0x80 + i. Bytes without a character in the code page, such as 0x81,
// stand for themselves, so that they can be turned back.
constexpr std::u16string_view kSpecials =
    u"\x20AC\x0081\x201A\x0192\x201E\x2026\x2020\x2021\x02C6\x2030\x0160\x2039\x0152\x008D\x017D\x008F"
    u"\x0090\x2018\x2019\x201C\x201D\x2022\x2013\x2014\x02DC\x2122\x0161\x203A\x0153\x009D\x017E\x0178";

bool IsSpecial(char16_t code) { return code >= kFirstSpecial && code < kFirstSpecial + kSpecials.size(); }

char Capital(char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c; }

// Of the numbers that no double can hold, a stream refuses only those that are too large.
bool IsTooSmall(std::string_view text) {
  std::istringstream stream{std::string(text)};
  stream.imbue(std::locale::classic());
  double number = 0;
  return !(stream >> number).fail();
}

}  // namespace

std::string_view Trim(std::string_view text) {
  // Without the cast an accented letter such as 0xE9 would be negative where `char` is signed, and
  // count as blank.
  const auto blank = [](char c) { return static_cast<unsigned char>(c) <= 0x20; };
  while (!text.empty() && blank(text.front())) text.remove_prefix(1);
  while (!text.empty() && blank(text.back())) text.remove_suffix(1);
  return text;
}

bool EqualIgnoringCase(std::string_view a, std::string_view b) {
  return std::ranges::equal(a, b, {}, Capital, Capital);
}

std::string Capitals(std::string text) {
  std::ranges::transform(text, text.begin(), Capital);
  return text;
}

std::string Hex(std::uint64_t number, int digits) {
  std::string text;
  // Runs at least once, so 0 gives a digit even when `digits` is 0. The lowest digit comes first,
  // hence the insertion at the front: 8 with four digits grows from "8" to "0008".
  do {
    text.insert(text.begin(), "0123456789ABCDEF"[number % 16]);
    number /= 16;
  } while (number != 0 || std::ssize(text) < digits);
  return text;
}

std::string NumberToText(double number, int significant_digits) {
  if (std::isnan(number)) return "NAN";
  if (std::isinf(number)) return number < 0 ? "-INF" : "INF";
  // Catches -0.0 too, which would otherwise become "-0".
  if (number == 0) return "0";
  char buffer[32];
  char* end =
      std::to_chars(buffer, std::end(buffer), number, std::chars_format::general, significant_digits).ptr;
  // `to_chars` writes at least two digits of exponent and its sign. `stoi` drops what isn't
  // needed: "1.5e-07" becomes "1.5E-7", and "1e+15" becomes "1E15".
  char* e = std::find(buffer, end, 'e');
  const std::string digits(buffer, e);
  return e == end ? digits : digits + 'E' + std::to_string(std::stoi(std::string(e + 1, end)));
}

std::optional<double> TextToNumber(std::string_view text) {
  text = Trim(text);
  // `from_chars` knows no plus sign. In "+-1" it stays, so that the text is refused rather than
  // read as -1.
  if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
  double number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  // Refuses "1,5", where reading ends at the comma. An empty text gets past this and is refused by
  // its error below.
  if (end != text.data() + text.size()) return std::nullopt;
  if (error == std::errc::result_out_of_range) return IsTooSmall(text) ? std::optional(0.0) : std::nullopt;
  // `from_chars` also reads "nan" and "inf", which are no numbers here.
  return error == std::errc() && std::isfinite(number) ? std::optional(number) : std::nullopt;
}

std::u16string Widen(std::string_view text) {
  std::u16string wide;
  for (const unsigned char byte : text) wide += IsSpecial(byte) ? kSpecials[byte - kFirstSpecial] : byte;
  return wide;
}

std::string Narrow(std::u16string_view text) {
  std::string narrow;
  for (const char16_t code : text) {
    // The table comes first: 0x20AC is found at index 0 and becomes byte 0x80.
    if (const std::size_t index = kSpecials.find(code); index != kSpecials.npos) {
      narrow += static_cast<char>(kFirstSpecial + index);
    } else {
      // Code 0x80 itself becomes "?", because its byte already stands for 0x20AC.
      narrow += code <= 0xFF && !IsSpecial(code) ? static_cast<char>(code) : '?';
    }
  }
  return narrow;
}

char32_t TakeCharacter(std::u16string_view& text) {
  constexpr char32_t kHigh = 0xD800, kLow = 0xDC00, kCount = 0x400, kFirstOfPairs = 0x10000;
  const char32_t first = text[0], second = text.size() > 1 ? text[1] : 0;
  // The differences are unsigned, so a code below the range wraps to a huge number and one
  // comparison checks both ends. 0xD83D and 0xDE00 give 0x10000 + 0x3D * 0x400 + 0x200 = 0x1F600.
  const bool is_pair = first - kHigh < kCount && second - kLow < kCount;
  text.remove_prefix(is_pair ? 2 : 1);
  return is_pair ? kFirstOfPairs + (first - kHigh) * kCount + (second - kLow) : first;
}

}  // namespace platform
