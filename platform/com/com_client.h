// How the engine comes by the objects of its sibling components.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/com/com.h"
#include "platform/com/error_text.h"
#include "platform/system/library.h"
#include "platform/system/process_wide.h"

namespace nuv_com {

// One class of a component: its factory, and the library, which must outlive every object that is made.
// Any thread may call.
class com_class {
 public:
  com_class(std::string_view library, const platform::Guid& class_id);

  bool IsLoaded() const { return library_.IsLoaded(); }
  bool HasFactory() const { return static_cast<bool>(factory_); }
  // The system's message when there is no factory, else empty.
  std::string ErrorText() const;

  // Without a factory the result tells why there is none.
  template <typename Interface>
  platform::Result Create(platform::ComPtr<Interface>& object) const {
    return factory_ ? factory_->CreateInstance(nullptr, Interface::kId, object.Out()) : result_;
  }

 private:
  platform::Library library_;
  platform::ComPtr<platform::IClassFactory> factory_;
  platform::Result result_;
};

// One object of a component, together with the library that it came from.
template <typename Interface>
class com_client {
 public:
  // A failure leaves the client without an object, and `result` and `error_text` tell why.
  com_client(std::string_view library, const platform::Guid& class_id) : class_(library, class_id) {
    result_ = class_.Create(object_);
    if (!object_) error_text_ = class_.HasFactory() ? platform::ResultText(result_) : class_.ErrorText();
  }

  bool IsCreated() const { return static_cast<bool>(object_); }
  Interface* get() const { return object_.get(); }
  Interface* operator->() const { return object_.get(); }

  platform::Result result() const { return result_; }
  const std::string& error_text() const { return error_text_; }

 private:
  com_class class_;  // before the object, which must go first
  platform::ComPtr<Interface> object_;
  platform::Result result_;
  std::string error_text_;
};

// The base of a client whose object offers several interfaces. The first one loads `kLibrary` for all that
// follow. For one thread at a time.
template <const char* kLibrary>
class component_client {
 public:
  // Why the last `Create` failed; empty when it didn't.
  const std::string& error_text() const { return error_text_; }

 protected:
  // Replaces the object by a new one of that class; a failure leaves none.
  bool Create(const platform::Guid& class_id) {
    platform::ProcessWide<Loader>();
    object_ = {};
    const platform::Result result = class_.emplace(kLibrary, class_id).Create(object_);
    error_text_ = class_->HasFactory() ? platform::CreationErrorText(result) : class_->ErrorText();
    return static_cast<bool>(object_);
  }

  // Borrowed from the object. Null without one, or when it doesn't offer the interface.
  template <typename Interface>
  Interface* Get() const {
    return platform::Query<Interface>(object_.get()).get();
  }

 private:
  struct Loader {
    platform::Library library{kLibrary};
  };

  std::optional<com_class> class_;
  platform::ComPtr<platform::IUnknown> object_;
  std::string error_text_;
};

}  // namespace nuv_com
