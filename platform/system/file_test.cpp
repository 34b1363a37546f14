/*
 * Checks which paths File::Open accepts and with what error it refuses the others, then reads,
 * writes and resizes at offsets that don't fit in 32 bits.
 */
#include "platform/system/file.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include <cerrno>

#include "tests/scratch_folder.h"

namespace platform {
namespace {

TEST(File, OpensRegularFilesOnlyAndNeverWaits) {
  const ScratchFolder folder;
  folder.Write("sub/a", "abc");
  // Nobody writes to this pipe, so an open that waits would hang the test.
  mkfifo(folder.Path("pipe").c_str(), 0600);
  const struct {
    std::string path;
    int error;
  } cases[] = {{folder.Path("sub\\a"), 0},     {folder.Path("missing"), ENOENT}, {folder.Path("sub"), EISDIR},
               {folder.Path("pipe"), ENOTSUP}, {"/dev/zero", ENOTSUP},           {"", ENOENT}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.path);
    const int error = File::Open(c.path).IsOpen() ? 0 : errno;
    EXPECT_EQ(error, c.error);
  }
}

TEST(File, ReadsAndWritesBeyondFourGigabytes) {
  constexpr std::int64_t kFar = std::int64_t{5} << 30;
  const ScratchFolder folder;
  // Create must empty the old content, hence the size of 0.
  const File file = File::Create(folder.Write("a", "old"));
  EXPECT_EQ(file.Size(), 0);
  ASSERT_TRUE(file.WriteAt(kFar, AsBytes("abc")));
  EXPECT_EQ(file.Size(), kFar + 3);

  std::uint8_t bytes[8];
  // Eight bytes are asked for, but only "bc" lies before the end.
  ASSERT_EQ(file.ReadAt(kFar + 1, bytes), 2);
  EXPECT_EQ(AsChars({bytes, 2}), "bc");
  // As a signed offset this is negative, which the system refuses.
  EXPECT_EQ(file.ReadAt(UINT64_MAX, bytes), -1);
  ASSERT_TRUE(file.Resize(kFar));
  // Reading at the very end gives 0 bytes, not a failure.
  EXPECT_EQ(file.ReadAt(kFar, bytes), 0);
  EXPECT_FALSE(File::Open(folder.Path("a")).WriteAt(0, bytes));
}

}  // namespace
}  // namespace platform
