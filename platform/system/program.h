#pragma once

#include <string>

namespace platform {

// The folder of the running program (the host, not this library), with "/" at its end. Empty when unknown.
std::string ProgramFolder();

}  // namespace platform
