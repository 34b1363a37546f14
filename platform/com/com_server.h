// What every component needs in order to serve a class: counting, a class factory, a fence for exceptions.
#pragma once

#include <atomic>
#include <memory>
#include <new>
#include <tuple>

#include "platform/com/com.h"
#include "platform/system/swallowed.h"

// Stands before a function that a shared library exports under its plain name.
#define PLATFORM_EXPORT extern "C" __attribute__((visibility("default")))

namespace platform {

// Runs the body of a method, which no exception may leave.
template <typename Body>
Result Guarded(Body body) noexcept {
  try {
    return body();
  } catch (const std::bad_alloc&) {
    return E_OUTOFMEMORY;
  } catch (...) {
    ReportSwallowed();
    return E_UNEXPECTED;
  }
}

// `IUnknown` for an object on the heap that offers `Interfaces`. It is born with its maker's reference.
template <typename... Interfaces>
class ComObject : public Interfaces... {
 public:
  Result QueryInterface(const Guid& interface_id, void** out) final {
    if (!out) return E_POINTER;
    using First = std::tuple_element_t<0, std::tuple<Interfaces...>>;
    *out = interface_id == IUnknown::kId ? static_cast<First*>(this) : nullptr;
    ((*out = interface_id == Interfaces::kId ? static_cast<Interfaces*>(this) : *out), ...);
    if (!*out) return E_NOINTERFACE;
    AddRef();
    return S_OK;
  }
  std::uint32_t AddRef() final { return ++count_; }
  std::uint32_t Release() final {
    const std::uint32_t count = --count_;
    if (count == 0) delete this;
    return count;
  }

 protected:
  virtual ~ComObject() = default;

 private:
  std::atomic<std::uint32_t> count_ = 1;
};

// Makes an `Object` and hands out one of its interfaces.
template <typename Object, typename... Arguments>
Result CreateObject(const Guid& interface_id, void** out, const Arguments&... arguments) {
  return Guarded([&] { return ComPtr<Object>(new Object(arguments...))->QueryInterface(interface_id, out); });
}

// Each object is made from a shared pointer to each of `Common`, of which the factory has one.
template <typename Object, typename... Common>
class ClassFactory final : public ComObject<IClassFactory> {
 public:
  Result CreateInstance(IUnknown* outer, const Guid& interface_id, void** out) override {
    if (outer) return CLASS_E_NOAGGREGATION;
    return CreateObject<Object>(interface_id, out, std::get<std::shared_ptr<Common>>(common_)...);
  }
  // A component stays loaded for as long as its client holds the library.
  Result LockServer(bool) override { return S_OK; }

 private:
  const std::tuple<std::shared_ptr<Common>...> common_{std::make_shared<Common>()...};
};

// The body of "DllGetClassObject" in a component that serves `Object` as the class `served`.
template <typename Object, typename... Common>
Result ServeClass(const Guid& served, const Guid& class_id, const Guid& interface_id, void** out) {
  return class_id == served ? CreateObject<ClassFactory<Object, Common...>>(interface_id, out)
                            : CLASS_E_CLASSNOTAVAILABLE;
}

}  // namespace platform
