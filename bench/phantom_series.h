#pragma once

#include <map>
#include <sstream>
#include <string>
#include <vector>

#include "tests/command.h"
#include "tests/scratch_folder.h"

// The files that tests/phantom.py writes with these options. They are made once, and last for the whole run.
inline const std::vector<std::string>& PhantomFiles(const std::string& options) {
  static const ScratchFolder folder;
  static std::map<std::string, std::vector<std::string>> made;
  std::vector<std::string>& files = made[options];
  if (!files.empty()) return files;
  std::istringstream paths(OutputOf("/usr/bin/python3 -B " PHANTOM_SCRIPT " " +
                                    folder.Path(std::to_string(made.size())) + ' ' + options));
  for (std::string path; std::getline(paths, path);) files.push_back(path);
  return files;
}
