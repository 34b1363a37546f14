#include "storage/file_list.h"

#include <algorithm>
#include <iterator>
#include <stdexcept>

#include "platform/system/file_system.h"

namespace NUV_std {

TanFilesObject::TanFilesObject(std::string_view folder, std::string_view mask, bool recursive, bool at_front)
    : folder_(folder) {
  Refill(mask, recursive, at_front);
}

void TanFilesObject::Refill(std::string_view mask, bool recursive, bool at_front) {
  Clear();
  AddFolder(folder_, mask, recursive);
  if (at_front) Reverse();
}

std::int32_t TanFilesObject::Find(std::string_view path) const {
  const auto found = std::ranges::find(files_, path, &TanFileImpl::GetPath);
  return found == files_.end() ? -1 : found - files_.begin();
}

TanFileImpl* TanFilesObject::At(std::uint32_t index) const {
  CheckIndex(index);
  return files_[index].get();
}

std::unique_ptr<TanFileImpl> TanFilesObject::Erase(std::uint32_t index) {
  CheckIndex(index);
  auto file = std::move(files_[index]);
  files_.erase(files_.begin() + index);
  return file;
}

TanFilesObject& TanFilesObject::Clear() {
  files_.clear();
  return *this;
}

TanFilesObject& TanFilesObject::Reverse() {
  std::ranges::reverse(files_);
  return *this;
}

TanFilesObject& TanFilesObject::PrependFrom(TanFilesObject& other, bool from_its_front) {
  return TakeOver(other, from_its_front, files_.begin());
}

TanFilesObject& TanFilesObject::AppendFrom(TanFilesObject& other, bool from_its_back) {
  return TakeOver(other, from_its_back, files_.end());
}

std::int64_t TanFilesObject::TotalSize() {
  error_text_.clear();
  std::int64_t total = 0;
  for (const auto& file : files_) {
    const std::int64_t size = file->GetSize();
    if (size < 0) {
      error_text_ = file->GetLastErrorText();
      return -1;
    }
    total += size;
  }
  return total;
}

void TanFilesObject::CheckIndex(std::uint32_t index) const {
  if (index >= Count()) throw std::out_of_range("deque");
}

void TanFilesObject::AddFolder(const std::string& folder, std::string_view mask, bool recursive) {
  const platform::FolderContents contents = platform::SearchFolder(folder, mask);
  for (const auto& name : contents.files)
    files_.push_back(std::make_unique<TanFileImpl>(folder + '/' + name));
  if (!recursive) return;
  for (const auto& name : contents.folders) AddFolder(folder + '/' + name, mask, true);
}

TanFilesObject& TanFilesObject::TakeOver(TanFilesObject& other, bool reversed,
                                         const Files::iterator& before) {
  if (&other == this) return *this;
  if (reversed) other.Reverse();
  files_.insert(before, std::move_iterator(other.files_.begin()), std::move_iterator(other.files_.end()));
  other.Clear();
  return *this;
}

}  // namespace NUV_std
