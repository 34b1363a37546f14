#pragma once

#include "platform/system/file.h"

namespace platform {

struct NumberedFile {
  // Makes the first of `stem`1`extension`, `stem`2`extension`... that doesn't exist: no two callers get the
  // same one. After a failure the file isn't open, and the path is empty.
  static NumberedFile Create(const std::string& stem, const std::string& extension);

  File file;
  std::string path;
};

}  // namespace platform
