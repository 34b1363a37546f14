/*
 * Checks which locks on stretches of a file exclude each other, and that a lock ends with its
 * object or its holder, even while a forked child lives on.
 */
#include "platform/system/file_lock.h"

#include <gtest/gtest.h>

#include "tests/child_process.h"
#include "tests/scratch_folder.h"

namespace platform {
namespace {

TEST(FileLock, KeepsOutOverlappingLocksEvenOnTheSameFileObject) {
  const ScratchFolder folder;
  const File file = File::Create(folder.Path("a"));
  {
    // Covers bytes 10 to 14: another shared lock fits on 14, and an exclusive one on 15 but not on
    // 14. The stretch 0 to 10 below shares just byte 10.
    const FileLock lock = FileLock::Wait(file, 10, 5, FileLock::Kind::kShared);
    EXPECT_TRUE(FileLock::Try(file, 14, 1, FileLock::Kind::kShared).IsHeld());
    EXPECT_TRUE(FileLock::Try(file, 15, 1).IsHeld());
    EXPECT_FALSE(FileLock::Try(file, 14, 1).IsHeld());
    EXPECT_TRUE(FileLock::IsTaken(file, 0, 11));
  }
  EXPECT_FALSE(FileLock::IsTaken(file, 0, 100));
}

TEST(FileLock, EndsWithAHolderThatDies) {
  const ScratchFolder folder;
  const File file = File::Create(folder.Path("a"));
  ChildProcess holder([&] {
    const FileLock lock = FileLock::Wait(file, 0, 1);
    ChildProcess::Stand();
  });
  EXPECT_FALSE(FileLock::Try(file, 0, 1).IsHeld());
  holder.Kill();
  EXPECT_TRUE(FileLock::Try(file, 0, 1).IsHeld());
}

TEST(FileLock, IsNotKeptByAChildThatWasForkedMeanwhile) {
  const ScratchFolder folder;
  const File file = File::Create(folder.Path("a"));
  std::optional lock = FileLock::Wait(file, 0, 1);
  // The child inherits the lock's descriptor, so closing it here alone would leave the lock in
  // place.
  const ChildProcess child(ChildProcess::Stand);
  lock.reset();
  EXPECT_FALSE(FileLock::IsTaken(file, 0, 1));
}

}  // namespace
}  // namespace platform
