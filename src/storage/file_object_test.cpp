#include "storage/file_object.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/xattr.h>

#include <filesystem>

#include "tests/scratch_folder.h"

namespace NUV_std {
namespace {

using platform::FileTimeKind;
using testing::ThrowsMessage;
using Origin = TanFileIOService::Origin;

class FileObject : public testing::Test {
 protected:
  const ScratchFolder folder_;
  TanFileImpl file_{folder_.Write("a", "0123456789")};
  TanFileImpl missing_{folder_.Path("missing")};
};

TEST_F(FileObject, SplitsItsPath) {
  const std::filesystem::path here = std::filesystem::current_path();
  const struct {
    std::string path, folder, name, extension;
  } cases[] = {
      {"/x.y/a.b.dcm", "/x.y/", "a.b.dcm", ".dcm"},
      {"x.y\\a", "x.y\\", "a", ""},
      {".hidden", "", ".hidden", ".hidden"},
      {"./a", here / "", "a", ""},
      {"..\\data\\a.dcm", here.parent_path() / "data/", "a.dcm", ".dcm"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.path);
    file_.Assign(TanFileImpl(c.path));
    EXPECT_EQ(file_.GetPath(), c.folder + c.name);
    EXPECT_EQ(file_.GetFolder(), c.folder);
    EXPECT_EQ(file_.GetFileName(), c.name);
    EXPECT_EQ(file_.GetExtension(), c.extension);
  }
  EXPECT_THAT([] { TanFileImpl(""); }, ThrowsMessage<std::runtime_error>("invalid-argument-value"));
}

TEST_F(FileObject, KeepsTheReasonOfAFailureUntilTheNextSuccess) {
  EXPECT_FALSE(missing_.Exists());
  EXPECT_EQ(missing_.GetSize(), 0);
  EXPECT_EQ(missing_.GetLastErrorText(), "No such file or directory");
  EXPECT_FALSE(missing_.Open());
  EXPECT_THAT([&] { missing_.GetIOService(); }, ThrowsMessage<std::runtime_error>("invalid-handle-value"));

  folder_.Write("missing", std::string(5000, '.'));
  EXPECT_EQ(missing_.GetSize(1), 4);
  EXPECT_EQ(missing_.GetLastErrorText(), "");
}

TEST_F(FileObject, CopiesRenamesAndMovesWithoutChangingItsPath) {
  EXPECT_TRUE(file_.CopyTo(folder_.Path("b"), true));
  EXPECT_FALSE(file_.CopyTo(folder_.Path("b"), true));
  EXPECT_FALSE(file_.RenameInFolder("b"));
  EXPECT_FALSE(file_.RenameInFolder(""));
  EXPECT_TRUE(file_.MoveTo(folder_.Path("b"), true));
  EXPECT_FALSE(file_.Delete());

  EXPECT_TRUE(TanFileImpl(folder_.Path("b")).RenameInFolder("a"));
  EXPECT_TRUE(file_.Delete());
  EXPECT_TRUE(std::filesystem::is_empty(folder_.path()));
}

TEST_F(FileObject, ReadsToTheEndAndSaysSo) {
  ASSERT_TRUE(file_.Open());
  TanFileIOService& io = *file_.GetIOService();
  char text[100] = {};
  EXPECT_EQ(io.Read(text, 7), 7);
  EXPECT_EQ(io.GetRemaining(), 3);
  EXPECT_EQ(io.Read(text, 100), 3);
  EXPECT_STREQ(text, "7893456");
  EXPECT_EQ(file_.GetLastErrorText(), "However EOF has been reached.");

  ASSERT_TRUE(file_.Open(platform::Access::kWrite));
  EXPECT_EQ(file_.GetIOService()->Read(text, 1), -1);
}

TEST_F(FileObject, SeeksWithSignedOffsets) {
  ASSERT_TRUE(file_.Open());
  TanFileIOService& io = *file_.GetIOService();
  const struct {
    std::int64_t offset;
    Origin origin;
    std::int64_t want;
  } cases[] = {{5ll << 30, Origin::kBegin, 5ll << 30},
               {-3, Origin::kEnd, 7},
               {-4, Origin::kCurrent, 0},
               {-5, Origin::kCurrent, -1},
               {-1, Origin::kBegin, -1},
               {INT64_MAX, Origin::kEnd, -1}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.offset);
    io.Seek(4);
    EXPECT_EQ(io.Seek(c.offset, c.origin), c.want);
    EXPECT_EQ(io.GetPosition(), c.want < 0 ? 4 : c.want);
  }
}

TEST_F(FileObject, WritesAndCutsOffAtThePosition) {
  ASSERT_TRUE(file_.OpenReadWrite());
  file_.GetIOService()->Seek(2);
  EXPECT_EQ(file_.GetIOService()->Write("xy", 2), 2);
  EXPECT_TRUE(file_.GetIOService()->SetEnd());
  EXPECT_EQ(folder_.Read("a"), "01xy");
  ASSERT_TRUE(file_.CreateReadWrite());
  EXPECT_EQ(file_.GetIOService()->Write("z", 1), 1);
  EXPECT_EQ(folder_.Read("a"), "z");
}

TEST_F(FileObject, LocksLastUntilTheyAreUndoneOrTheFileIsClosed) {
  TanFileImpl other(file_.GetPath());
  ASSERT_TRUE(file_.OpenReadWrite() && other.OpenReadWrite());
  EXPECT_TRUE(file_.GetIOService()->Lock(2, 4));
  EXPECT_FALSE(other.GetIOService()->Lock(5, 1));
  EXPECT_FALSE(file_.GetIOService()->Unlock(2, 3));
  EXPECT_TRUE(file_.GetIOService()->Unlock(2, 4));
  EXPECT_TRUE(other.GetIOService()->Lock(5, 1));
  other.Close();
  EXPECT_TRUE(file_.GetIOService()->Lock(2, 4));
}

TEST_F(FileObject, TheFirstViewSetsTheSizeOfTheMapping) {
  ASSERT_TRUE(file_.OpenReadWrite());
  TanFileMappingService& mapping = *file_.GetMappingService();
  EXPECT_EQ(mapping.MapViewRead(8, 3), nullptr);
  const void* view = mapping.MapViewRead(3, 2);
  EXPECT_EQ(std::string_view(static_cast<const char*>(view), 2), "34");
  EXPECT_EQ(mapping.MapViewRead(3, 3), nullptr);

  void* beyond_the_end = mapping.UnmapView(view, true).MapViewReadWrite(10, 1);
  *static_cast<char*>(beyond_the_end) = 'x';
  mapping.FlushAndUnmapView(beyond_the_end, true);
  EXPECT_EQ(folder_.Read("a"), "0123456789x");
}

TEST_F(FileObject, KeepsAttributesWithTheFile) {
  EXPECT_TRUE(file_.GetAttributes()->IsNormal());
  file_.GetAttributes()->SetReadOnly(true).SetHidden(true).SetArchive(true).SetArchive(false);
  TabFileAttrubutes& attributes = *file_.Close().GetAttributes();
  EXPECT_TRUE(attributes.IsReadOnly());
  EXPECT_FALSE(attributes.IsArchive());
  if (setxattr(folder_.path().c_str(), "user.probe", "", 0, 0) != 0)
    GTEST_SKIP() << "no extended attributes here";
  EXPECT_TRUE(attributes.IsHidden());
  EXPECT_TRUE(attributes.ClearAttributes().IsNormal());
  EXPECT_FALSE(missing_.GetAttributes()->SetHidden(true).IsHidden());
}

TEST_F(FileObject, ReadsAndSetsTimesThatExist) {
  TanFileDateTime& time = *file_.GetTime(FileTimeKind::kLastModification);
  ASSERT_TRUE(time.SetDateTime({2020, 2, 29, 23, 59, 58, 750}));
  EXPECT_TRUE(time.SetHour(7));
  EXPECT_FALSE(time.SetHour(-1));
  EXPECT_FALSE(time.SetMinute(60));
  EXPECT_FALSE(time.SetYear(2021));
  EXPECT_EQ(time.GetDateTime(), (TanFileDateTime::DateTime{2020, 2, 29, 7, 59, 58, 750, 6}));
  EXPECT_GT(file_.GetTime(FileTimeKind::kLastAccess)->GetYear(), 2020);

  EXPECT_EQ(missing_.GetTime(FileTimeKind::kCreation)->GetYear(), 0);
  EXPECT_EQ(missing_.GetTime(FileTimeKind::kCreation)->GetHour(), -1);
}

TEST_F(FileObject, KeepsTheTimesOfAnOpenFileThatIsMoved) {
  ASSERT_TRUE(file_.Open());
  TanFileDateTime& time = *file_.GetTime(FileTimeKind::kLastModification);
  ASSERT_TRUE(time.SetDateTime({2001, 1, 1, 0, 0, 0, 0}) && file_.MoveTo(folder_.Path("moved"), false));
  EXPECT_EQ(time.GetYear(), 2001);
}

TEST_F(FileObject, ComparesTimes) {
  TanFileImpl newer(folder_.Write("newer", ""));
  TanFileDateTime& time = *file_.GetTime(FileTimeKind::kLastModification);
  time.SetDateTime({2001, 1, 1, 0, 0, 0, 0});
  EXPECT_TRUE(time.IsEarlier(*newer.GetTime(FileTimeKind::kLastModification)));
  EXPECT_TRUE(time.IsEqual(time) && time.IsNotEarlier(time) && time.IsNotLater(time));

  const TanFileDateTime& none = *missing_.GetTime(FileTimeKind::kLastModification);
  EXPECT_THAT([&] { none.IsLater(time); }, ThrowsMessage<std::runtime_error>("invalid-own-object"));
  EXPECT_THAT([&] { time.IsLater(none); }, ThrowsMessage<std::runtime_error>("invalid-smb-object"));
}

}  // namespace
}  // namespace NUV_std
