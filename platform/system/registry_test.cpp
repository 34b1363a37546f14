/*
 * Each test points the registry at a file in its own scratch folder through the environment
 * variable, makes changes through the public functions, and checks the answers or the raw files.
 * Together they cover awkward text, writers at the same time, a damaged file and links in the
 * place of files that a change opens.
 */
#include "platform/system/registry.h"

#include <gtest/gtest.h>

#include <thread>
#include <vector>

#include "tests/scratch_folder.h"

namespace platform::registry {
namespace {

class Registry : public testing::Test {
 protected:
  Registry() { setenv(kFileSetting, folder_.Path("new/registry").c_str(), true); }
  ~Registry() override { unsetenv(kFileSetting); }

  const ScratchFolder folder_;
};

TEST_F(Registry, KeepsAnyTextAndDeletesWholeBranches) {
  // Holds what the file's format itself uses: quotes, a backslash, a line break and blanks.
  const std::string awkward = "/a \"b\"\\\n c";
  EXPECT_EQ(DeleteKey("Viewer"), Deletion::kNotFound);
  ASSERT_TRUE(SetValue("Viewer\\Server", "", "old"));
  ASSERT_TRUE(SetValue("VIEWER\\server", "", awkward));
  ASSERT_TRUE(SetValue("Viewer\\Server", "Model", ""));
  // Shares its first letters with the branch deleted below, but isn't part of it.
  ASSERT_TRUE(SetValue("Viewer.1", "", "stays"));
  ASSERT_TRUE(CreateKey("Empty"));
  EXPECT_EQ(GetValue("viewer\\Server"), awkward);
  EXPECT_EQ(GetValue("Viewer\\Server", "MODEL"), "");
  EXPECT_EQ(GetValue("Empty"), std::nullopt);

  EXPECT_EQ(DeleteKey("viewer"), Deletion::kDone);
  EXPECT_EQ(DeleteKey("Empty"), Deletion::kDone);
  EXPECT_EQ(GetValue("Viewer\\Server"), std::nullopt);
  EXPECT_EQ(GetValue("Viewer.1"), "stays");
}

TEST_F(Registry, LosesNoChangeAmongWriters) {
  const std::string keys[] = {"a", "b", "c", "d", "e", "f"};
  std::vector<std::jthread> writers;
  for (const auto& key : keys) writers.emplace_back([&] { SetValue(key, "", key); });
  // Destroying the threads joins them, so the six changes are over before the first is read back.
  writers.clear();
  for (const auto& key : keys) EXPECT_EQ(GetValue(key), key);
}

TEST_F(Registry, LeavesADamagedFileAlone) {
  folder_.Write("new/registry", "\"Viewer\" 2 \"\" \"cut\"");
  EXPECT_FALSE(SetValue("Other", "", "x"));
  // Not `kNotFound`: a file that can't be read whole doesn't tell whether the key exists.
  EXPECT_EQ(DeleteKey("Viewer"), Deletion::kFailed);
  EXPECT_EQ(folder_.Read("new/registry"), "\"Viewer\" 2 \"\" \"cut\"");
}

TEST_F(Registry, WritesNothingThroughLinks) {
  const std::string victim = folder_.Write("victim", "precious");
  ASSERT_TRUE(SetValue("Viewer", "", "old"));
  // This is the draft's name. The change has to succeed without writing to the link's target.
  std::filesystem::create_symlink(victim, folder_.Path("new/registry.new"));
  EXPECT_TRUE(SetValue("Viewer", "", "new"));
  EXPECT_EQ(GetValue("Viewer"), "new");
  // Earlier changes left the lock file behind, so it must go before a link can take its name.
  // Opening the lock refuses links, and without the lock nothing is changed.
  std::filesystem::remove(folder_.Path("new/registry.lock"));
  std::filesystem::create_symlink(victim, folder_.Path("new/registry.lock"));
  EXPECT_FALSE(SetValue("Viewer", "", "newer"));
  EXPECT_EQ(folder_.Read("victim"), "precious");
}

}  // namespace
}  // namespace platform::registry
