#include "platform/system/library.h"

#include <dlfcn.h>

#include <filesystem>

#include "platform/system/program.h"
#include "platform/text.h"

namespace platform {
namespace {

std::string PathOf(std::string_view name) {
  std::filesystem::path file = name;
  if (EqualIgnoringCase(file.extension().native(), ".dll")) file.replace_extension(".so");
  const std::filesystem::path folder = ProgramFolder();
  std::error_code error;
  if (std::filesystem::exists(folder / file, error)) return folder / file;
  for (std::filesystem::directory_iterator entry(folder, error), end; entry != end; entry.increment(error)) {
    if (EqualIgnoringCase(entry->path().filename().native(), file.native())) return entry->path();
  }
  return folder / file;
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
