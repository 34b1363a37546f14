// The five functions of the library, and the factory of its one class.
#include <atomic>

#include "file/file_proxy.h"
#include "server/com_image_processing.h"
#include "server/registration.h"

using namespace platform;

namespace NUV_image {
namespace {

// Locks taken through any factory; while it is above 0, the library reports that it can't be
// unloaded.
std::atomic<std::int32_t> ServerLockCount = 0;

class TgbImageProcessingFactory final : public ComObject<IClassFactory> {
 public:
  Result CreateInstance(IUnknown* outer, const Guid& interface_id, void** out) override {
    return outer ? CLASS_E_NOAGGREGATION : CreateObject<TgbComImageProcessing>(interface_id, out);
  }

  Result LockServer(bool lock) override {
    // A failed exchange reloads `count`, so the new value is worked out again from the current
    // one. An unlock at 0 stays at 0, so a surplus unlock can't cancel a later lock.
    std::int32_t count = ServerLockCount;
    while (!ServerLockCount.compare_exchange_weak(count, lock ? count + 1 : std::max(count - 1, 0))) continue;
    return S_OK;
  }
};

}  // namespace

PLATFORM_EXPORT Result DllGetClassObject(const Guid& class_id, const Guid& interface_id, void** out) {
  if (!out) return E_POINTER;
  *out = nullptr;
  if (class_id != CLSID_ImageProcessing) return CLASS_E_CLASSNOTAVAILABLE;
  const Result result = CreateObject<TgbImageProcessingFactory>(interface_id, out);
  // Running out of memory is reported as an unavailable class; other results pass unchanged.
  return result == E_OUTOFMEMORY ? CLASS_E_CLASSNOTAVAILABLE : result;
}

PLATFORM_EXPORT Result DllCanUnloadNow() {
  // Only image processing objects and locks count. A host that holds just a factory needs
  // `LockServer` to keep the library loaded.
  return TgbComImageProcessing::ObjectCount() == 0 && ServerLockCount == 0 ? S_OK : S_FALSE;
}

PLATFORM_EXPORT Result DllRegisterServer() { return Guarded(RegisterServer); }

PLATFORM_EXPORT Result DllUnregisterServer() { return Guarded(UnregisterServer); }

PLATFORM_EXPORT Result DllSetDataBroker(std::uint32_t first, std::uint32_t second) {
  return Guarded([&] { return NUV_dicom::SetDataBrokerProxy(first, second)->IsConnected() ? S_OK : E_FAIL; });
}

}  // namespace NUV_image
