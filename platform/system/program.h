#pragma once

#include <string>

namespace platform {

// The file of the running program (the host, not this library). Empty when unknown.
std::string ProgramPath();
// Its folder, with "/" at its end.
std::string ProgramFolder();
// A file that comes with the engine: beside the program, or else beside this library.
std::string ShippedFile(const std::string& name);

}  // namespace platform
