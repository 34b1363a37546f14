#pragma once

#include <string>

namespace platform {

// The file of the running program (the host, not this library). Empty when unknown.
std::string ProgramPath();
// Its folder, with "/" at its end.
std::string ProgramFolder();

}  // namespace platform
