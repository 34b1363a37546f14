#pragma once

#include <cstdint>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>

#include "platform/system/file.h"
#include "storage/file_attributes.h"
#include "storage/file_date_time.h"
#include "storage/file_error.h"
#include "storage/file_services.h"

namespace NUV_std {

// One path on disk, and the file there once it is opened. Failures are results, and `GetLastErrorText` tells
// why until the next success. One thread at a time.
class TanFileImpl {
 public:
  // A folder that begins with "." is made absolute. Throws `std::runtime_error` for an empty path.
  explicit TanFileImpl(std::string_view path);
  TanFileImpl(const TanFileImpl&) = delete;
  TanFileImpl& operator=(const TanFileImpl&) = delete;

  // Closes, and stands for the other's path from now on.
  TanFileImpl& Assign(const TanFileImpl& other);

  const std::string& GetPath() const { return path_; }
  std::string GetFolder() const;  // with its separator; empty for a bare name
  std::string GetFileName() const;
  std::string GetExtension() const;  // with its dot
  const std::string& GetLastErrorText() const { return error_.text; }

  bool Exists() const;
  // In bytes, divided by 1024 `divisions` times. 0 for a missing file, -1 for an open one that won't tell.
  std::int64_t GetSize(std::uint8_t divisions = 0);

  // These close first. `Create` empties a file that exists.
  bool Create(platform::Access access);
  bool CreateReadWrite() { return Create(platform::Access::kReadWrite); }
  bool Open(platform::Access access = platform::Access::kRead);
  bool OpenReadWrite() { return Open(platform::Access::kReadWrite); }
  // Destroys the services too.
  TanFileImpl& Close();

  // The object keeps its path.
  bool CopyTo(std::string_view new_path, bool fail_if_exists);
  bool MoveTo(std::string_view new_path, bool replace);
  bool RenameInFolder(std::string_view new_name);
  bool Delete();

  // The object owns its services. A time service lasts until the next call for one.
  TabFileAttrubutes* GetAttributes() { return attributes_ ? &*attributes_ : &attributes_.emplace(path_); }
  TanFileDateTime* GetTime(platform::FileTimeKind kind) {
    return &time_.emplace(file_.IsOpen() ? file_.LastingPath() : path_, kind, error_);
  }
  // These throw `std::runtime_error` unless the file is open.
  TanFileIOService* GetIOService() { return ServiceOfOpenFile(io_); }
  TanFileMappingService* GetMappingService() { return ServiceOfOpenFile(mapping_); }

 private:
  template <typename Service>
  Service* ServiceOfOpenFile(std::optional<Service>& service) {
    if (!file_.IsOpen()) throw std::runtime_error("invalid-handle-value");
    return service ? &*service : &service.emplace(file_, error_);
  }

  std::string path_;
  platform::File file_;
  FileError error_;
  std::optional<TabFileAttrubutes> attributes_;
  std::optional<TanFileDateTime> time_;
  std::optional<TanFileIOService> io_;
  std::optional<TanFileMappingService> mapping_;
};

}  // namespace NUV_std
