/*
 * Turns a component's file name into a path, loads it with `dlopen` and looks up functions in it.
 * A failed load leaves a null handle and the loader's message, and both lookups then give null.
 */
#include "platform/system/library.h"

#include <dlfcn.h>

#include <filesystem>

#include "platform/system/file_system.h"
#include "platform/system/program.h"
#include "platform/text.h"

namespace platform {
namespace {

std::string PathOf(std::string_view name) {
  std::filesystem::path file = name;
  if (EqualIgnoringCase(file.extension().native(), ".dll")) file.replace_extension(".so");
  const std::string beside_program = FindIgnoringCase((ProgramFolder() / file).native());
  // Only a bare name falls back to the loader's own search: "X.dll" becomes "X.so" if that isn't
  // beside the program, but "sub/X.dll" stays a path below its folder.
  return FileSize(beside_program) < 0 && !file.has_parent_path() ? file.native() : beside_program;
}

}  // namespace

Library::Library(std::string_view name) : handle_(dlopen(PathOf(name).c_str(), RTLD_NOW), dlclose) {
  if (!handle_) error_text_ = dlerror();
}

void* Library::Find(const char* name) const { return handle_ ? dlsym(handle_.get(), name) : nullptr; }

void* Library::Find(int ordinal) const {
  return ordinal == kGetClassObjectOrdinal ? Find("DllGetClassObject") : nullptr;
}

}  // namespace platform
