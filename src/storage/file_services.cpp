#include "storage/file_services.h"

namespace NUV_std {

std::int64_t TanFileIOService::Read(void* buffer, std::uint64_t count) {
  const std::int64_t read = file_.ReadAt(position_, {static_cast<std::uint8_t*>(buffer), count});
  if (!error_.Note(read >= 0)) return -1;
  if (std::cmp_less(read, count)) error_.text = "However EOF has been reached.";
  position_ += read;
  return read;
}

std::int64_t TanFileIOService::Write(const void* buffer, std::uint64_t count) {
  const platform::Bytes bytes(static_cast<const std::uint8_t*>(buffer), count);
  if (!error_.Note(file_.WriteAt(position_, bytes) && file_.Flush())) return -1;
  position_ += count;
  return count;
}

bool TanFileIOService::SetEnd() { return error_.Note(file_.Resize(position_)); }

std::int64_t TanFileIOService::Seek(std::int64_t offset, Origin origin) {
  const std::int64_t base = origin == Origin::kBegin ? 0 : origin == Origin::kEnd ? file_.Size() : position_;
  if (!error_.Note(base >= 0)) return -1;
  if (offset < -base || offset > INT64_MAX - base) {
    error_.Fail(EINVAL);
    return -1;
  }
  return position_ = base + offset;
}

std::int64_t TanFileIOService::GetRemaining() {
  const std::int64_t size = file_.Size();
  return error_.Note(size >= 0) ? std::max<std::int64_t>(size - position_, 0) : -1;
}

bool TanFileIOService::Lock(std::uint64_t offset, std::uint64_t length) {
  if (length == 0) return error_.Fail(EINVAL);
  auto lock = platform::FileLock::Try(file_, offset, length);
  if (!error_.Note(lock.IsHeld())) return false;
  locks_.emplace(std::pair(offset, length), std::move(lock));
  return true;
}

bool TanFileIOService::Unlock(std::uint64_t offset, std::uint64_t length) {
  return locks_.erase({offset, length}) != 0 ? error_.Note(true) : error_.Fail(ENOLCK);
}

const void* TanFileMappingService::MapViewRead(std::uint64_t offset, std::uint64_t length) {
  return Map(offset, length, platform::Access::kRead);
}

void* TanFileMappingService::MapViewReadWrite(std::uint64_t offset, std::uint64_t length) {
  return Map(offset, length, platform::Access::kReadWrite);
}

TanFileMappingService& TanFileMappingService::UnmapView(const void* view, bool close_mapping) {
  views_.erase(view);
  if (close_mapping) mapping_size_ = 0;
  return *this;
}

TanFileMappingService& TanFileMappingService::FlushAndUnmapView(const void* view, bool close_mapping) {
  if (const auto found = views_.find(view); found != views_.end()) error_.Note(found->second.Flush());
  return UnmapView(view, close_mapping);
}

void* TanFileMappingService::Map(std::uint64_t offset, std::uint64_t length, platform::Access access) {
  const std::uint64_t file_size = file_.Size();
  const std::uint64_t end = mapping_size_ != 0 ? mapping_size_ : length != 0 ? offset + length : file_size;
  if (!platform::Fits(offset, length, end)) {
    error_.Fail(EINVAL);
    return nullptr;
  }
  if (access != platform::Access::kRead && end > file_size && !error_.Note(file_.Resize(end))) return nullptr;

  auto window = platform::FileWindow::Map(file_, offset, length != 0 ? length : end - offset, access);
  if (!error_.Note(window.IsMapped())) return nullptr;
  mapping_size_ = end;
  void* view = window.data();
  views_.emplace(view, std::move(window));
  return view;
}

}  // namespace NUV_std
