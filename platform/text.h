// Narrow texts (code page 1252), wide texts (UTF-16), and numbers as texts. No locale has a say in any of it.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace platform {

// Without the characters up to 0x20 at both ends. The result points into `text`.
std::string_view Trim(std::string_view text);

// Letters a to z equal their capitals.
bool EqualIgnoringCase(std::string_view a, std::string_view b);
std::string Capitals(std::string text);

// Upper-case hexadecimal, filled with zeros to at least `digits` digits.
std::string Hex(std::uint64_t number, int digits);

// The shortest text of at most that many digits: "0.1", "512", "1E15", "1.5E-7", "NAN", "INF", "-INF".
inline constexpr int kSignificantDigits = 15;
std::string NumberToText(double number, int significant_digits = kSignificantDigits);

// The whole text as a decimal number, blanks around it allowed. Nothing for any other text, and for a number
// that is too large; one that is too small is 0.
std::optional<double> TextToNumber(std::string_view text);

// Every byte has a wide character of its own, so any narrow text, a file name too, comes back as it was.
std::u16string Widen(std::string_view text);
// Characters that the code page lacks become "?".
std::string Narrow(std::u16string_view text);
// Takes the first character off a text that isn't empty. Half a pair of surrogates is taken as it is.
char32_t TakeCharacter(std::u16string_view& text);

}  // namespace platform
