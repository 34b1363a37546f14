/*
 * Turns bytes that may switch between character sets into UTF-16. `Decode` takes the set of the
 * first run from the declared term and that of each later run from the bytes behind its escape
 * character. Both are looked up in `kSets`, and `Convert` treats every run on its own, so no state
 * passes from one to the next.
 */
#include "components/visual_info/character_set.h"

#include <iconv.h>

#include <algorithm>
#include <bit>

#include "platform/text.h"

namespace visual_info {
namespace {

constexpr char kEscape = '\x1B';
constexpr char16_t kReplacement = u'\uFFFD';

struct CharacterSet {
  std::string_view term_end;  // "ISO_IR 100" and "ISO 2022 IR 100" are one set
  std::string_view escape;    // what follows the escape character that turns to it
  const char* encoding;       // as `iconv` knows it
};

// The first entry is also the fallback for an unknown term, so it has to stay first. An empty
// escape marks a set that only the term can choose.
constexpr CharacterSet kSets[] = {
    {"IR 6", "(B", "CP1252"},
    {"IR 100", "-A", "CP1252"},
    {"IR 101", "-B", "ISO-8859-2"},
    {"IR 109", "-C", "ISO-8859-3"},
    {"IR 110", "-D", "ISO-8859-4"},
    {"IR 144", "-L", "ISO-8859-5"},
    {"IR 127", "-G", "ISO-8859-6"},
    {"IR 126", "-F", "ISO-8859-7"},
    {"IR 138", "-H", "ISO-8859-8"},
    {"IR 148", "-M", "ISO-8859-9"},
    {"IR 203", "-b", "ISO-8859-15"},
    {"IR 166", "-T", "TIS-620"},
    {"IR 13", ")I", "CP932"},
    {"IR 14", "(J", "CP932"},
    {"IR 149", "$)C", "EUC-KR"},
    {"IR 58", "$)A", "GB2312"},
    {"IR 192", "", "UTF-8"},
    {"GB18030", "", "GB18030"},
    {"GBK", "", "GBK"},
};

std::u16string Convert(std::string_view text, const char* encoding) {
  // Catches empty text as well.
  if (std::ranges::all_of(text, isascii)) return platform::Widen(text);
  // The byte order is spelled out because the units go straight into `char16_t`, and plain
  // "UTF-16" may add a byte order mark.
  const iconv_t converter =
      iconv_open(std::endian::native == std::endian::little ? "UTF-16LE" : "UTF-16BE", encoding);
  if (converter == reinterpret_cast<iconv_t>(-1)) return platform::Widen(text);
  // No encoding gives more units than it takes bytes.
  std::u16string wide(text.size(), kReplacement);
  char* in = const_cast<char*>(text.data());
  char* out = reinterpret_cast<char*>(wide.data());
  std::size_t in_left = text.size(), out_left = wide.size() * sizeof(char16_t);
  // At a byte that can't be converted, skips it and one output unit, which already holds the
  // replacement character. In UTF-8, "A", 0xFF, "B" becomes "A", U+FFFD, "B".
  while (iconv(converter, &in, &in_left, &out, &out_left) == std::size_t(-1) && in_left > 0 && out_left > 0) {
    ++in, --in_left;
    out += sizeof(char16_t), out_left -= sizeof(char16_t);
  }
  iconv_close(converter);
  // Drops the unused filling: a three-byte character leaves two units over.
  wide.resize(wide.size() - out_left / sizeof(char16_t));
  return wide;
}

// Takes from `text` what stands before the next escape character, and that character.
std::string_view TakeRun(std::string_view& text) {
  const std::string_view run = text.substr(0, text.find(kEscape));
  // The last run has no escape character behind it, and removing more than is left would be
  // undefined.
  text.remove_prefix(std::min(run.size() + 1, text.size()));
  return run;
}

}  // namespace

std::u16string Decode(std::string_view text, std::string_view character_set) {
  // Only the first of several declared sets counts here; the others are reached by escapes.
  const std::string_view term = platform::Trim(character_set.substr(0, character_set.find('\\')));
  const auto* first =
      std::ranges::find_if(kSets, [&](const auto& set) { return term.ends_with(set.term_end); });
  std::u16string wide = Convert(TakeRun(text), (first == std::end(kSets) ? kSets : first)->encoding);
  while (!text.empty()) {
    const std::string_view run = TakeRun(text);
    for (const CharacterSet& set : kSets) {
      // Every run starts with an empty escape, so those sets would all add their text. No other
      // escape is the start of another, so a run is added at most once.
      if (set.escape.empty() || !run.starts_with(set.escape)) continue;
      wide += Convert(run.substr(set.escape.size()), set.encoding);
    }
  }
  return wide;
}

}  // namespace visual_info
