// Texts in the encodings that the system knows by name, such as "UTF-8" and "EUC-KR".
#pragma once

#include <string>
#include <string_view>

namespace platform {

template <typename Text>
struct Converted {
  Text text;
  bool is_whole;  // nothing had to be replaced
};

// Bytes that mean nothing become the replacement character. Where the system lacks the encoding, the text is
// taken for one in code page 1252.
Converted<std::u16string> Decode(std::string_view text, const char* encoding);
// What people type and write into settings: UTF-8, or code page 1252 where it isn't that.
std::u16string DecodeTyped(std::string_view text);
// What the encoding lacks becomes "?".
Converted<std::string> Encode(std::u16string_view text, const char* encoding);

}  // namespace platform
