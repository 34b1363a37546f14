#include "storage/file_object.h"

#include <filesystem>

#include "platform/system/file_system.h"

namespace NUV_std {

using platform::IfExists;

TanFileImpl::TanFileImpl(std::string_view path) : path_(path) {
  if (path_.empty()) throw std::runtime_error("invalid-argument-value");
  if (const std::string folder = GetFolder(); folder.starts_with('.')) {
    std::error_code error;
    const std::filesystem::path absolute = std::filesystem::absolute(platform::NativePath(folder), error);
    if (!error) path_ = absolute.lexically_normal() / GetFileName();
  }
}

TanFileImpl& TanFileImpl::Assign(const TanFileImpl& other) {
  if (&other != this) Close().path_ = other.path_;
  return *this;
}

std::string TanFileImpl::GetFolder() const { return path_.substr(0, path_.find_last_of("/\\") + 1); }

std::string TanFileImpl::GetFileName() const { return path_.substr(GetFolder().size()); }

std::string TanFileImpl::GetExtension() const {
  const std::string name = GetFileName();
  const std::size_t dot = name.rfind('.');
  return dot == name.npos ? "" : name.substr(dot);
}

bool TanFileImpl::Exists() const { return platform::FileSize(path_) >= 0; }

std::int64_t TanFileImpl::GetSize(std::uint8_t divisions) {
  std::int64_t size = file_.IsOpen() ? file_.Size() : platform::FileSize(path_);
  if (!error_.Note(size >= 0)) return file_.IsOpen() ? -1 : 0;
  while (divisions-- > 0) size /= 1024;
  return size;
}

bool TanFileImpl::Create(platform::Access access) {
  Close();
  file_ = platform::File::Create(path_, access);
  return error_.Note(file_.IsOpen());
}

bool TanFileImpl::Open(platform::Access access) {
  Close();
  file_ = platform::File::Open(path_, access);
  return error_.Note(file_.IsOpen());
}

TanFileImpl& TanFileImpl::Close() {
  attributes_.reset();
  time_.reset();
  io_.reset();
  mapping_.reset();
  file_ = {};
  return *this;
}

bool TanFileImpl::CopyTo(std::string_view new_path, bool fail_if_exists) {
  return error_.Note(
      platform::CopyFile(path_, new_path, fail_if_exists ? IfExists::kFail : IfExists::kReplace));
}

bool TanFileImpl::MoveTo(std::string_view new_path, bool replace) {
  return error_.Note(platform::MoveFile(path_, new_path, replace ? IfExists::kReplace : IfExists::kFail));
}

bool TanFileImpl::RenameInFolder(std::string_view new_name) {
  return MoveTo(new_name.empty() ? "" : GetFolder().append(new_name), false);
}

bool TanFileImpl::Delete() { return error_.Note(platform::DeleteFile(path_)); }

}  // namespace NUV_std
