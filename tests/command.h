/*
 * Runs a shell command through a pipe and gathers its output; a pipe that can't be opened gives an
 * empty text.
 */
#pragma once

#include <cstdio>
#include <memory>
#include <string>

// What a shell command prints, errors included.
inline std::string OutputOf(const std::string& command) {
  const std::unique_ptr<FILE, int (*)(FILE*)> pipe(popen((command + " 2>&1").c_str(), "r"), pclose);
  std::string output;
  for (int c; pipe && (c = std::fgetc(pipe.get())) != EOF;) output += static_cast<char>(c);
  return output;
}
