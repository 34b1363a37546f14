// A data broker that fails every call, with the two values that it was given as the error's two digits.
#include "include/components/data_broker.h"
#include "platform/com/com_server.h"

namespace {

using namespace platform;
using std::uint32_t;

class TellingBroker final : public ComObject<NUV_dicom_com::IDataBroker> {
 public:
  Result GetSize(uint32_t first, uint32_t second, const char*, std::uint64_t*) override {
    return ResultFromError(10 * first + second);
  }
  Result Read(uint32_t first, uint32_t second, const char*, uint32_t, uint32_t, uint32_t, uint32_t,
              void*) override {
    return ResultFromError(10 * first + second);
  }
};

}  // namespace

PLATFORM_EXPORT Result DllGetClassObject(const Guid& class_id, const Guid& interface_id, void** out) {
  return ServeClass<TellingBroker>(components::CLSID_DataBroker, class_id, interface_id, out);
}
