/*
 * Loads the library of the information component once for all clients that live together, and
 * makes one object for each. A process-wide weak pointer finds the class while a client still
 * holds it; after the last one is gone, the next client loads it anew.
 */
#include "stack/info/visual_info_client.h"

#include <mutex>
#include <stdexcept>

#include "platform/system/process_wide.h"

namespace NUV_image_com {
namespace {

// The class that all living clients hold.
class SharedClass {
 public:
  // Also answers whether it had to be loaded.
  std::pair<std::shared_ptr<const nuv_com::com_class>, bool> Take() {
    // Held during the load too, so that two first clients can't both load.
    const std::lock_guard lock(mutex_);
    if (auto held = class_.lock()) return {held, false};
    auto loaded = std::make_shared<nuv_com::com_class>(components::kVisualInfoLibrary,
                                                       components::CLSID_VisualDicomInfo);
    class_ = loaded;
    return {loaded, true};
  }

 private:
  std::mutex mutex_;
  std::weak_ptr<const nuv_com::com_class> class_;
};

}  // namespace

TanDLLClientVisualDICOMInfoObject::TanDLLClientVisualDICOMInfoObject() {
  bool is_first;
  std::tie(class_, is_first) = platform::ProcessWide<SharedClass>().Take();
  if (class_->HasFactory()) {
    error_text_ = platform::CreationErrorText(class_->Create(object_));
  } else if (is_first) {
    // Only the client that caused the load gets the detailed text; later ones get a fixed one.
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
