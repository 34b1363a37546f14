#pragma once

#include <cerrno>
#include <string>

#include "platform/com/error_text.h"

namespace NUV_std {

// The error text that a file object shares with its services: the system's reason for the last failure, empty
// after a success.
struct FileError {
  // Call it while `errno` still belongs to the operation. Answers `succeeded`.
  bool Note(bool succeeded) {
    text = succeeded ? "" : platform::SystemErrorText(errno);
    return succeeded;
  }
  bool Fail(int error) {
    text = platform::SystemErrorText(error);
    return false;
  }

  std::string text;
};

}  // namespace NUV_std
