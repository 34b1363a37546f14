/*
 * Checks that an unfinished video leaves no entry in the temporary folder, and that a delivered
 * one has ordinary permissions and can be taken back.
 */
#include "export/video/avi_writer.h"

#include <gtest/gtest.h>

#include "tests/scratch_folder.h"

namespace NUV_image {
namespace {

TEST(AviWriter, ShowsNobodyAVideoBeforeItIsDelivered) {
  const ScratchFolder temporary, folder;
  const std::string usual = folder.Write("usual", ""), delivered = folder.Path("delivered");
  setenv("TMPDIR", temporary.path().c_str(), true);
  TgbAviFileWriter writer;
  const bool opened = writer.Open({.size = {8, 8}, .rate = 1});
  // Comes before the first assertion, so that a failure can't leave the variable set for other
  // tests.
  unsetenv("TMPDIR");
  ASSERT_TRUE(opened && writer.WriteFrame(platform::Bitmap({8, 8}).canvas()));
  EXPECT_TRUE(std::filesystem::is_empty(temporary.path()));

  ASSERT_TRUE(writer.CloseAs(delivered));
  EXPECT_EQ(std::filesystem::status(delivered).permissions(), std::filesystem::status(usual).permissions());
  writer.Discard();
  EXPECT_FALSE(std::filesystem::exists(delivered));
}

}  // namespace
}  // namespace NUV_image
