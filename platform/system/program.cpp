#include "platform/system/program.h"

#include <filesystem>

namespace platform {

std::string ProgramFolder() {
  std::error_code error;
  return std::filesystem::read_symlink("/proc/self/exe", error).remove_filename();
}

}  // namespace platform
