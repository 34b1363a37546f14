/*
 * Reads an INI file once, line by line, into a map from section and key to text, and answers each
 * lookup from that map. Sections and keys go through `Name` both when stored and when looked up,
 * so blanks and letter case can't keep them apart. Numbers are parsed only when asked for.
 */
#include "platform/system/settings_file.h"

#include <charconv>
#include <sstream>

#include "platform/system/file_system.h"
#include "platform/text.h"

namespace platform {
namespace {

constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";

std::string Name(std::string_view text) { return Capitals(std::string(Trim(text))); }

// Takes `start` off the front of `text`, or leaves `text` untouched and returns false.
bool Skip(std::string_view& text, std::string_view start) {
  if (!EqualIgnoringCase(text.substr(0, start.size()), start)) return false;
  text.remove_prefix(start.size());
  return true;
}

std::optional<std::int32_t> ParseInteger(std::string_view text) {
  // Takes one sign at most: "--1" still has a "-" when it gets to `from_chars`, which accepts none
  // for an unsigned number.
  const bool negative = !Skip(text, "+") && Skip(text, "-");
  const bool hexadecimal = Skip(text, "$") || Skip(text, "0x");
  std::uint32_t bits = 0;
  const auto [end, error] = std::from_chars(text.begin(), text.end(), bits, hexadecimal ? 16 : 10);
  if (error != std::errc() || end != text.end()) return std::nullopt;
  const std::int64_t number = negative ? -std::int64_t{bits} : bits;
  // Hexadecimal digits give the bits themselves, so "$FFFFFFFF" passes and becomes -1, while
  // decimal 4294967295 is refused.
  if (!hexadecimal && !std::in_range<std::int32_t>(number)) return std::nullopt;
  return static_cast<std::int32_t>(number);
}

}  // namespace

SettingsFile::SettingsFile(std::string_view path) {
  std::istringstream lines(ReadWholeFile(FindIgnoringCase(path)).value_or(""));
  std::string section;
  for (std::string whole_line; std::getline(lines, whole_line);) {
    std::string_view line = whole_line;
    Skip(line, kByteOrderMark);
    line = Trim(line);
    if (Skip(line, "[")) {
      // Without a "]" the rest of the line is the name.
      section = Name(line.substr(0, line.find(']')));
    } else if (const std::size_t equals = line.find('='); equals != line.npos && !line.starts_with(';')) {
      // Splits at the first "=", so "Line = a=b" stores "a=b" under LINE. Keys above the first
      // section line get an empty section name.
      values_.try_emplace({section, Name(line.substr(0, equals))}, Trim(line.substr(equals + 1)));
    }
  }
}

std::optional<std::string> SettingsFile::Text(std::string_view section, std::string_view key) const {
  const auto found = values_.find({Name(section), Name(key)});
  return found == values_.end() ? std::nullopt : std::optional(found->second);
}

std::int32_t SettingsFile::Integer(std::string_view section, std::string_view key,
                                   std::int32_t otherwise) const {
  return ParseInteger(Text(section, key).value_or("")).value_or(otherwise);
}

}  // namespace platform
