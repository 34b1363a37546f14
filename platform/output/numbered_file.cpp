/*
 * Tries numbers from 1 upward with O_EXCL, so the system decides in one step who gets a name;
 * EEXIST moves on, another error ends the search.
 */
#include "platform/output/numbered_file.h"

#include <fcntl.h>
#include <sys/stat.h>

#include <cerrno>

namespace platform {

NumberedFile NumberedFile::Create(const std::string& stem, const std::string& extension) {
  for (std::uint64_t number = 1;; ++number) {
    const std::string path = NativePath(stem + std::to_string(number) + extension);
    File file(open(path.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, DEFFILEMODE));
    if (file.IsOpen()) return {std::move(file), path};
    if (errno != EEXIST) return {};
  }
}

}  // namespace platform
