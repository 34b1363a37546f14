/*
 * Checks composed pages by comparing them pixel by pixel. The fixture draws one image beside an
 * empty cell, and each test composes pages from that same state and looks at the rectangle in
 * which they differ.
 */
#include "export/print/screen_page.h"

#include <gtest/gtest.h>

#include "tests/rendering.h"
#include "tests/scratch_folder.h"

namespace NUV_image {
namespace {

class ScreenPage : public testing::Test {
 protected:
  ScreenPage() { EXPECT_TRUE(rendering_.Run<OperationKind::kDisplayedArea>() && rendering_.Draw()); }

  // Throws when no page can be composed, which ends the test there.
  PrintRecord Compose(bool two_frames) {
    return ComposeScreenPage({rendering_.pool, back_buffer_, painted_, told_, cancelled_}, two_frames)
        .value();
  }

  // Around the pixels in which the two differ.
  static platform::Rect Difference(Picture a, Picture b) {
    std::vector<platform::Point> points;
    const auto ours = a.Samples<std::uint16_t>(), theirs = b.Samples<std::uint16_t>();
    for (std::int32_t i = 0; i < std::ssize(ours); ++i) {
      // Turns the running index into a place, row after row: in a width of 1024, index 1030 is
      // column 6 of row 1.
      if (ours[i] != theirs[i]) points.push_back({i % a.size().width, i / a.size().width});
    }
    return platform::BoundingRect(points);
  }

  // One image of 64 x 64 beside an empty cell: on the page it has 512 x 512.
  Rendering rendering_{{{SAMPLE_FOLDER "/test_files/MR_small.dcm"}, {0}}, {128, 128}, {2, 1}};
  platform::Bitmap back_buffer_;
  bool painted_ = false;
  ToldNotices told_;
  std::atomic<bool> cancelled_ = false;
};

TEST_F(ScreenPage, HasReferenceLinesWhileTheyAreOn) {
  // The page enlarges 64 pixels to 512, which is eightfold, so columns 16 to 32 become 128 to 256
  // and row 48 becomes 384.
  rendering_.image().GetReferenceLines().AddLine({16, 48, 32, 48});
  const Picture without = Compose(false).frames.front();
  rendering_.module().SetReferenceLinesOn(true);
  const platform::Rect line = Difference(without, Compose(false).frames.front());
  EXPECT_EQ(line.left, 128);
  EXPECT_NEAR(line.right, 256, 6);
  EXPECT_EQ(line.top, 384);
  EXPECT_EQ(line.bottom, 384);
}

TEST_F(ScreenPage, StoresTwoFramesOfWhichTheSecondHasTheLetters) {
  const PrintRecord record = Compose(true);
  ASSERT_EQ(record.frames.size(), 2);
  // The single page would have reference lines as well, but they are off here, so both pictures
  // agree.
  EXPECT_TRUE(Difference(record.frames[1], Compose(false).frames.front()).IsEmpty());
  EXPECT_FALSE(Difference(record.frames[0], record.frames[1]).IsEmpty());
  const ScratchFolder folder;
  ASSERT_TRUE(record.Write(folder.Path("page")));
  // The fixed 292 bytes count twice, since each frame has a block of its own.
  EXPECT_EQ(folder.Read("page").size(), 2 * (156 + 136 + record.frames[0].bytes().size()));
}

}  // namespace
}  // namespace NUV_image
