#pragma once

#include <cstdint>
#include <future>
#include <map>
#include <optional>
#include <string_view>

#include "stack/images/image_set.h"
#include "stack/loading/frame_board.h"
#include "stack/loading/host_notices.h"
#include "stack/pixels/measured_pixels.h"
#include "storage/image_pool.h"

namespace ndl {

// The work of a stack's loader thread. It takes an image's pixels from the pool, where they are put by the
// first stack that needs them, and makes a frame of them with the tables of the image's presentation state.
class Loader {
 public:
  // Borrows the three. The image set is initialized, and the board is cleared before the loader goes.
  Loader(TanDICOMInstanceStackImageSet& images, FrameBoard& board, HostNotices& notices,
         std::string_view pool_name);

  bool IsFailed() const { return !pool_ || pool_->IsFailed(); }
  // Until the board is closed. Whatever goes wrong with an image fails that image alone.
  void Run();
  // A copy of what the pool holds for an image that has been read. Null when it can't be had. Any thread may
  // call.
  NUV_std::SegmentRangePtr GetPixels(std::int32_t index);

 private:
  std::optional<DecodedFrame> Decode(std::int32_t index);
  void ReadAhead();
  NUV_std::SegmentRangePtr TakePixels(std::int32_t index);

  TanDICOMInstanceStackImageSet& images_;
  FrameBoard& board_;
  HostNotices& notices_;
  NUV_std::ImagePoolPtr pool_;
  FrameMemory memory_;
  // Of compressed images that come next, each on a thread of its own. Only the loader's thread looks here.
  std::map<std::int32_t, std::future<NUV_std::SegmentRangePtr>> ahead_;
};

}  // namespace ndl
