#pragma once

#include <string>
#include <string_view>

namespace visual_info {

// A text of a file whose Specific Character Set is `character_set`. Without one, or with one that isn't
// known, it is taken as code page 1252. Bytes that mean nothing become the replacement character, and what
// stands behind the escape sequence of an unknown set is left out.
std::u16string Decode(std::string_view text, std::string_view character_set);

}  // namespace visual_info
