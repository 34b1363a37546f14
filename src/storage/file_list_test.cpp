#include "storage/file_list.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>

#include "tests/scratch_folder.h"

namespace NUV_std {
namespace {

class FileList : public testing::Test {
 protected:
  FileList() {
    for (const char* name : {"z.dcm", "B.dcm", "a.txt", "s/c.dcm", "s/t/d.dcm", "u/e.dcm"})
      folder_.Write(name, "abc");
    std::filesystem::create_directory_symlink(folder_.path(), folder_.Path("s/circle"));
  }

  TanFilesObject List(std::string_view mask, bool recursive = false, bool at_front = false) const {
    return {folder_.path(), mask, recursive, at_front};
  }

  static std::string Initials(const TanFilesObject& list) {
    std::string initials;
    for (std::uint32_t i = 0; i < list.Count(); ++i) initials += list.At(i)->GetFileName()[0];
    return initials;
  }

  const ScratchFolder folder_;
};

TEST_F(FileList, ListsAFolderBeforeItsSubfoldersAndFollowsNoLinkToOne) {
  EXPECT_EQ(Initials(List("*.*")), "aBz");
  EXPECT_EQ(Initials(List("*.dcm", true)), "Bzcde");
  EXPECT_EQ(Initials(List("*.dcm", true, true)), "edczB");
  EXPECT_TRUE(TanFilesObject(folder_.Path("missing"), "*.*").IsEmpty());
}

TEST_F(FileList, FindsAndHandsOverFiles) {
  TanFilesObject list = List("*.*", true);
  EXPECT_EQ(list.Find(folder_.Path("s/c.dcm")), 3);
  EXPECT_EQ(list.Find(folder_.Path("s/C.dcm")), -1);
  EXPECT_EQ(list.Erase(3)->GetFileName(), "c.dcm");
  EXPECT_EQ(list.PopFront()->GetFileName(), "a.txt");
  EXPECT_EQ(list.PopBack()->GetFileName(), "e.dcm");
  EXPECT_EQ(Initials(list), "Bzd");
  EXPECT_THAT([&] { list.Erase(3); }, testing::ThrowsMessage<std::out_of_range>("deque"));

  list.Front()->Delete();
  EXPECT_EQ(list.TotalSize(), 6);
  list.Refill("*.txt");
  EXPECT_EQ(Initials(list), "a");
}

TEST_F(FileList, TakesOverAnotherList) {
  const struct {
    TanFilesObject& (TanFilesObject::*take)(TanFilesObject&, bool);
    bool flag;
    const char* want;
  } cases[] = {{&TanFilesObject::PrependFrom, false, "Bza"},
               {&TanFilesObject::PrependFrom, true, "zBa"},
               {&TanFilesObject::AppendFrom, false, "aBz"},
               {&TanFilesObject::AppendFrom, true, "azB"}};
  for (const auto& c : cases) {
    TanFilesObject list = List("*.txt"), other = List("*.dcm");
    EXPECT_EQ(Initials((list.*c.take)(other, c.flag)), c.want);
    EXPECT_TRUE(other.IsEmpty());
    EXPECT_EQ(Initials((list.*c.take)(list, c.flag)), c.want);
  }
}

}  // namespace
}  // namespace NUV_std
