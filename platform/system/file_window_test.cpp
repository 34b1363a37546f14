/*
 * Maps parts of small scratch files and checks which stretches are granted, and that a byte
 * written through a window arrives in the file.
 */
#include "platform/system/file_window.h"

#include <gtest/gtest.h>

#include "tests/scratch_folder.h"

namespace platform {
namespace {

TEST(FileWindow, StartsAnywhereButNeverReachesPastTheFile) {
  const ScratchFolder folder;
  const std::string path = folder.Write("a", std::string(70'000, '.') + "end");
  // The file has 70,003 bytes, so 4 from offset 69,999 just fit and 5 don't. In the last case
  // offset + size would wrap round to 1, which mustn't pass for a small end.
  const struct {
    std::uint64_t offset, size;
    const char* want;
  } cases[] = {{69'999, 4, ".end"}, {0, 2, ".."}, {69'999, 5, ""},
               {70'004, 1, ""},     {1, 0, ""},   {2, UINT64_MAX, ""}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.offset);
    const FileWindow window = FileWindow::Map(File::Open(path), c.offset, c.size);
    EXPECT_EQ(AsChars(window.bytes()), c.want);
  }
}

TEST(FileWindow, WritesOnlyAFileThatIsOpenForIt) {
  const ScratchFolder folder;
  const std::string path = folder.Write("a", "abc");
  // `Map` reserves disk space before it maps, and that already fails on a descriptor opened for
  // reading only.
  EXPECT_FALSE(FileWindow::Map(File::Open(path), 1, 1, Access::kReadWrite).IsMapped());
  const FileWindow window = FileWindow::Map(File::Open(path, Access::kReadWrite), 1, 1, Access::kReadWrite);
  *window.data() = 'X';
  EXPECT_TRUE(window.Flush());
  EXPECT_EQ(folder.Read("a"), "aXc");
}

}  // namespace
}  // namespace platform
