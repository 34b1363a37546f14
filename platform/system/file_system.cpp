/*
 * Finds, reads, copies, moves and deletes files by path, passing each path through NativePath
 * before the system sees it. SearchFolder lists a folder with Matches as its filter, and
 * FindIgnoringCase builds on it when the exact name isn't there. MoveFile falls back on CopyFile
 * and DeleteFile where a rename can't do the job. Results of the standard library's error codes
 * are copied to `errno`, where callers look for them.
 */
#include "platform/system/file_system.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <filesystem>

#include "platform/text.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

// Compares characters exactly, so the caller must bring name and mask to the same case first.
bool Matches(std::string_view name, std::string_view mask) {
  // Tries the mask without its ending too: "DICOMDIR.*" matches "DICOMDIR" this way.
  if (mask.ends_with(".*") && Matches(name, mask.substr(0, mask.size() - 2))) return true;
  // On a mismatch only the latest "*" needs to take one more character; earlier ones can't do better.
  std::size_t n = 0, m = 0, after_star = 0, star_end = 0;
  // With "ABAC" and "*AC", "A" matches but "B" doesn't match "C". The star then takes "A", next
  // "B", and "AC" fits the rest. `after_star` is at least 1 once a star was seen, so 0 means there
  // is none to go back to.
  while (n < name.size()) {
    if (m < mask.size() && mask[m] == '*') {
      after_star = ++m;
      star_end = n;
    } else if (m < mask.size() && (mask[m] == '?' || mask[m] == name[n])) {
      ++m;
      ++n;
    } else if (after_star != 0) {
      m = after_star;
      n = ++star_end;
    } else {
      return false;
    }
  }
  // The name is used up, so only stars may be left in the mask. An empty mask matches just an
  // empty name.
  return mask.find_first_not_of('*', m) == mask.npos;
}

void Sort(std::vector<std::string>& names) {
  // The name itself breaks ties, so names that differ only in case always come in the same order.
  std::ranges::sort(names, {}, [](const std::string& name) { return std::pair(Capitals(name), name); });
}

}  // namespace

std::int64_t FileSize(std::string_view path) {
  std::error_code error;
  // On failure the library returns its largest unsigned value, which turns into -1 here.
  const std::int64_t size = fs::file_size(NativePath(path), error);
  errno = error.value();
  return size;
}

std::optional<std::string> ReadWholeFile(std::string_view path) {
  const File file = File::Open(path);
  const std::int64_t size = file.IsOpen() ? file.Size() : -1;
  if (size < 0) return std::nullopt;
  std::string content(size, '\0');
  const std::int64_t count =
      file.ReadAt(0, {reinterpret_cast<std::uint8_t*>(content.data()), content.size()});
  if (count < 0) return std::nullopt;
  // The file may have shrunk since its size was taken; without this the text would end in zeros.
  content.resize(count);
  return content;
}

std::string FindIgnoringCase(std::string_view path) {
  fs::path file = NativePath(path);
  // An exact match wins, and spares the search.
  if (FileSize(path) >= 0) return file;
  // The "." gives a bare file name a folder to search, the current one, as its parent path is
  // empty.
  for (const std::string& name : SearchFolder((file.parent_path() / ".").native(), "*").files) {
    if (EqualIgnoringCase(name, file.filename().native())) return file.replace_filename(name);
  }
  return file;
}

bool CopyFile(std::string_view from, std::string_view to, IfExists if_exists) {
  const bool replace = if_exists == IfExists::kReplace;
  std::error_code error;
  fs::copy_file(NativePath(from), NativePath(to),
                replace ? fs::copy_options::overwrite_existing : fs::copy_options::none, error);
  errno = error.value();
  return !error;
}

bool MoveFile(std::string_view from, std::string_view to, IfExists if_exists) {
  // With this flag the system checks and renames in one step, so no file that appears in between
  // is overwritten.
  const unsigned flags = if_exists == IfExists::kReplace ? 0 : RENAME_NOREPLACE;
  if (renameat2(AT_FDCWD, NativePath(from).c_str(), AT_FDCWD, NativePath(to).c_str(), flags) == 0)
    return true;
  // EINVAL: some network file systems can't promise not to replace.
  return (errno == EXDEV || errno == EINVAL) && CopyFile(from, to, if_exists) && DeleteFile(from);
}

bool DeleteFile(std::string_view path) { return unlink(NativePath(path).c_str()) == 0; }

File ReplaceFile(std::string_view path) {
  const std::string native = NativePath(path);
  // The result doesn't matter: if something is still there, O_EXCL makes the open fail, and it
  // won't follow a link either.
  unlink(native.c_str());
  return File(open(native.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, DEFFILEMODE));
}

File CreateNamelessFile() {
  std::error_code error;
  std::string path = fs::temp_directory_path(error) / "XXXXXX";
  File file(mkostemp(path.data(), O_CLOEXEC));  // not O_TMPFILE, which some file systems lack
  // The data stay reachable through the descriptor, and the system frees them once it is closed.
  if (file.IsOpen()) unlink(path.c_str());
  return file;
}

FolderContents SearchFolder(std::string_view folder, std::string_view mask) {
  const std::string capital_mask = Capitals(std::string(mask));
  FolderContents contents;
  std::error_code error;
  for (fs::directory_iterator entry(NativePath(folder), error), end; entry != end; entry.increment(error)) {
    std::string name = entry->path().filename();
    if (name != NativePath(name)) continue;  // no path of ours could name it
    // This looks through links, so a broken one is neither a file nor a folder and drops out.
    if (entry->is_regular_file(error)) {
      if (Matches(Capitals(name), capital_mask)) contents.files.push_back(std::move(name));
    } else if (entry->is_directory(error) && !entry->is_symlink(error)) {
      contents.folders.push_back(std::move(name));
    }
  }
  Sort(contents.files);
  Sort(contents.folders);
  return contents;
}

}  // namespace platform
