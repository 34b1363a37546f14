/*
 * Converts between UTF-16 and named encodings with iconv. One template does both directions, a
 * bufferful at a time, and notes whether it had to replace anything. Decode and Encode turn to
 * Widen and Narrow when iconv doesn't know the encoding, and DecodeTyped does so when the text
 * isn't valid UTF-8.
 */
#include "platform/encoding.h"

#include <iconv.h>

#include <algorithm>
#include <cerrno>
#include <optional>

#include "platform/text.h"

namespace platform {
namespace {

// With the byte order in the name, iconv puts no byte order mark in front of the text.
constexpr char kWide[] = "UTF-16LE";

// Nothing for an unknown encoding.
template <typename Text, typename From>
std::optional<Converted<Text>> Convert(From text, const char* from, const char* to,
                                       typename Text::value_type replacement) {
  const iconv_t converter = iconv_open(to, from);
  if (converter == reinterpret_cast<iconv_t>(-1)) return std::nullopt;
  Converted<Text> result{{}, true};
  bool is_ended = false;
  while (!is_ended) {
    is_ended = text.empty();  // that call takes back an escape sequence
    typename Text::value_type buffer[128];
    char* out = reinterpret_cast<char*>(buffer);
    std::size_t room = sizeof buffer;
    char* in = reinterpret_cast<char*>(const_cast<typename From::value_type*>(text.data()));
    std::size_t left = text.size() * sizeof text[0];
    const bool has_stopped =
        iconv(converter, is_ended ? nullptr : &in, &left, &out, &room) == std::size_t(-1);
    // Taken at once, since the append below may change errno. It counts only if the call has
    // failed.
    const bool is_full = errno == E2BIG;
    // iconv leaves in `left` the bytes it hasn't read: of 10 bytes with 4 left, the first 6 go.
    text.remove_prefix(text.size() - left / sizeof text[0]);
    result.text.append(buffer, (sizeof buffer - room) / sizeof buffer[0]);
    if (!has_stopped || is_full) continue;
    // Input that is invalid, cut short or missing from the target costs one unit and gives one
    // replacement. In UTF-8, "a", the byte 0xFF and "b" become "a", U+FFFD and "b".
    result.text += replacement;
    result.is_whole = false;
    text.remove_prefix(std::min<std::size_t>(1, text.size()));
  }
  iconv_close(converter);
  return result;
}

}  // namespace

Converted<std::u16string> Decode(std::string_view text, const char* encoding) {
  const auto decoded = Convert<std::u16string>(text, encoding, kWide, u'\uFFFD');
  return decoded.value_or(Converted<std::u16string>{Widen(text), false});
}

std::u16string DecodeTyped(std::string_view text) {
  const auto [words, is_whole] = Decode(text, "UTF-8");
  // All or nothing: a lone byte 0xE9 isn't UTF-8, so the whole text goes through Widen.
  return is_whole ? words : Widen(text);
}

Converted<std::string> Encode(std::u16string_view text, const char* encoding) {
  const auto encoded = Convert<std::string>(text, kWide, encoding, '?');
  return encoded.value_or(Converted<std::string>{Narrow(text), false});
}

}  // namespace platform
