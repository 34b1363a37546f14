#include "platform/system/program.h"

#include <filesystem>

namespace platform {

std::string ProgramPath() {
  std::error_code error;
  return std::filesystem::read_symlink("/proc/self/exe", error);
}

std::string ProgramFolder() { return std::filesystem::path(ProgramPath()).remove_filename(); }

}  // namespace platform
