// A data broker whose objects are the files of one folder, named by the environment's
// DICOM_ENGINE_BROKER_FOLDER.
#include "include/components/data_broker.h"

#include <cerrno>
#include <cstdlib>
#include <string>

#include "platform/com/com_server.h"
#include "platform/system/file.h"

namespace {

using namespace platform;

// An unset variable counts as an empty one, since a std::string can't be built from the null that
// getenv gives for it.
std::string ConfiguredFolder() {
  const char* folder = std::getenv("DICOM_ENGINE_BROKER_FOLDER");
  return folder ? folder : "";
}

// Opens the file anew for each call and keeps no position between calls. The folder is read once,
// when the object is made, so a later change of the environment doesn't reach it.
class FolderBroker final : public ComObject<NUV_dicom_com::IDataBroker> {
 public:
  Result GetSize(std::uint32_t, std::uint32_t, const char* name, std::uint64_t* size) override {
    if (!size) return E_POINTER;
    return WithFile(name, [&](const File& file) {
      const std::int64_t bytes = file.Size();
      if (bytes < 0) return ResultFromError(errno);
      *size = bytes;
      return S_OK;
    });
  }

  // A null buffer will do only for a length of 0. When fewer bytes arrive than were asked for, say
  // 40 of 100, the answer is S_FALSE, without the count.
  Result Read(std::uint32_t, std::uint32_t, const char* name, std::uint32_t offset_low,
              std::uint32_t offset_high, std::uint32_t length_low, std::uint32_t length_high,
              void* buffer) override {
    const MutableBytes bytes(static_cast<std::uint8_t*>(buffer), Join(length_low, length_high));
    if (!buffer && !bytes.empty()) return E_POINTER;
    return WithFile(name, [&](const File& file) {
      const std::int64_t count = file.ReadAt(Join(offset_low, offset_high), bytes);
      return count < 0 ? ResultFromError(errno) : count == std::ssize(bytes) ? S_OK : S_FALSE;
    });
  }

 private:
  // Widens before the shift, as 32 bits can't be shifted by 32: a low half of 5 and a high half of
  // 1 give 4294967301.
  static std::uint64_t Join(std::uint32_t low, std::uint32_t high) { return std::uint64_t{high} << 32 | low; }

  // No name leads out of the folder.
  template <typename Use>
  Result WithFile(const char* name, Use use) const {
    if (!name) return E_POINTER;
    return Guarded([&] {
      const std::string text = name;
      // Refuses two dots anywhere, so a plain name such as "a..b" counts as missing too.
      if (text.find_first_of("/\\") != text.npos || text.find("..") != text.npos)
        return ResultFromError(ENOENT);
      const File file = File::Open(folder_ + '/' + text);
      return file.IsOpen() ? use(file) : ResultFromError(errno);
    });
  }

  const std::string folder_ = ConfiguredFolder();
};

}  // namespace

// Without a folder there is no broker, and the host is told so when it sets one.
PLATFORM_EXPORT Result DllGetClassObject(const Guid& class_id, const Guid& interface_id, void** out) {
  return Guarded([&] {
    // Comes before the look at the class, so without a folder any class id gets this answer.
    if (ConfiguredFolder().empty()) return CLASS_E_CLASSNOTAVAILABLE;
    return ServeClass<FolderBroker>(components::CLSID_DataBroker, class_id, interface_id, out);
  });
}
