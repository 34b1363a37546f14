#pragma once

#include <string>

#include "platform/bytes.h"

namespace platform {

// The little-endian UTF-16 text in `bytes`, up to a zero or their end.
inline std::u16string WideTextIn(Bytes bytes) {
  std::u16string text;
  for (ByteCursor cursor(bytes); const char16_t c = cursor.Read<std::uint16_t>().value_or(0);) text += c;
  return text;
}

}  // namespace platform
