#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "platform/system/file.h"

namespace platform {

// The bytes behind a mapping: a file that lives exactly as long as somebody, in any process, holds it.
// The first holder gives it its size and finds zeros, also where a process that crashed has left its bytes;
// later holders find the size and the bytes that are there. Only the user who made it can open it.
class SharedFile {
 public:
  // The environment variable that names the folder of named files. Without it they are in the temporary
  // folder. Processes that want to share must agree on it.
  static constexpr const char* kFolderSetting = "DICOM_ENGINE_SHARED_FOLDER";

  // `name` is any text. Without one the file is in memory and nobody else can find it.
  // Null on failure, with the reason in `errno`.
  static std::unique_ptr<SharedFile> Named(std::string_view name, std::uint64_t size);
  // The same for a file at a place of the caller's choice. What was there before is lost.
  static std::unique_ptr<SharedFile> At(std::string_view path, std::uint64_t size);

  ~SharedFile();

  const File& file() const { return file_; }

 private:
  SharedFile(File file, std::string path) : file_(std::move(file)), path_(std::move(path)) {}

  File file_;
  std::string path_;  // empty for a file in memory
};

}  // namespace platform
