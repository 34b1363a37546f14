// The texts of a data set. Its Specific Character Set, which is handed over whole, says what their bytes
// mean; without one, or with one that isn't known, they are in code page 1252.
#pragma once

#include <string>
#include <string_view>

namespace ndl_impl {

// Bytes that mean nothing become the replacement character, and what stands behind the escape sequence of an
// unknown set is left out. `is_name` is for a person's name, each part of which begins in the first set.
std::u16string DecodeText(std::string_view text, std::string_view character_set, bool is_name);

// Each part of the text is in the first of the sets that has all of it, or else in several. What none of them
// has becomes "?".
std::string EncodeText(std::u16string_view text, std::string_view character_set);

}  // namespace ndl_impl
