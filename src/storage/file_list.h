#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <string>
#include <string_view>

#include "storage/file_object.h"

namespace NUV_std {

// The files of a folder that match a mask, by name; then, if `recursive`, those of each subfolder in turn.
// `at_front` reverses the order. A folder that can't be read has no files. One thread at a time.
class TanFilesObject {
 public:
  TanFilesObject(std::string_view folder, std::string_view mask, bool recursive = false,
                 bool at_front = false);

  // Forgets the files and searches the same folder again.
  void Refill(std::string_view mask, bool recursive = false, bool at_front = false);

  bool IsEmpty() const { return files_.empty(); }
  std::uint32_t Count() const { return files_.size(); }
  // The index of the first file with exactly this path, or -1.
  std::int32_t Find(std::string_view path) const;

  // The list keeps the file. These throw `std::out_of_range` when there is none.
  TanFileImpl* At(std::uint32_t index) const;
  TanFileImpl* Front() const { return At(0); }
  TanFileImpl* Back() const { return At(Count() - 1); }

  // The same, but the file leaves the list and is the caller's to keep or drop.
  std::unique_ptr<TanFileImpl> Erase(std::uint32_t index);
  std::unique_ptr<TanFileImpl> PopFront() { return Erase(0); }
  std::unique_ptr<TanFileImpl> PopBack() { return Erase(Count() - 1); }

  TanFilesObject& Clear();
  TanFilesObject& Reverse();

  // These empty the other list. With the flag its files arrive in reverse order.
  TanFilesObject& PrependFrom(TanFilesObject& other, bool from_its_front);
  TanFilesObject& AppendFrom(TanFilesObject& other, bool from_its_back);

  // Files that are gone count as 0. -1, with an error text, when an open file won't tell its size.
  std::int64_t TotalSize();
  const std::string& GetLastErrorText() const { return error_text_; }

 private:
  using Files = std::deque<std::unique_ptr<TanFileImpl>>;

  void CheckIndex(std::uint32_t index) const;
  void AddFolder(const std::string& folder, std::string_view mask, bool recursive);
  TanFilesObject& TakeOver(TanFilesObject& other, bool reversed, const Files::iterator& before);

  std::string folder_;
  Files files_;
  std::string error_text_;
};

}  // namespace NUV_std
