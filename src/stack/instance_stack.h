#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "include/engine/notices.h"
#include "platform/windows/message_thread.h"
#include "stack/frame_handle.h"
#include "stack/images/image_set.h"
#include "stack/loading/frame_board.h"
#include "stack/loading/host_notices.h"
#include "stack/loading/loader.h"

namespace ndl {

// The images of one series. A thread of the stack decodes them in the background, and first of all the one
// that somebody waits for.
//
// One thread at a time loads and unloads. Meanwhile others may ask for frames, and use the images that their
// handles hold; references from `imageSet` and `GetImage` end with the load that they belong to.
class TanDICOMInstanceStack {
 public:
  TanDICOMInstanceStack();
  ~TanDICOMInstanceStack() { Unload(); }

  // Unloads, reads the first files, and leaves the rest to the loader. Stacks with one `pool_name`, in
  // whatever process, must have the same images: they share the work of reading them. `window` is posted
  // `progress` for each image that is loaded, and `kMprAllowed` once if the slices make no regular volume.
  bool Load(const ImageSetFiles& files, std::string_view pool_name = {}, platform::WindowHandle window = 0,
            platform::MessageNumber progress = NUV_image::Notice::kProgress);
  // Waits for the image that is being decoded, and for all handles to go.
  void Unload();
  // Why the last load failed, or that the loader took long to stop.
  const std::string& GetLastErrorText() const { return error_text_; }

  // 0 unless a set is loaded.
  std::int32_t GetImageCount() const { return board_.Count(); }
  TanDICOMInstanceStackImageSet& imageSet() { return images_; }
  const TanDICOMInstanceStackImageSet& imageSet() const { return images_; }
  TanDICOMInstanceStackImage& GetImage(std::int32_t index) { return images_.At(index); }
  const TanDICOMInstanceStackImage& GetImage(std::int32_t index) const { return images_.At(index); }
  // As far as the images that have been read tell.
  bool IsIrregularVolume() const { return notices_.IsIrregularVolume(); }

  // An index outside the images throws `std::out_of_range`. Without a loaded set these do nothing, and answer
  // null or false.
  //
  // Those that wait have their images decoded next, also during a pause; acquiring tries a failed one again.
  // The caller must hold no image's lock.
  FrameHandle AcquireFrame(std::int32_t index) { return AcquireFrames(index, 1); }
  FrameHandle AcquireFrames(std::int32_t first, std::int32_t count) { return board_.Acquire(first, count); }
  // Of an image whose frame the caller holds.
  MeasuredPixels ReadMeasuredPixels(std::int32_t index);
  void WaitWhileQueued(std::int32_t index) { board_.WaitWhileQueued(index); }
  // Has its frame decoded anew, and doesn't wait.
  bool RequestImage(std::int32_t index) { return board_.Request(index); }

  // A paused loader decodes only what is acquired or requested. The pause outlasts a load.
  void SetLoaderPaused(bool paused) { board_.SetPaused(paused); }
  // Until the loader has nothing left that it may do, and has posted all its notices.
  void WaitUntilIdle() { board_.WaitUntilIdle(); }
  void SetOwnerWindow(platform::WindowHandle window) { notices_.SetWindow(window); }
  // It gets `Command::kImageTried` whenever an image has been read, or has failed.
  void SetListener(platform::ThreadId listener) { notices_.SetListener(listener); }

 private:
  bool InitializeImageSet(const ImageSetFiles& files, std::string_view pool_name);
  bool StartLoaderThread();
  void StopLoaderThread();

  TanDICOMInstanceStackImageSet images_;
  FrameBoard board_;
  HostNotices notices_;
  std::optional<Loader> loader_;
  std::string error_text_;
  platform::MessageThread thread_;
};

}  // namespace ndl
