/*
 * Checks that storing a file replaces a symbolic link instead of writing through it.
 */
#include "export/records/job_folder.h"

#include <gtest/gtest.h>

#include "tests/scratch_folder.h"

namespace NUV_image {
namespace {

TEST(StoreFile, ReplacesLinksAndNotWhatTheyLeadTo) {
  const ScratchFolder folder;
  const std::string victim = folder.Write("victim", "precious");
  // The first round has the link at the final name, the second at the unfinished one, which is
  // written first.
  for (const char* link : {"record", "record.nuvsave"}) {
    std::filesystem::create_symlink(victim, folder.Path(link));
    EXPECT_TRUE(StoreFile(folder.Path("record"), {platform::AsBytes("new")}));
    EXPECT_EQ(folder.Read("record"), "new");
    EXPECT_EQ(folder.Read("victim"), "precious");
    EXPECT_FALSE(std::filesystem::is_symlink(folder.Path(link)));
  }
}

}  // namespace
}  // namespace NUV_image
