#include "stack/loading/loader.h"

#include <cstdlib>
#include <thread>

#include "platform/system/swallowed.h"
#include "platform/system/thread_name.h"
#include "stack/images/volume.h"
#include "stack/pixels/drawn_pixels.h"
#include "stack/pixels/stored_pixels.h"

namespace ndl {
namespace {

using namespace std::chrono_literals;
using NUV_std::SegmentRangePtr;

// For a segment that another user of the pool is loading. Nothing tells us when it is done.
constexpr auto kAskAgainAfter = 2ms;
constexpr auto kPatience = 2s;

// One core is left for the viewer.
const auto kFramesAhead = static_cast<std::int32_t>(std::thread::hardware_concurrency()) - 1;

// Each frame takes the same large blocks, and malloc gives the like back to the system, page by page, until
// it has seen larger ones freed. The new pages would then take longer than the decoding.
void HaveLargeBlocksKept() {
  constexpr std::size_t kLargest = 4 << 20;
  void* volatile block = std::malloc(kLargest);
  std::free(block);
}

}  // namespace

Loader::Loader(TanDICOMInstanceStackImageSet& images, FrameBoard& board, HostNotices& notices,
               std::string_view pool_name)
    : images_(images),
      board_(board),
      notices_(notices),
      memory_(SegmentSize(images.pixelMacro()), images.Count()) {
  const auto load_segment = [&images](std::uint32_t index, SegmentRangePtr& segment) {
    segment = ReadPixels(images.At(index));
    return static_cast<bool>(segment);
  };
  pool_ = NUV_std::TanAsynchronousAccessMemoryPool::Create(load_segment, SegmentSize(images.pixelMacro()),
                                                           images.Count(), pool_name);
  HaveLargeBlocksKept();
}

void Loader::Run() try {
  while (const auto job = board_.Take()) {
    const bool is_new = board_.Finish(*job, Decode(job->index));
    notices_.ReportTriedImage();  // before the host hears of it, which may wait for its viewer then
    if (is_new) notices_.ReportLoadedImage(images_.Count());
    ReadAhead();
  }
  ahead_.clear();  // when those that are in hand have ended
} catch (...) {
  platform::ReportSwallowed();
  board_.Close();  // or readers would wait for ever
}

std::optional<DecodedFrame> Loader::Decode(std::int32_t index) try {
  if (!images_.PrepareImage(index)) return std::nullopt;
  if (BreaksRegularVolume(images_, index)) notices_.ReportIrregularVolume();
  const SegmentRangePtr segment = TakePixels(index);
  if (!segment) return std::nullopt;
  const FrameSlot frame = memory_.Take();
  std::ranges::copy(segment->bytes(), frame->begin());
  const auto range = DecodeFrame(images_.At(index), *frame);
  return range ? std::optional(DecodedFrame{frame, *range}) : std::nullopt;
} catch (...) {
  platform::ReportSwallowed();
  return std::nullopt;
}

// The first image has all cores for itself: nothing is read ahead before it is done.
void Loader::ReadAhead() try {
  for (const std::int32_t index : board_.Upcoming(kFramesAhead)) {
    if (ahead_.contains(index) || !images_.PrepareImage(index)) continue;
    if (!IsCompressed(images_.At(index).pixelData().syntax)) return;
    ahead_.emplace(index, std::async(std::launch::async, [this, index] {
                     platform::NameThread("dicom-reader");
                     return GetPixels(index);
                   }));
  }
} catch (const std::exception&) {
  // Short of threads or memory: what isn't read ahead is read in its turn.
  platform::ReportSwallowed();
}

SegmentRangePtr Loader::TakePixels(std::int32_t index) {
  const auto ahead = ahead_.extract(index);
  return ahead ? ahead.mapped().get() : GetPixels(index);
}

SegmentRangePtr Loader::GetPixels(std::int32_t index) {
  const auto deadline = std::chrono::steady_clock::now() + kPatience;
  SegmentRangePtr segment;
  while (pool_->Acquire(index, &segment) == NUV_std::SegmentStatusLoading && board_.Rest(kAskAgainAfter)) {
    if (std::chrono::steady_clock::now() > deadline) return ReadPixels(images_.At(index));
  }
  return segment;
}

}  // namespace ndl
