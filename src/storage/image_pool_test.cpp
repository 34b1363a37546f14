/*
 * Runs the pool against real shared files and checks what callers see when loads fail, files
 * vanish, or processes stop or die. Load operations produce short texts, and a helper folds the
 * status and the bytes of a call into one string, so a single comparison covers both. A text fresh
 * from its load has its own length, while one read back fills the whole segment with zeros shown
 * as dots; that tells a load from a read. Child processes take the parts that need a file size
 * limit, a hang or a kill.
 */
#include "storage/image_pool.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

#include <algorithm>
#include <atomic>
#include <filesystem>
#include <stdexcept>
#include <thread>
#include <vector>

#include "tests/child_process.h"
#include "tests/shared_folder.h"

namespace NUV_std {
namespace {

using Pool = TanAsynchronousAccessMemoryPool;

// Loads `text`, and the index after it.
Pool::LoadOperation Loads(std::string text) {
  return [=](std::uint32_t index, SegmentRangePtr& range) {
    const std::string bytes = text + std::to_string(index);
    // The range is one element as long as the text: "a" at index 1 makes two bytes, which a
    // four-byte segment can take with room to spare.
    range = NUV_std_impl::TanMemorySegmentRange::Create(bytes.data(), bytes.size());
    return true;
  };
}

// Three segments of four bytes, so indexes 0 to 2 are valid and a text of more than four
// characters can't be stored.
ImagePoolPtr NewPool(Pool::LoadOperation load, std::string_view name = "img") {
  return Pool::Create(std::move(load), 4, 3, name);
}

// The status, and the bytes if there are any: "ready:a0..".
std::string Acquire(const ImagePoolPtr& pool, std::uint32_t index) {
  // The order follows the status values moved up by one, because "failed" is -1 and would
  // otherwise index before the array.
  constexpr const char* kNames[] = {"failed", "empty", "ready", "loading"};
  SegmentRangePtr range;
  std::string text = kNames[pool->Acquire(index, &range) + 1];
  if (range) text.append(":").append(platform::AsChars(range->bytes()));
  std::ranges::replace(text, '\0', '.');
  return text;
}

class ImagePool : public testing::Test {
 protected:
  const SharedFolder folder_;
};

// The status query must come first, since it loads nothing and so still finds the segment empty.
// The first real call hands over the load's own two bytes, the second a copy of the stored four.
// Index 3 is one past the end. A second pool of the same name reads what the first stored, but a
// private one has to load for itself.
TEST_F(ImagePool, LoadsOnFirstUseAndThenReadsWholeSegments) {
  for (const char* name : {"img", ""}) {
    SCOPED_TRACE(name);
    const ImagePoolPtr pool = NewPool(Loads("a"), name);
    EXPECT_EQ(pool->Acquire(1), SegmentStatusEmpty);
    EXPECT_EQ(Acquire(pool, 1), "ready:a1");
    EXPECT_EQ(Acquire(pool, 1), "ready:a1..");
    EXPECT_EQ(pool->Acquire(1), SegmentStatusReady);
    EXPECT_EQ(Acquire(pool, 3), "failed");
    EXPECT_EQ(Acquire(NewPool(Loads("b"), name), 1), *name ? "ready:a1.." : "ready:b1");
  }
  EXPECT_TRUE(folder_.IsEmpty());
}

// After each failure a second pool with a working load takes over segment 0, and the first pool
// must then see those bytes. Segment 1 fails as before, so one success doesn't hide the failures
// of other segments.
TEST_F(ImagePool, TriesAgainAfterEveryKindOfFailedLoad) {
  // `left` is the status that stays behind. A load without bytes puts the segment back to empty.
  // "long0" has five bytes for a segment of four, so the write is refused and "failed" is
  // recorded, yet the caller still gets the text.
  const struct {
    const char* name;
    Pool::LoadOperation load;
    const char* want;
    SegmentStatus left;
  } cases[] = {
      {"refuses", [](auto index, auto& range) { return !Loads("a")(index, range); }, "failed",
       SegmentStatusEmpty},
      {"gives nothing", [](auto, auto&) { return true; }, "failed", SegmentStatusEmpty},
      {"throws", [](auto, auto&) -> bool { throw std::runtime_error("vector"); }, "failed",
       SegmentStatusEmpty},
      {"gives too much", Loads("long"), "failed:long0", SegmentStatusFailed},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    const ImagePoolPtr pool = NewPool(c.load);
    EXPECT_EQ(Acquire(pool, 0), c.want);
    EXPECT_EQ(pool->Acquire(0), c.left);
    EXPECT_EQ(Acquire(NewPool(Loads("b")), 0), "ready:b0");
    EXPECT_EQ(Acquire(pool, 0), "ready:b0..");
    EXPECT_EQ(Acquire(pool, 1), c.left == SegmentStatusFailed ? "failed:long1" : "failed");
  }
}

// Creation still returns a pool, which is why it can be asked. Its count is 0, so every index is
// out of range and no load runs.
TEST_F(ImagePool, ThatCannotBeMadeIsFailed) {
  const ImagePoolPtr pool = Pool::Create(Loads("a"), 4, 3, "img", "/no/such/folder/file");
  EXPECT_TRUE(pool->IsFailed());
  EXPECT_EQ(pool->GetCount(), 0u);
  EXPECT_EQ(Acquire(pool, 0), "failed");
}

// Segment 1 starts at byte 100,000, beyond the limit of 50,000, so storing it fails although
// loading works. The limit holds for the whole process, so it is set in a child.
TEST_F(ImagePool, StillHandsOverTheFrameWhenTheDiskTakesNoMore) {
  ChildProcess child([] {
    const ImagePoolPtr pool = Pool::Create(Loads("a"), 100'000, 2, "img");
    const rlimit full = {50'000, 50'000};
    // Without this the signal for exceeding the limit would end the child before the write could
    // return an error. The pool is made before the limit is set, so its files already have their
    // size.
    std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &full);
    if (Acquire(pool, 1) == "failed:a1") ChildProcess::Stand();
  });
  EXPECT_TRUE(child.IsStanding());
}

// Segment 0 is stored before the mishap, so a status may say "ready" while the bytes are gone. The
// newcomer then opens whatever is left, and both pools are asked for every frame.
TEST_F(ImagePool, GivesNoZerosForFramesWhenItsFilesAreRemovedOrCut) {
  namespace fs = std::filesystem;
  const struct {
    const char* name;
    const char* file_ending;
    void (*mishap)(const fs::path&);
  } cases[] = {
      {"pixels removed", "img", [](const fs::path& file) { fs::remove(file); }},
      {"statuses removed", "staus", [](const fs::path& file) { fs::remove(file); }},
      {"pixels emptied", "img", [](const fs::path& file) { fs::resize_file(file, 0); }},
      {"pixels cut inside a frame", "img", [](const fs::path& file) { fs::resize_file(file, 1); }},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    const ImagePoolPtr first = NewPool(Loads("a"));
    Acquire(first, 0);
    for (const fs::path& file : fs::directory_iterator(folder_.path())) {
      if (file.string().ends_with(c.file_ending)) c.mishap(file);
    }
    const ImagePoolPtr newcomer = NewPool(Loads("a"));
    Acquire(newcomer, 1);
    Acquire(first, 2);
    for (const ImagePoolPtr& pool : {first, newcomer}) {
      for (std::uint32_t index = 0; index < pool->GetCount(); ++index) {
        const std::string got = Acquire(pool, index);
        // Only the bytes are checked and not the status: a pool whose file was cut can load a
        // frame but not store it, and then answers "failed" along with the right bytes.
        EXPECT_NE(got.find(":a" + std::to_string(index)), std::string::npos) << got;
      }
    }
  }
}

// Six threads share two pools of one name, three on each, so claims must hold between threads of
// one pool as well as between pools.
TEST_F(ImagePool, ThreadsAndPoolsLoadEachSegmentOnceAmongThem) {
  constexpr std::uint32_t kCount = 300;
  std::atomic<std::uint32_t> loads = 0;
  const auto load = [&](std::uint32_t index, SegmentRangePtr& range) {
    // Four digits after the letter make five bytes, exactly a segment. A loaded and a stored text
    // therefore look the same, and the threads needn't know which they got.
    return ++loads, Loads("a")(1000 + index, range);
  };
  const ImagePoolPtr pools[] = {Pool::Create(load, 5, kCount, "img"), Pool::Create(load, 5, kCount, "img")};
  const auto work = [](ImagePoolPtr pool) {
    for (std::uint32_t index = 0; index < kCount; ++index) {
      std::string got;
      while ((got = Acquire(pool, index)) == "loading") std::this_thread::yield();
      EXPECT_EQ(got, "ready:a" + std::to_string(1000 + index));
    }
  };
  std::vector<std::jthread> threads;
  for (int i = 0; i < 6; ++i) threads.emplace_back(work, pools[i % 2]);
  // Destroying the threads joins them, so the count is final when it is compared.
  threads.clear();
  EXPECT_EQ(loads, kCount);
}

// Loads segment 0, then stands while loading segment 1, inside the locks on it and on its status.
void WriteAndGetStuck() {
  // The load for segment 1 opens the same two files once more and locks bytes 4 to 7 in each, the
  // place of index 1 among four-byte entries. The pool has already claimed the segment and marked
  // it as loading by then.
  const ImagePoolPtr pool = NewPool([](std::uint32_t index, SegmentRangePtr& range) {
    if (index == 1) {
      const NUV_std_impl::TanRegularMemorySegments segments(4, 3, "img"), statuses(4, 3, "img.staus");
      const auto segment_lock = platform::FileLock::Wait(segments.file(), 4, 4);
      const auto status_lock = platform::FileLock::Wait(statuses.file(), 4, 4);
      ChildProcess::Stand();
    }
    return Loads("w")(index, range);
  });
  Acquire(pool, 0);
  Acquire(pool, 1);
}

// While the writer stands, the reader must get segment 0 without waiting and see segment 1 as
// loading. Once the writer is killed its claim is gone, so the leftover "loading" counts as empty
// and the reader loads the segment itself. Segment 0 outlives its writer because the reader still
// uses the files.
TEST_F(ImagePool, AReaderGoesOnWhenTheWritingProcessIsStoppedOrKilledInsideTheLock) {
  ChildProcess writer(WriteAndGetStuck);
  ImagePoolPtr reader = NewPool(Loads("r"));
  EXPECT_EQ(Acquire(reader, 0), "ready:w0..");
  EXPECT_EQ(Acquire(reader, 1), "loading");
  EXPECT_EQ(reader->Acquire(1), SegmentStatusLoading);
  EXPECT_EQ(Acquire(reader, 2), "ready:r2");

  writer.Kill();
  EXPECT_EQ(reader->Acquire(1), SegmentStatusEmpty);
  EXPECT_EQ(Acquire(reader, 1), "ready:r1");
  EXPECT_EQ(Acquire(reader, 0), "ready:w0..");

  reader = {};
  EXPECT_TRUE(folder_.IsEmpty());
}

// Nobody else holds the files when the child dies. Had its segments been kept, index 0 would come
// back as "w0.." instead of being loaded.
TEST_F(ImagePool, StartsEmptyAfterItsLastUserHasCrashed) {
  ChildProcess{WriteAndGetStuck}.Kill();
  const ImagePoolPtr pool = NewPool(Loads(""));
  EXPECT_EQ(Acquire(pool, 0), "ready:0");
  EXPECT_EQ(Acquire(pool, 0), "ready:0...");
}

}  // namespace
}  // namespace NUV_std
