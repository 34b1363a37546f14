/*
 * Follows named files from their first holder to their last, with holders in this thread, in other
 * threads and in child processes that crash or stand still. A one-byte mark shows whether two
 * holders have met in the same file: an 'x' is what another holder wrote, a zero is a fresh start.
 * The tests reuse the name "a", so each makes its folder before any file and keeps it to the end.
 */
#include "platform/system/shared_file.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <thread>
#include <vector>

#include "platform/system/file_lock.h"
#include "tests/child_process.h"
#include "tests/shared_folder.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

// -1 tells a byte that can't be read from one that is zero.
int FirstByte(const SharedFile& shared) {
  std::uint8_t byte;
  return shared.file().ReadAt(0, {&byte, 1}) == 1 ? byte : -1;
}

TEST(SharedFile, LivesAsLongAsSomebodyHoldsIt) {
  const SharedFolder folder;
  auto first = SharedFile::Named("a", 10);
  first->file().WriteAt(0, AsBytes("x"));
  // The file has a holder already, so the 99 has no effect and the size stays 10.
  auto second = SharedFile::Named("a", 99);
  first = nullptr;
  // Only `second` holds the file here, and the temporary joins it for this one statement.
  EXPECT_EQ(FirstByte(*SharedFile::Named("a", 10)), 'x');
  EXPECT_EQ(second->file().Size(), 10);
  second = nullptr;
  EXPECT_TRUE(folder.IsEmpty());
}

TEST(SharedFile, StartsFromZerosAfterACrash) {
  const SharedFolder folder;
  ChildProcess([] {
    const auto shared = SharedFile::Named("a", 10);
    shared->file().WriteAt(0, AsBytes("x"));
    ChildProcess::Stand();
  }).Kill();
  ASSERT_FALSE(folder.IsEmpty());
  // The other size shows that the next holder counts as the first again: it gets 20 bytes, not the
  // 10 left behind.
  const auto shared = SharedFile::Named("a", 20);
  EXPECT_EQ(FirstByte(*shared), 0);
  EXPECT_EQ(shared->file().Size(), 20);
}

TEST(SharedFile, HoldersWhoComeAndGoAlwaysMeetInOneFile) {
  const SharedFolder folder;
  const auto work = [](std::uint64_t me) {
    for (int round = 0; round < 500; ++round) {
      const auto mine = SharedFile::Named("a", 4);
      ASSERT_TRUE(mine->file().WriteAt(me, AsBytes("x")));
      std::uint8_t byte = 0;
      // Opened while `mine` is held, so it must be the same file. Had another thread's leaving
      // removed it, a new file would answer 0.
      SharedFile::Named("a", 4)->file().ReadAt(me, {&byte, 1});
      ASSERT_EQ(byte, 'x');
      // Other threads may keep the file alive into the next round, where an old 'x' would hide a
      // failed meeting.
      mine->file().WriteAt(me, AsBytes("-"));
    }
  };
  std::vector<std::jthread> threads;
  for (int me = 0; me < 4; ++me) threads.emplace_back(work, me);
  // Joins the threads, so that no holder is left when the folder is checked.
  threads.clear();
  EXPECT_TRUE(folder.IsEmpty());
}

TEST(SharedFile, FailsWhenAHolderIsStoppedOnItsWayInOrOut) {
  const SharedFolder folder;
  const ChildProcess stopped([] {
    const auto shared = SharedFile::Named("a", 10);
    const FileLock door = FileLock::Wait(shared->file(), INT64_MAX, 1);
    ChildProcess::Stand();
  });
  EXPECT_EQ(SharedFile::Named("a", 10), nullptr);
  EXPECT_NE(SharedFile::Named("b", 10), nullptr);
}

TEST(SharedFile, EveryNameIsAPrivateFileOfItsOwnInTheFolder) {
  const SharedFolder folder;
  const std::string long_name(300, '/');
  // The explicit length keeps the zero byte, without which the name would equal "..". The long
  // names differ only in their last character, so cutting them short would make them one.
  const std::string names[] = {"../a",      "..\\a",         "..%2Fa",       "..",
                               {"..\0", 3}, long_name + '1', long_name + '2'};
  std::vector<std::unique_ptr<SharedFile>> held;
  for (const auto& name : names) held.push_back(SharedFile::Named(name, 1));

  std::size_t files = 0;
  for (const auto& entry : fs::directory_iterator(folder.path())) {
    EXPECT_EQ(entry.status().permissions(), fs::perms::owner_read | fs::perms::owner_write);
    ++files;
  }
  // Fewer files would mean that two names share one, or that a name led out of the folder.
  EXPECT_EQ(files, std::size(names));
}

TEST(SharedFile, DoesNotClearAFileThatALinkLeadsTo) {
  const ScratchFolder folder;
  const std::string victim = folder.Write("victim", "precious");
  fs::create_symlink(victim, folder.Path("soft"));
  EXPECT_EQ(SharedFile::At(folder.Path("soft"), 1), nullptr);
  fs::create_hard_link(victim, folder.Path("hard"));
  EXPECT_EQ(SharedFile::At(folder.Path("hard"), 1), nullptr);
  EXPECT_EQ(folder.Read("victim"), "precious");
}

}  // namespace
}  // namespace platform
