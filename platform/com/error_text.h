#pragma once

#include <string>

#include "platform/com/com.h"

namespace platform {

// The system's message for an error number, as `errno` gives it. Empty for a number that names no error.
std::string SystemErrorText(int error);

// The message for a failed call of a component. Never empty: a result without a message is shown as a number.
std::string ResultText(Result result);

// What a client tells its users when a class factory answered `result`. Empty for success.
std::string CreationErrorText(Result result);

}  // namespace platform
