/*
 * Runs SearchFolder over a folder of awkward names with a table of masks, then puts CopyFile and
 * MoveFile through the same steps, since they share a signature and differ only in what becomes of
 * the source.
 */
#include "platform/system/file_system.h"

#include <gtest/gtest.h>

#include <cerrno>
#include <filesystem>

#include "tests/scratch_folder.h"

namespace platform {
namespace {

using Names = std::vector<std::string>;

TEST(SearchFolder, MatchesMasksWithoutRegardToCaseAndSorts) {
  const ScratchFolder folder;
  // The name with a backslash must turn up in no result, because NativePath would make it a path
  // with a folder.
  for (const char* name :
       {"b.DCM", "C.dcm.dcm", "a.txt", "DICOMDIR", "[x]", "sub.dcm/inner", "back\\slash"}) {
    folder.Write(name, "");
  }
  // It fits "*.dcm" but leads nowhere, so it must not be listed.
  std::filesystem::create_symlink(folder.Path("nowhere"), folder.Path("broken.dcm"));
  const struct {
    const char* mask;
    Names want;
  } cases[] = {
      {"*.*", {"a.txt", "b.DCM", "C.dcm.dcm", "DICOMDIR", "[x]"}},
      {"*.dcm", {"b.DCM", "C.dcm.dcm"}},
      {"?.???", {"a.txt", "b.DCM"}},
      {"dicomdir.*", {"DICOMDIR"}},
      {"*c*m*r*", {"DICOMDIR"}},
      {"[x]", {"[x]"}},
      {"", {}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.mask);
    const FolderContents contents = SearchFolder(folder.path(), c.mask);
    EXPECT_EQ(contents.files, c.want);
    // The mask applies to files only, so the folder is there in every case, even for the empty
    // mask.
    EXPECT_EQ(contents.folders, Names{"sub.dcm"});
  }
}

TEST(FileSystem, CopiesAndMovesReplaceOnlyWhenToldTo) {
  for (const auto transfer : {CopyFile, MoveFile}) {
    const ScratchFolder folder;
    const std::string from = folder.Write("from", "new"), to = folder.Write("to", "old");
    // `errno` is read at once, before another call can change it.
    const int error = transfer(from, to, IfExists::kFail) ? 0 : errno;
    EXPECT_EQ(error, EEXIST);
    EXPECT_EQ(folder.Read("to"), "old");

    EXPECT_TRUE(transfer(from, to, IfExists::kReplace));
    EXPECT_EQ(folder.Read("to"), "new");
    // A move leaves no source, a copy leaves its 3 bytes.
    EXPECT_EQ(FileSize(from), transfer == MoveFile ? -1 : 3);

    // Whether this succeeds is left open; the content must survive it.
    transfer(to, to, IfExists::kReplace);
    EXPECT_EQ(folder.Read("to"), "new");
  }
}

}  // namespace
}  // namespace platform
