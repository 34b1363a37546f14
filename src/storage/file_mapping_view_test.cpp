#include "storage/file_mapping_view.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <optional>

#include "tests/shared_folder.h"

namespace NUV_std {
namespace {

TEST(FileMappingView, WindowsLieInsideTheSizeAskedFor) {
  TanFileMappingView view;
  ASSERT_TRUE(view.Create(70'000).IsValid());
  EXPECT_EQ(view.GetSize(), 70'000u);
  const struct {
    std::uint64_t offset, bytes;
    bool fits;
  } cases[] = {
      {69'999, 2, false}, {69'999, 1, true}, {70'000, 0, false}, {5, 0, true}, {5, UINT64_MAX, false}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.offset);
    EXPECT_EQ(view.MapView(c.offset, c.bytes) != nullptr, c.fits);
    EXPECT_EQ(view.GetLastErrorText(), c.fits ? "" : "Out of range");
  }
}

TEST(FileMappingView, BytesOutliveTheirWindowAndWindowsTheirMapping) {
  TanFileMappingView view;
  std::uint8_t* window = view.Create(70'000).MapView(65'546, 100);
  window[99] = 7;
  view.UnmapView(window);
  EXPECT_EQ(window, nullptr);

  const std::uint8_t* whole = view.MapView(0, 0);
  EXPECT_EQ(view.Create(70'000).MapView(0, 0)[65'645], 0);
  EXPECT_EQ(whole[65'645], 7);
}

TEST(FileMappingView, ViewsOfOneNameShareWhatTheFirstMade) {
  const SharedFolder folder;
  TanFileMappingView first, second;
  *first.Create(100, "name").MapView(99, 1) = 7;
  EXPECT_EQ(second.Create(200'000, "name").GetSize(), 200'000u);
  EXPECT_EQ(*second.MapView(99, 1), 7);
  EXPECT_NE(second.MapView(65'535, 1), nullptr);
  EXPECT_EQ(second.MapView(65'535, 2), nullptr);
  EXPECT_EQ(second.GetLastErrorText(), "Invalid argument");
}

TEST(FileMappingView, ABackingFileIsMadeAnewAndGoesWithTheLastView) {
  const ScratchFolder folder;
  const std::string path = folder.Write("backing", "old");
  std::optional<TanFileMappingView> view(path);
  view->Create(70'000).MapView(0, 2)[1] = 7;
  EXPECT_EQ(std::filesystem::file_size(path), 131'072u);
  EXPECT_EQ(folder.Read("backing").substr(0, 3), std::string("\0\7\0", 3));

  std::optional<TanFileMappingView> copy = view;
  view.reset();
  EXPECT_EQ(*copy->MapView(1, 1), 7);
  EXPECT_TRUE(std::filesystem::exists(path));
  copy.reset();
  EXPECT_FALSE(std::filesystem::exists(path));
}

TEST(FileMappingView, AFailedViewStaysSo) {
  TanFileMappingView homeless("/no/such/folder/file");
  EXPECT_FALSE(homeless.Create(10).IsValid());
  EXPECT_EQ(homeless.GetLastErrorText(), "No such file or directory");

  for (const std::uint64_t size : {std::uint64_t{0}, UINT64_MAX}) {
    TanFileMappingView view;
    EXPECT_FALSE(view.Create(size).IsValid());
    EXPECT_FALSE(view.Create(10).IsValid());
    EXPECT_EQ(view.MapView(0, 1), nullptr);
    view = TanFileMappingView();
    EXPECT_TRUE(view.Create(10).IsValid());
  }
}

}  // namespace
}  // namespace NUV_std
