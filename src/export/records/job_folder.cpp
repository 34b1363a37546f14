/*
 * Writes the files of a job so that a reader finds them whole. StoreFile writes under an
 * unfinished name and then moves the file to its final one. JobFolder builds on it for the status
 * that ends a job.
 */
#include "export/records/job_folder.h"

#include <cstdio>

#include "platform/system/file_system.h"

namespace NUV_image {
namespace {

bool WriteFile(const std::string& path, const ByteRuns& content) {
  const platform::File file = platform::ReplaceFile(path);
  std::uint64_t size = 0;
  // Each run starts where the one before ended: runs of 10 and 20 bytes go to 0 and 10. The first
  // failed write stops the rest.
  return file.IsOpen() && std::ranges::all_of(content, [&](platform::Bytes run) {
           return file.WriteAt(std::exchange(size, size + run.size()), run);
         });
}

}  // namespace

bool StoreFile(const std::string& path, const ByteRuns& content) {
  const std::string unfinished = path + kUnfinishedSuffix;
  if (WriteFile(unfinished, content) && platform::MoveFile(unfinished, path, platform::IfExists::kReplace)) {
    return true;
  }
  platform::DeleteFile(unfinished);
  return false;
}

std::string JobFolder::RecordPath(std::uint32_t number) const {
  // Room for the slash, eight hexadecimal digits, which hold any 32-bit number, and the closing
  // zero: 255 gives "/000000ff".
  char name[sizeof "/00000000"];
  std::snprintf(name, sizeof name, "/%08x", number);
  return path_ + name;
}

bool JobFolder::Finish(const JobTexts& texts, bool succeeded) const {
  // Reads and lowers the flag in one atomic step, so no request can fall between the two.
  if (cancelled_.exchange(false)) return WriteStatusFile("cancel", texts.cancelled);
  return succeeded ? WriteStatusFile("success", texts.succeeded) : WriteStatusFile("error", texts.failed);
}

// A full disk may still have room for the name, which says enough.
bool JobFolder::WriteStatusFile(const char* name, const char* text) const {
  const std::string path = path_ + '/' + name;
  const ByteRuns content{platform::AsBytes(text)};
  return StoreFile(path, content) || WriteFile(path, content);
}

}  // namespace NUV_image
