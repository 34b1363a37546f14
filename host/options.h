#pragma once

#include <span>
#include <string>
#include <vector>

#include "host/host_window.h"

namespace host {

// What the command line asks for.
struct Options {
  // Throws for what it doesn't understand.
  static Options Parse(std::span<char*> words);
  static const char* Usage();

  bool help = false;
  WindowStyle style;
  std::vector<std::string> paths;
  std::vector<std::string> paths_beside;
  std::vector<std::string> states;
  std::vector<std::string> steps;
};

}  // namespace host
