#include "module/character_set.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "platform/encoding.h"
#include "platform/text.h"

namespace ndl_impl {
namespace {

constexpr char kEscape = '\x1B';
// They end the effect of an escape sequence, the last two only in names.
constexpr std::string_view kDelimiters = "\\\t\n\f\r^=";
constexpr std::size_t kNameDelimiters = 2;

struct CharacterSet {
  // Those that iconv reads and writes with their escape sequences.
  bool HasOwnEscapes() const { return encoding.starts_with("ISO-2022"); }

  std::string_view term_end;  // "ISO_IR 100" and "ISO 2022 IR 100" are one set
  std::string_view escape;    // turns to it within a text
  std::string_view encoding;  // as iconv knows it; empty for code page 1252
};

constexpr std::string_view kKatakana = "CP932";  // of which a data set has only the single bytes

constexpr CharacterSet kSets[] = {
    {"IR 6", "\x1B(B", ""},
    {"IR 100", "\x1B-A", ""},
    {"IR 101", "\x1B-B", "ISO-8859-2"},
    {"IR 109", "\x1B-C", "ISO-8859-3"},
    {"IR 110", "\x1B-D", "ISO-8859-4"},
    {"IR 144", "\x1B-L", "ISO-8859-5"},
    {"IR 127", "\x1B-G", "ISO-8859-6"},
    {"IR 126", "\x1B-F", "ISO-8859-7"},
    {"IR 138", "\x1B-H", "ISO-8859-8"},
    {"IR 148", "\x1B-M", "ISO-8859-9"},
    {"IR 203", "\x1B-b", "ISO-8859-15"},
    {"IR 166", "\x1B-T", "TIS-620"},
    {"IR 13", "\x1B)I", kKatakana},
    {"IR 14", "\x1B(J", kKatakana},
    {"IR 87", "\x1B$B", "ISO-2022-JP"},
    {"IR 159", "\x1B$(D", "ISO-2022-JP-2"},
    {"IR 149", "\x1B$)C", "EUC-KR"},
    {"IR 58", "\x1B$)A", "GB2312"},
    {"IR 192", "", "UTF-8"},
    {"GB18030", "", "GB18030"},
    {"GBK", "", "GBK"},
};

// At least one: that in which a text begins.
std::vector<const CharacterSet*> SetsOf(std::string_view terms) {
  std::vector<const CharacterSet*> sets;
  for (std::size_t begin = 0; begin <= terms.size();) {
    const std::size_t end = std::min(terms.find('\\', begin), terms.size());
    const std::string_view term = platform::Trim(terms.substr(begin, end - begin));
    const auto* set = std::ranges::find_if(kSets, [&](const auto& s) { return term.ends_with(s.term_end); });
    sets.push_back(set == std::end(kSets) ? kSets : set);
    begin = end + 1;
  }
  return sets;
}

std::u16string Decode(std::string_view run, const CharacterSet& set) {
  // Most texts are, and then need no converter.
  const bool is_ascii = std::ranges::all_of(run, [](char c) { return isascii(c) && c != kEscape; });
  return is_ascii || set.encoding.empty() ? platform::Widen(run)
                                          : platform::Decode(run, set.encoding.data()).text;
}

platform::Converted<std::string> Encode(std::u16string_view text, const CharacterSet& set) {
  if (set.encoding.empty()) {
    const std::string narrow = platform::Narrow(text);
    return {narrow, platform::Widen(narrow) == text};
  }
  auto encoded = platform::Encode(text, set.encoding.data());
  if (set.encoding == kKatakana) encoded.is_whole &= encoded.text.size() == text.size();
  return encoded;
}

}  // namespace

std::u16string DecodeText(std::string_view text, std::string_view character_set, bool is_name) {
  const CharacterSet* first = SetsOf(character_set).front();
  const std::string_view delimiters =
      kDelimiters.substr(0, kDelimiters.size() - (is_name ? 0 : kNameDelimiters));
  std::u16string wide = Decode(text.substr(0, text.find(kEscape)), *first);
  for (std::size_t begin = text.find(kEscape); begin < text.size();) {
    const std::string_view run = text.substr(begin, text.find(kEscape, begin + 1) - begin);
    begin += run.size();
    const auto* set = std::ranges::find_if(
        kSets, [&](const auto& s) { return !s.escape.empty() && run.starts_with(s.escape); });
    if (set == std::end(kSets)) continue;
    if (set->HasOwnEscapes()) {
      wide += Decode(run, *set);
      continue;
    }
    // Where the first set is ASCII, a text that forgets to turn back still means the other.
    const std::size_t end = first == kSets ? run.size() : std::min(run.find_first_of(delimiters), run.size());
    wide += Decode(run.substr(set->escape.size(), end - set->escape.size()), *set);
    wide += Decode(run.substr(end), *first);
  }
  return wide;
}

std::string EncodeText(std::u16string_view text, std::string_view character_set) {
  const std::vector<const CharacterSet*> sets = SetsOf(character_set);
  const auto find_set = [&](std::u16string_view part) {
    const auto set = std::ranges::find_if(sets, [&](const auto* s) { return Encode(part, *s).is_whole; });
    return set == sets.end() ? nullptr : *set;
  };
  const std::u16string delimiters = platform::Widen(kDelimiters);
  std::string encoded;
  bool has_turned = false;  // away from the first set, which needs its escape sequence from then on
  while (!text.empty()) {
    std::size_t length = std::min(text.find_first_of(delimiters), text.size() - 1) + 1;
    const CharacterSet* set = find_set(text.substr(0, length));
    if (!set) {
      set = find_set(text.substr(0, 1));
      const std::size_t whole = std::exchange(length, 1);
      while (set && length < whole && Encode(text.substr(length, 1), *set).is_whole) ++length;
    }
    if (!set) set = sets.front();
    const std::u16string_view part = text.substr(0, length);
    text.remove_prefix(length);
    has_turned |= set != sets.front();
    const bool is_ascii = std::ranges::all_of(part, [](char16_t c) { return c < 0x80; });
    if (has_turned && !is_ascii && !set->HasOwnEscapes()) encoded += set->escape;
    encoded += Encode(part, *set).text;
  }
  return encoded;
}

}  // namespace ndl_impl
