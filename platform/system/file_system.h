// Files by their paths. Whatever fails leaves the reason in `errno`.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/system/file.h"

namespace platform {

// What a copy or a move does about a file that is in its way: fail with EEXIST, or replace it.
enum class IfExists { kFail, kReplace };

// -1 when there is no regular file at the path.
std::int64_t FileSize(std::string_view path);

// For small files.
std::optional<std::string> ReadWholeFile(std::string_view path);

// The path of the file in the same folder whose name differs at most in letter case. Else the path itself.
std::string FindIgnoringCase(std::string_view path);

bool CopyFile(std::string_view from, std::string_view to, IfExists if_exists = IfExists::kFail);
// To another file system too.
bool MoveFile(std::string_view from, std::string_view to, IfExists if_exists = IfExists::kFail);
bool DeleteFile(std::string_view path);

// A new file in the place of whatever has that name. A link goes too, and what it led to stays as it is.
File ReplaceFile(std::string_view path);
// A temporary file without a name: only its user can open it, and it is gone when it is closed.
File CreateNamelessFile();

// The names in a folder, sorted without regard to letter case. Nothing for a folder that can't be read.
struct FolderContents {
  std::vector<std::string> files;    // those that match the mask; a link to a file counts as the file
  std::vector<std::string> folders;  // all of them, but no links: those could lead in a circle
};

// In the mask "*" stands for any characters and "?" for one, and letter case doesn't count. ".*" at its end
// also matches a name without an extension, so "*.*" matches every name.
FolderContents SearchFolder(std::string_view folder, std::string_view mask);

}  // namespace platform
