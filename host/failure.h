#pragma once

#include <iostream>
#include <stdexcept>
#include <string>

namespace host {

// What keeps the program or a step from going on, in one line for the user.
using Failure = std::runtime_error;

inline void Warn(const std::string& line) { std::cerr << "viewer: " << line << '\n'; }

}  // namespace host
