#include "stack/info/visual_info_client.h"

#include <mutex>
#include <stdexcept>

namespace NUV_image_com {
namespace {

// The class that all living clients hold, and whether it had to be loaded.
std::pair<std::shared_ptr<const nuv_com::com_class>, bool> SharedClass() {
  static std::mutex mutex;
  static std::weak_ptr<const nuv_com::com_class> shared;
  const std::lock_guard lock(mutex);
  if (auto held = shared.lock()) return {held, false};
  auto loaded =
      std::make_shared<nuv_com::com_class>(components::kVisualInfoLibrary, components::CLSID_VisualDicomInfo);
  shared = loaded;
  return {loaded, true};
}

}  // namespace

TanDLLClientVisualDICOMInfoObject::TanDLLClientVisualDICOMInfoObject() {
  bool is_first;
  std::tie(class_, is_first) = SharedClass();
  if (class_->HasFactory()) {
    error_text_ = platform::CreationErrorText(class_->Create(object_));
  } else if (is_first) {
    error_text_ = class_->ErrorText();
  } else {
    error_text_ = class_->IsLoaded() ? "Class factory creation failed" : "DLL loading failed";
  }
}

IVisualDicomInfo& TanDLLClientVisualDICOMInfoObject::GetObject() const {
  if (!object_) throw std::runtime_error("COM-is-not-initialized");
  return *object_;
}

}  // namespace NUV_image_com
