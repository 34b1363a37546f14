#pragma once

#include <mutex>

#include "stack/images/image_record.h"

namespace NUV_image {

// The presentation state that an image is shown with, or nothing. It holds the image's lock: while it lives,
// nobody may wait for a frame, nor ask the module about an image.
class CurrentState {
 public:
  CurrentState() = default;
  // The image is complete.
  explicit CurrentState(ndl::TanDICOMInstanceStackImage& image) : image_(&image), lock_(image.Lock()) {}

  explicit operator bool() const { return image_ != nullptr; }
  ndl::TanDICOMInstanceStackImage& image() const { return *image_; }
  ndl::TanStackViewPresentationState& operator*() const { return image_->ActiveRecord(); }
  ndl::TanStackViewPresentationState* operator->() const { return &**this; }

  // Null unless there is one, and it is shown.
  const ndl::iDICOM_VOI_LUT* ShownVOI() const {
    const auto* items = image_ ? &(*this)->LookupTables.VOILUT : nullptr;
    return items && items->IsShown() ? &items->GetActive() : nullptr;
  }

 private:
  ndl::TanDICOMInstanceStackImage* image_ = nullptr;
  std::unique_lock<std::recursive_mutex> lock_;
};

}  // namespace NUV_image
