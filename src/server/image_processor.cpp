#include "server/image_processor.h"

#include "server/host_commands.h"
#include "stack/images/volume.h"

namespace NUV_image {

TgbNUVImageProcessor::~TgbNUVImageProcessor() {
  if (Close()) return;
  // A thread that won't stop is never killed, so all that it can reach has to stay.
  static_cast<void>(viewer_.release());
  static_cast<void>(image_set_.release());
}

bool TgbNUVImageProcessor::LoadImageSet(const ndl::ImageSetFiles& files, std::string_view pool_name,
                                        const ViewerPlace& place) {
  if (!Close()) return false;
  labels_.clear();
  return image_set_->Load(files, pool_name, place.window, Notice::kProgress) && Open(place);
}

bool TgbNUVImageProcessor::OpenOnStack(ndl::TanDICOMInstanceStack& image_set, const ViewerPlace& place) {
  if (!Close() || !place.cell_font) return false;
  try {
    viewer_ = std::make_unique<Viewer>(image_set, place);
  } catch (const std::runtime_error&) {
    return false;
  }
  if (was_coupled_) viewer_->partners_stack().emplace();
  listener_id_ = viewer_->listener().id();
  return open_ = true;
}

bool TgbNUVImageProcessor::Close() {
  open_ = false;
  if (viewer_ && viewer_->partners_stack()) was_coupled_ = true;
  if (viewer_ && viewer_->Stop()) viewer_.reset();
  return !viewer_;
}

TgbNUVImageProcessor::Image* TgbNUVImageProcessor::FindImage(std::int32_t index) const {
  return index >= 0 && index < image_set_->GetImageCount() ? &image_set_->GetImage(index) : nullptr;
}

TgbNUVImageProcessor::Image* TgbNUVImageProcessor::FindLoadedImage(std::int32_t index) const {
  Image* image = FindImage(index);
  return image && image->state() == ndl::ImageState::kLoaded ? image : nullptr;
}

std::int32_t TgbNUVImageProcessor::GetPresentationStateCount(std::int32_t image) const {
  const Image* loaded = FindLoadedImage(image);
  if (!loaded) return 0;
  const auto lock = loaded->Lock();
  return std::ssize(loaded->Records);
}

std::int32_t TgbNUVImageProcessor::GetActivePresentationState(std::int32_t image) const {
  const Image* loaded = FindLoadedImage(image);
  return loaded ? loaded->ActiveIndex.load() : -1;
}

bool TgbNUVImageProcessor::SelectPresentationState(std::int32_t image, std::int32_t state) {
  if (state < 0 || state >= GetPresentationStateCount(image)) return false;
  Image& loaded = *FindImage(image);
  const auto lock = loaded.Lock();
  const std::int32_t before = loaded.ActiveIndex;
  loaded.SelectPresentationState(state);
  return state != before;
}

const char* TgbNUVImageProcessor::GetPresentationStateLabel(std::int32_t image, std::int32_t state) {
  if (state < 0 || state >= GetPresentationStateCount(image)) return nullptr;
  const Image& loaded = *FindImage(image);
  const auto lock = loaded.Lock();
  return labels_.insert(loaded.Records[state].Label).first->c_str();
}

std::int32_t TgbNUVImageProcessor::GetImageObjectValue(std::int32_t image) const {
  const Image* found = FindImage(image);
  return found && found->IsComplete() ? std::ssize(found->pixelData().fragments) : 0;
}

double TgbNUVImageProcessor::GetImageSpacing() const { return ndl::GetFrameSpacing(image_set_->imageSet()); }

double TgbNUVImageProcessor::GetImageRealValue(std::int32_t image) const {
  const Image* found = FindImage(image);
  return found ? found->frameTime() : 0;
}

bool TgbNUVImageProcessor::HandleCopyData(std::uint32_t message, platform::WParam wparam,
                                          const platform::CopyData* data) {
  if (message != platform::WM_COPYDATA || !open_) return true;
  return data && HandleHostCommand(*viewer_, *data, wparam);
}

}  // namespace NUV_image
