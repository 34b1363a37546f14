#pragma once

#include <string>

namespace platform {

// The system's message for an error number, as `errno` gives it. Empty for a number that names no error.
std::string SystemErrorText(int error);

}  // namespace platform
