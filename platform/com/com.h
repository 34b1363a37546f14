// The binary contract between the engine and its sibling components: interfaces that count their references.
#pragma once

#include <cstdint>
#include <utility>

namespace platform {

// Exactly 0 is success; negative numbers are failures.
using Result = std::int32_t;

constexpr Result MakeResult(std::uint32_t bits) { return static_cast<Result>(bits); }

inline constexpr Result S_OK = 0;
inline constexpr Result S_FALSE = 1;
inline constexpr Result E_NOTIMPL = MakeResult(0x80004001);
inline constexpr Result E_NOINTERFACE = MakeResult(0x80004002);
inline constexpr Result E_POINTER = MakeResult(0x80004003);
inline constexpr Result E_FAIL = MakeResult(0x80004005);
inline constexpr Result E_UNEXPECTED = MakeResult(0x8000FFFF);
inline constexpr Result E_OUTOFMEMORY = MakeResult(0x8007000E);
inline constexpr Result E_INVALIDARG = MakeResult(0x80070057);
inline constexpr Result CLASS_E_NOAGGREGATION = MakeResult(0x80040110);
inline constexpr Result CLASS_E_CLASSNOTAVAILABLE = MakeResult(0x80040111);
inline constexpr Result CO_E_DLLNOTFOUND = MakeResult(0x800401F8);

// A failure that carries an error number, as `errno` gives it, in its low 16 bits.
constexpr Result ResultFromError(int error) { return MakeResult(0x80070000 | (error & 0xFFFF)); }

// Names a class or an interface.
struct Guid {
  std::uint32_t data1;
  std::uint16_t data2;
  std::uint16_t data3;
  std::uint8_t data4[8];

  friend bool operator==(const Guid&, const Guid&) = default;
};

inline constexpr Guid IID_IUnknown{0x00000000, 0x0000, 0x0000, {0xC0, 0, 0, 0, 0, 0, 0, 0x46}};
inline constexpr Guid IID_IClassFactory{0x00000001, 0x0000, 0x0000, {0xC0, 0, 0, 0, 0, 0, 0, 0x46}};

// The order of the virtual functions is the contract, here and in every interface that derives from this one.
// There is no virtual destructor, since it would take places in that order: an object ends in its `Release`.
class IUnknown {
 public:
  static constexpr Guid kId = IID_IUnknown;

  // Hands out another interface of the object, with a reference that the caller gives back.
  virtual Result QueryInterface(const Guid& interface_id, void** out) = 0;
  virtual std::uint32_t AddRef() = 0;
  virtual std::uint32_t Release() = 0;

 protected:
  ~IUnknown() = default;
};

class IClassFactory : public IUnknown {
 public:
  static constexpr Guid kId = IID_IClassFactory;

  virtual Result CreateInstance(IUnknown* outer, const Guid& interface_id, void** out) = 0;
  virtual Result LockServer(bool lock) = 0;

 protected:
  ~IClassFactory() = default;
};

// What a component exports under the name "DllGetClassObject".
using GetClassObject = Result(const Guid& class_id, const Guid& interface_id, void** out);

// Owns one reference to an object.
template <typename Interface>
class ComPtr {
 public:
  ComPtr() = default;
  // Takes over the caller's reference.
  explicit ComPtr(Interface* object) : object_(object) {}
  ComPtr(const ComPtr& other) : object_(other.object_) {
    if (object_) object_->AddRef();
  }
  ComPtr(ComPtr&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
  ComPtr& operator=(ComPtr other) noexcept {
    std::swap(object_, other.object_);
    return *this;
  }
  ~ComPtr() {
    if (object_) object_->Release();
  }

  Interface* get() const { return object_; }
  Interface* operator->() const { return object_; }
  Interface& operator*() const { return *object_; }
  explicit operator bool() const { return object_ != nullptr; }

  // For functions that answer through an out parameter; drops what was held.
  void** Out() {
    *this = ComPtr();
    return reinterpret_cast<void**>(&object_);
  }

 private:
  Interface* object_ = nullptr;
};

// Another interface of `object`. Null when that is null, or doesn't offer it.
template <typename Interface>
ComPtr<Interface> Query(IUnknown* object) {
  ComPtr<Interface> answer;
  if (object) object->QueryInterface(Interface::kId, answer.Out());
  return answer;
}

}  // namespace platform
