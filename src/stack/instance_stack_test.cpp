/*
 * Runs whole stacks, with their loader thread, on sample series and on tiny files written for each
 * test. Most tests load, acquire frames and compare their 16-bit words, which shows the tables and
 * the pool that the pixels came through. The last test has three readers work against loads,
 * pauses, requests and unloads.
 */
#include "stack/instance_stack.h"

#include <gmock/gmock.h>

#include <thread>

#include "platform/system/file_system.h"
#include "platform/windows/window.h"
#include "stack/images/volume.h"
#include "tests/image_files.h"
#include "tests/shared_folder.h"

namespace ndl {
namespace {

using namespace NUV_dicom::tags;
using testing::ElementsAre;
using Words = std::vector<std::uint16_t>;

// Without the zeros behind the frame.
Words WordsOf(const FrameHandle& frame) {
  if (!frame) return {};
  Words words(frame->GetImage().pixelMacro().FrameByteCount() / 2);
  std::memcpy(words.data(), frame->GetPixels().data(), 2 * words.size());
  return words;
}

ImageSetFiles SampleSeries(const std::string& name) {
  ImageSetFiles files;
  const std::string folder = SamplePath("dicomdirtests/" + name + '/');
  for (const std::string& file : platform::SearchFolder(folder, "*").files) {
    files.fileNames.push_back(folder + file);
    // One number for each file, since a load refuses lists of different lengths.
    files.frameNumbers.push_back(0);
  }
  return files;
}

// The descriptor gives the number of entries, the first value that is mapped, and the bits of an
// entry.
Attribute Table(NUV_dicom::TanTag sequence, const std::string& descriptor, const std::string& entries) {
  return Sequence(sequence, {{{0x0028'3002, descriptor, "US"}, {0x0028'3006, entries, "OW"}}});
}

// Its first VOI is a window, and its second a table.
Attributes ImageWithTwoVOIs() {
  // The intercept turns the stored 0 and 1 into 10 and 11. The table has two entries from 10 on,
  // so with VOI 1 the frame holds 500 and 300. With VOI 0, the window, it holds 10 and 11.
  return GreyImage(2, 1, "0\\1") + Attributes{{kWindowCenter, "1"},
                                              {0x0028'1051, "2"},
                                              {kRescaleIntercept, "10"},
                                              {0x0028'1053, "1"},
                                              Table(kVOILUTSequence, "2\\10\\16", "500\\300")};
}

void SelectVOI(TanDICOMInstanceStackImage& image, std::int32_t index) {
  // The lock ends with this function, because a caller that goes on to wait for a frame must hold
  // none.
  const auto lock = image.Lock();
  image.ActiveRecord().LookupTables.VOILUT.SetActiveIndex(index);
}

class Stack : public testing::Test {
 protected:
  ImageSetFiles Copies(std::size_t count, const Attributes& image) {
    return {std::vector(count, WriteDicomFile(folder_, "image", image)), std::vector(count, 0)};
  }

  // Declared before the stack, so that the stack unloads and ends its thread before the folder
  // object goes.
  SharedFolder folder_;
  TanDICOMInstanceStack stack_;
};

TEST_F(Stack, HasNoImagesUnlessALoadSucceeded) {
  const ImageSetFiles files = Copies(2, GreyImage(1, 1, "7"));
  // No files, no frame numbers, and frame numbers that files of one frame don't have.
  for (const ImageSetFiles& bad : {ImageSetFiles{}, {files.fileNames, {}}, {files.fileNames, {1, 1}}}) {
    ASSERT_TRUE(stack_.Load(files));
    EXPECT_EQ(stack_.GetLastErrorText(), "");
    // Image 1 exists, so this throws only when the run comes to 2.
    EXPECT_THROW(stack_.AcquireFrames(1, 2), std::out_of_range);
    EXPECT_THROW(stack_.RequestImage(-1), std::out_of_range);
    EXPECT_FALSE(stack_.AcquireFrames(0, 0));

    EXPECT_FALSE(stack_.Load(bad));
    EXPECT_EQ(stack_.GetLastErrorText(), "Unable to initialize Image Set into stack.");
    EXPECT_EQ(stack_.GetImageCount(), 0);
    // Index 9 doesn't throw here: a closed board answers before it looks at the index.
    EXPECT_FALSE(stack_.AcquireFrame(9) || stack_.RequestImage(0));
  }
}

TEST_F(Stack, KeepsNothingOfAnEarlierLoad) {
  std::vector<std::uint32_t> notices;
  const platform::Window window(platform::OffScreen{{1, 1}}, [&](const platform::Message& message) {
    notices.push_back(message.Is(NUV_image::Notice::kProgress) ? message.lparam : message.number);
    return 0;
  });
  const auto load = [&](const std::string& series) {
    notices.clear();
    EXPECT_TRUE(stack_.Load(SampleSeries(series), "one name", window.handle()));
    std::vector<Words> frames;
    for (std::int32_t i = 0; i < stack_.GetImageCount(); ++i)
      frames.push_back(WordsOf(stack_.AcquireFrame(i)));
    // Decodes image 0 a second time, which must not add a notice: progress counts only the first
    // frame of an image.
    stack_.RequestImage(0);
    // The notices are all posted when this returns, so one pumping of the messages delivers them.
    stack_.WaitUntilIdle();
    platform::PumpMessages();
    return frames;
  };
  // All three loads use one pool name. If the pixels of the first series outlived its unload, the
  // second would show them.
  const std::vector<Words> first = load("98892001/CT5N");
  EXPECT_NE(load("77654033/CT2").front(), first.front());
  EXPECT_TRUE(stack_.IsIrregularVolume());
  EXPECT_EQ(load("98892001/CT5N"), first);
  EXPECT_FALSE(stack_.IsIrregularVolume());
  // Five notices for five images. Any other message would stand here by its number, so this also
  // shows that no irregular volume was reported.
  EXPECT_THAT(notices, ElementsAre(0x50001, 0x50002, 0x50003, 0x50004, 0x50005));
}

TEST_F(Stack, DecodesAFrameAnewWhenItsTablesChange) {
  ASSERT_TRUE(stack_.Load(Copies(2, ImageWithTwoVOIs())));
  const FrameHandle before = stack_.AcquireFrame(1);
  EXPECT_TRUE(before->IsObjectValid());
  // Nothing is requested by hand: the change itself queues the image, through the function that
  // the stack gave to its image set.
  SelectVOI(before->GetImage(), 1);
  EXPECT_THAT(WordsOf(stack_.AcquireFrame(1)), ElementsAre(500, 300));
  EXPECT_EQ(stack_.GetImage(1).valueRange(), (NUV_image::ValueRange{300, 500}));
  EXPECT_THAT(ToBlob(stack_.AcquireFrame(1)->GetPixels().subspan(4)), Blob(8, 0));
  // The new pixels went into another slot, so the older handle still shows what it was given.
  EXPECT_THAT(WordsOf(before), ElementsAre(10, 11));
  // Made from the same file, but each image has its own active VOI.
  EXPECT_THAT(WordsOf(stack_.AcquireFrame(0)), ElementsAre(10, 11));
}

TEST_F(Stack, AppliesAVOITableAndLeavesThePresentationTableToTheDrawing) {
  ASSERT_TRUE(stack_.Load(
      Copies(1, GreyImage(2, 1, "0\\1") + Attributes{Table(kVOILUTSequence, "2\\0\\16", "2\\0"),
                                                     Table(0x2050'0010, "3\\0\\16", "7\\8\\9")})));
  // The VOI table turns 0 into 2 and 1 into 0. Had the presentation table been applied as well,
  // the words would be 9 and 7.
  EXPECT_THAT(WordsOf(stack_.AcquireFrame(0)), ElementsAre(2, 0));
}

TEST_F(Stack, FindsAFileThatCameLate) {
  ImageSetFiles files = Copies(2, GreyImage(1, 1, "7"));
  files.fileNames[1] = folder_.Path("late");
  ASSERT_TRUE(stack_.Load(files));
  stack_.WaitUntilIdle();
  // The loader has tried the missing file and given up for now. Acquiring the image queues it
  // again.
  EXPECT_EQ(stack_.GetImage(1).state(), ImageState::kNotLoaded);
  WriteDicomFile(folder_, "late", GreyImage(1, 1, "8"));
  EXPECT_THAT(WordsOf(stack_.AcquireFrame(1)), ElementsAre(8));
}

TEST_F(Stack, SharesPixelsWithAStackOfTheSamePool) {
  ASSERT_TRUE(stack_.Load(Copies(1, GreyImage(1, 1, "7")), "shared"));
  stack_.WaitUntilIdle();
  TanDICOMInstanceStack other;
  ASSERT_TRUE(other.Load(Copies(1, GreyImage(1, 1, "8")), "shared"));
  // The second stack's file says 8, so a 7 can only come from the pool.
  EXPECT_THAT(WordsOf(other.AcquireFrame(0)), ElementsAre(7));
}

TEST_F(Stack, DoesWithoutThePoolWhenAnotherUserHangsInALoad) {
  NUV_std_impl::TanAsynchStatusSet statuses(1, "shared");
  // Kept until the test ends, like the claim of a process that never finishes image 0. The loader
  // has to decode the image by itself.
  const platform::FileLock claim = statuses.TryToClaim(0);
  ASSERT_TRUE(stack_.Load(Copies(1, GreyImage(1, 1, "7")), "shared"));
  EXPECT_THAT(WordsOf(stack_.AcquireFrame(0)), ElementsAre(7));
}

// Mostly for the thread sanitizer.
TEST_F(Stack, ServesReadersWhileItIsPausedUnloadedAndLoaded) {
  constexpr std::int32_t kImages = 12;
  const ImageSetFiles files = Copies(kImages, ImageWithTwoVOIs());
  std::atomic<std::int32_t> frames_read = 0;
  // Each reader has every third image, so it knows which table their frames must show.
  const auto read = [&](std::stop_token stop, std::int32_t index) {
    // Steps of 3 among 12 images keep the readers apart: the first one has 0, 3, 6 and 9. It meets
    // image 0 at turns 0, 4, 8 and 12, with the table, the window twice, and the table again.
    for (std::int32_t turn = 0; !stop.stop_requested(); ++turn, index = (index + 3) % kImages) {
      const FrameHandle frame = stack_.AcquireFrames(index, kImages - index);
      // The stack is unloaded or between two loads.
      if (!frame) {
        std::this_thread::yield();
        continue;
      }
      const bool table = turn % 3 == 0;
      SelectVOI(frame->GetImage(), table);
      // While `frame` is held no unload can finish, so this is still the load whose VOI was just
      // selected. A null only means that the board has closed since.
      if (const FrameHandle changed = stack_.AcquireFrame(index)) {
        EXPECT_EQ(WordsOf(changed), (table ? Words{500, 300} : Words{10, 11}));
      }
      EXPECT_EQ(GetFrameSpacing(stack_.imageSet()), 0);
      ++frames_read;
      frames_read.notify_all();
    }
  };
  const auto let_them_read = [&] {
    // Each wait returns once the count has changed, so at least three frames are read. The board
    // must be open, or the readers would never get there.
    for (int i = 0; i < 3; ++i) frames_read.wait(frames_read);
  };
  // Declared last, so they are stopped and joined before anything that they refer to goes, also
  // when an assertion leaves the test early.
  const std::jthread readers[] = {std::jthread(read, 0), std::jthread(read, 1), std::jthread(read, 2)};
  for (int round = 0; round < 20; ++round) {
    ASSERT_TRUE(stack_.Load(files, "busy"));
    stack_.SetLoaderPaused(round % 2);
    let_them_read();
    // Makes the loader drop frames that it is decoding and has the readers wait again.
    for (std::int32_t index = 0; index < kImages; ++index) stack_.RequestImage(index);
    if (round % 3 == 0) let_them_read();
    if (round % 4 == 0) stack_.Unload();
  }
}

}  // namespace
}  // namespace ndl
