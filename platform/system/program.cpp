/*
 * Finds the running program through a link in /proc, and looks for shipped files beside it, then
 * beside the library that holds this code.
 */
#include "platform/system/program.h"

#include <dlfcn.h>

#include <filesystem>

#include "platform/system/file_system.h"

namespace platform {
namespace {

// Only its address matters: `dladdr` tells from it which library was loaded there.
constexpr char kInThisLibrary = 0;

}  // namespace

std::string ProgramPath() {
  std::error_code error;
  return std::filesystem::read_symlink("/proc/self/exe", error);
}

std::string ProgramFolder() { return std::filesystem::path(ProgramPath()).remove_filename(); }

std::string ShippedFile(const std::string& name) {
  Dl_info library;
  const std::string beside_program = ProgramFolder() + name;
  // If `dladdr` fails too, the answer is the path beside the program, though no file is there.
  if (FileSize(beside_program) >= 0 || !dladdr(&kInThisLibrary, &library)) return beside_program;
  return std::filesystem::path(library.dli_fname).replace_filename(name);
}

}  // namespace platform
