#pragma once

#include <stdexcept>

#include "include/components/visual_object.h"
#include "platform/com/com_client.h"

namespace NUV_image_com {

// One new visual object. Any number of threads may make clients at once.
class TanDLLClientVisualObject : private nuv_com::component_client<components::kVisualObjectLibrary> {
 public:
  // A failure leaves the client without an object, and `GetLastErrorText` tells why.
  explicit TanDLLClientVisualObject(const platform::Guid& class_id = components::CLSID_VisualObject)
      : object_(Create(class_id) ? Get<IVisualObject>() : nullptr) {}

  bool HasObject() const { return object_ != nullptr; }
  IVisualObject& GetObject() const {
    if (!object_) throw std::runtime_error("COM-is-not-initialized");
    return *object_;
  }
  const std::string& GetLastErrorText() const { return error_text(); }

 private:
  IVisualObject* const object_;
};

}  // namespace NUV_image_com
