#include "server/registration.h"

#include <dlfcn.h>

#include <filesystem>

#include "include/engine/image_processing.h"
#include "platform/system/registry.h"
#include "platform/text.h"

namespace NUV_image {
namespace {

namespace registry = platform::registry;
using platform::Hex;

constexpr platform::Result SELFREG_E_CLASS = platform::MakeResult(0x80040201);

constexpr char kDescription[] = "NUV Image Processing";
constexpr char kIndependentProgId[] = "NUVImageProcessing";
constexpr char kProgId[] = "NUVImageProcessing.1";

std::string ClassIdText() {
  const platform::Guid& id = CLSID_ImageProcessing;
  std::string last;
  for (const std::uint8_t byte : id.data4) last += Hex(byte, 2);
  return "{" + Hex(id.data1, 8) + "-" + Hex(id.data2, 4) + "-" + Hex(id.data3, 4) + "-" +
         last.insert(4, "-") + "}";
}

std::string ClassKey() { return "CLSID\\" + ClassIdText(); }

// Empty when it can't be told.
std::string LibraryPath() {
  Dl_info library;
  if (!dladdr(kDescription, &library)) return "";
  std::error_code error;
  return std::filesystem::canonical(library.dli_fname, error);
}

bool WriteEntries(const std::string& library) {
  const std::string independent = kIndependentProgId, versioned = kProgId;
  const struct {
    std::string key, name, value;
  } entries[] = {
      {ClassKey(), "", kDescription},
      {ClassKey() + "\\InprocServer32", "", library},
      {ClassKey() + "\\InprocServer32", "ThreadingModel", "Apartment"},
      {ClassKey() + "\\ProgID", "", versioned},
      {ClassKey() + "\\VersionIndependentProgID", "", independent},
      {independent, "", kDescription},
      {independent + "\\CLSID", "", ClassIdText()},
      {independent + "\\CurVer", "", versioned},
      {versioned, "", kDescription},
      {versioned + "\\CLSID", "", ClassIdText()},
  };
  return std::ranges::all_of(
      entries, [](const auto& entry) { return registry::SetValue(entry.key, entry.name, entry.value); });
}

}  // namespace

platform::Result RegisterServer() {
  if (const std::string library = LibraryPath(); !library.empty() && WriteEntries(library))
    return platform::S_OK;
  UnregisterServer();
  return SELFREG_E_CLASS;
}

platform::Result UnregisterServer() {
  platform::Result result = platform::S_OK;
  for (const std::string& key : {ClassKey(), std::string(kIndependentProgId), std::string(kProgId)}) {
    if (registry::DeleteKey(key) == registry::Deletion::kFailed) result = SELFREG_E_CLASS;
  }
  return result;
}

}  // namespace NUV_image
