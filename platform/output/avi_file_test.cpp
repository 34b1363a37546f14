/*
 * Appends blank frames until one is refused for the size limit, then checks that the finished file
 * keeps to the limit and states its true size.
 */
#include "platform/output/avi_file.h"

#include <gtest/gtest.h>
#include <sys/mman.h>
#include <unistd.h>

namespace platform {
namespace {

TEST(AviFile, RefusesTheFrameThatWouldOutgrowTheFile) {
  constexpr VideoFormat kFormat{.size = {16, 8}, .rate = 10, .largest_file = 5000};
  const File file(memfd_create("video", 0));
  // The video owns a duplicate descriptor, so the test can still read the same memory file through
  // its own.
  auto video = AviFile::Begin(File(dup(file.descriptor())), kFormat);
  ASSERT_TRUE(video);
  EXPECT_FALSE(video->Append(Bitmap({8, 8}).canvas()));

  Bitmap frame(kFormat.size);
  int frames = 0;
  while (frames < 100 && video->Append(frame.canvas())) ++frames;
  ASSERT_TRUE(video->Finish());
  EXPECT_GT(frames, 1);
  EXPECT_LE(file.Size(), kFormat.largest_file);

  std::uint8_t start[8];
  file.ReadAt(0, start);
  // The size at byte 4 leaves out the 8 bytes before its content.
  EXPECT_EQ(Load<std::uint32_t>(start + 4) + 8, file.Size());
}

}  // namespace
}  // namespace platform
