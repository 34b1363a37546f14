#pragma once

#include <string>
#include <string_view>

#include "platform/com/com.h"
#include "platform/com/error_text.h"
#include "platform/system/library.h"

namespace nuv_com {

// One object of a sibling component, together with the library that it came from.
template <typename Interface>
class com_client {
 public:
  // A failure leaves the client without an object, and `result` and `error_text` tell why.
  com_client(std::string_view library, const platform::Guid& class_id) : library_(library) {
    result_ = Create(class_id);
    if (!object_) error_text_ = library_.IsLoaded() ? platform::ResultText(result_) : library_.error_text();
  }

  bool IsCreated() const { return static_cast<bool>(object_); }
  Interface* get() const { return object_.get(); }
  Interface* operator->() const { return object_.get(); }

  platform::Result result() const { return result_; }
  const std::string& error_text() const { return error_text_; }

 private:
  platform::Result Create(const platform::Guid& class_id) {
    if (!library_.IsLoaded()) return platform::CO_E_DLLNOTFOUND;
    auto* get_class_object = reinterpret_cast<platform::GetClassObject*>(library_.Find("DllGetClassObject"));
    if (!get_class_object) return -1;
    platform::ComPtr<platform::IClassFactory> factory;
    const platform::Result result = get_class_object(class_id, platform::IClassFactory::kId, factory.Out());
    return factory ? factory->CreateInstance(nullptr, Interface::kId, object_.Out()) : result;
  }

  platform::Library library_;  // before the object, which must go first
  platform::ComPtr<Interface> object_;
  platform::Result result_;
  std::string error_text_;
};

}  // namespace nuv_com
