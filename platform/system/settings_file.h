#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

namespace platform {

// The "key=value" lines under the "[section]" lines of an INI file, as they were when this object was made.
// Letter case doesn't count in sections, keys or the file's name. Of two equal keys the first holds. A line
// that begins with ";" is a comment. A file that can't be read has no settings.
class SettingsFile {
 public:
  explicit SettingsFile(std::string_view path);

  // Without the blanks around it.
  std::optional<std::string> Text(std::string_view section, std::string_view key) const;
  // 32 bits: decimal, or hexadecimal after "$" or "0x". Anything else gives `otherwise`.
  std::int32_t Integer(std::string_view section, std::string_view key, std::int32_t otherwise) const;
  // An integer that isn't 0 is true.
  bool Boolean(std::string_view section, std::string_view key, bool otherwise) const {
    return Integer(section, key, otherwise) != 0;
  }

 private:
  std::map<std::pair<std::string, std::string>, std::string> values_;  // by section and key, in capitals
};

}  // namespace platform
