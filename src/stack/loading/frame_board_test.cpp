// The test plays the loader, so that every step comes exactly when it wants it.
#include "stack/loading/frame_board.h"

#include <gmock/gmock.h>

#include <future>

#include "tests/image_files.h"

namespace ndl {
namespace {

using testing::ElementsAre;

DecodedFrame FrameOf(std::uint8_t value) {
  // Static, so that it outlives the boards and handles that hold its slots.
  static FrameMemory memory(1, 1);
  const FrameSlot slot = memory.Take();
  slot->front() = value;
  return {slot, {value, value}};
}

class Board : public testing::Test {
 protected:
  Board() {
    const std::string file = WriteDicomFile(folder_, "image", GreyImage(1, 1, "0"));
    EXPECT_TRUE(images_.Initialize({{file, file, file, file}, {0, 0, 0, 0}}, folder_.Path("")));
    board_.Open(images_);
  }

  std::int32_t Decode(std::optional<DecodedFrame> frame = FrameOf(1)) {
    // Blocks until there is work, so during a pause it also waits for the reader on the other
    // thread to ask.
    const FrameBoard::Job job = board_.Take().value();
    board_.Finish(job, std::move(frame));
    return job.index;
  }
  std::future<FrameHandle> Acquire(std::int32_t first, std::int32_t count = 1) {
    // Needs its own thread, because it waits for frames that the test's thread has to deliver.
    return std::async(std::launch::async, [=, this] { return board_.Acquire(first, count); });
  }

  ScratchFolder folder_;
  TanDICOMInstanceStackImageSet images_{nullptr};
  FrameBoard board_;
};

TEST_F(Board, DropsAFrameWhoseTablesChangedWhileItWasDecoded) {
  const FrameBoard::Job job = board_.Take().value();
  // Raises the request count above that of the job, as a change of tables does.
  board_.Request(job.index);
  EXPECT_FALSE(board_.Finish(job, FrameOf(1)));
  EXPECT_EQ(images_.At(job.index).state(), ImageState::kQueued);
  EXPECT_EQ(Decode(FrameOf(2)), job.index);
  EXPECT_THAT(board_.Acquire(job.index, 1)->GetPixels(), ElementsAre(2));
}

TEST_F(Board, ServesReadersDuringAPauseAndStopsAtTheFirstFailure) {
  Decode();
  board_.SetPaused(true);
  auto reader = Acquire(1, 3);
  EXPECT_EQ(Decode(), 1);
  // The failure ends the reader's run, so it never asks for image 3.
  EXPECT_EQ(Decode(std::nullopt), 2);
  EXPECT_FALSE(reader.get());
  EXPECT_EQ(images_.At(3).state(), ImageState::kQueued);

  reader = Acquire(1, 2);
  // Image 1 is loaded already, so the reader waits only for 2, which is at place 1 of its handle.
  EXPECT_EQ(Decode(FrameOf(7)), 2);
  EXPECT_THAT(reader.get()->GetPixels(1), ElementsAre(7));
}

TEST_F(Board, SendsAWaitingReaderAwayWhenItCloses) {
  Decode();
  board_.SetPaused(true);
  auto reader = Acquire(3);
  ASSERT_EQ(board_.Take()->index, 3);  // so the reader waits by now
  board_.Close();
  // Returns only when the reader has dropped its hold, though its job was never finished.
  board_.Clear();
  EXPECT_FALSE(reader.get());
  EXPECT_FALSE(board_.Take());
}

TEST_F(Board, IsNotClearedUnderAHandle) {
  Decode();
  FrameHandle handle = board_.Acquire(0, 1);
  board_.Close();
  const auto clearing = std::async(std::launch::async, [&] { board_.Clear(); });
  EXPECT_EQ(clearing.wait_for(std::chrono::milliseconds(20)), std::future_status::timeout);
  // Lets `Clear` return. The future is destroyed before the handle and waits for its thread, so
  // without this line the test would hang.
  handle = nullptr;
}

}  // namespace
}  // namespace ndl
