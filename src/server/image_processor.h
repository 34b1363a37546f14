#pragma once

#include <memory>
#include <set>
#include <string>

#include "server/viewer.h"

namespace NUV_image {

// The loaded images and, while one is open, their viewer. `IImageProcessing` has the contracts.
class TgbNUVImageProcessor {
 public:
  ~TgbNUVImageProcessor();

  bool LoadImageSet(const ndl::ImageSetFiles& files, std::string_view pool_name, const ViewerPlace& place);
  bool Open(const ViewerPlace& place) { return OpenOnStack(*image_set_, place); }
  // `image_set` is borrowed until the viewer closes.
  bool OpenOnStack(ndl::TanDICOMInstanceStack& image_set, const ViewerPlace& place);
  bool Close();
  bool IsOpen() const { return open_; }

  platform::ThreadId GetListenerThreadId() const { return listener_id_; }
  platform::WindowHandle GetViewerWindow() const { return viewer_ ? viewer_->engine().GetWindow() : 0; }
  bool IsImageMode() const { return !viewer_ || viewer_->listener().IsImageMode(); }
  bool IsMPRMode() const { return viewer_ && viewer_->listener().IsMPRMode(); }
  std::int32_t GetImageCount() const {
    return viewer_ ? View().GetImageCount() : image_set_->GetImageCount();
  }
  std::int32_t GetSharedValue1() const { return viewer_ ? View().columns() : 1; }
  std::int32_t GetSharedValue2() const { return viewer_ ? View().rows() : 1; }
  std::int32_t GetSharedValue3() const { return viewer_ ? View().current_index() : 0; }

  std::int32_t GetPresentationStateCount(std::int32_t image) const;
  std::int32_t GetActivePresentationState(std::int32_t image) const;
  bool SelectPresentationState(std::int32_t image, std::int32_t state);
  const char* GetPresentationStateLabel(std::int32_t image, std::int32_t state);
  std::int32_t GetImageObjectValue(std::int32_t image) const;
  double GetImageSpacing() const;
  double GetImageRealValue(std::int32_t image) const;

  bool HandleCopyData(std::uint32_t message, platform::WParam wparam, const platform::CopyData* data);

 private:
  using Image = ndl::TanDICOMInstanceStackImage;

  const TgbImageOperationListener& View() const { return viewer_->listener().image_view(); }
  // Null outside the stack; the second also for an image that isn't loaded.
  Image* FindImage(std::int32_t index) const;
  Image* FindLoadedImage(std::int32_t index) const;

  std::unique_ptr<ndl::TanDICOMInstanceStack> image_set_ = std::make_unique<ndl::TanDICOMInstanceStack>();
  std::unique_ptr<Viewer> viewer_;  // outlasts `open_` when its threads wouldn't stop
  bool open_ = false;
  bool was_coupled_ = false;  // an earlier viewer: the next follows nobody before it is introduced anew
  platform::ThreadId listener_id_ = 0;
  std::set<std::string> labels_;  // those that the host was given: the records' own move when they are sorted
};

}  // namespace NUV_image
