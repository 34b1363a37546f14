/*
 * Loads a component's library and asks the entry function it exports for a class factory; if a
 * step fails, the stored result and the error text tell which one.
 */
#include "platform/com/com_client.h"

namespace nuv_com {
namespace {

// No system text belongs to this number, so `ResultText` shows it as 0xFFFFFFFF.
constexpr platform::Result kNoEntryPoint = -1;

}  // namespace

com_class::com_class(std::string_view library, const platform::Guid& class_id) : library_(library) {
  void* entry = library_.Find(platform::Library::kGetClassObjectOrdinal);
  if (auto* get_class_object = reinterpret_cast<platform::GetClassObject*>(entry)) {
    result_ = get_class_object(class_id, platform::IClassFactory::kId, factory_.Out());
  } else {
    result_ = IsLoaded() ? kNoEntryPoint : platform::CO_E_DLLNOTFOUND;
  }
}

std::string com_class::ErrorText() const {
  if (HasFactory()) return "";
  return IsLoaded() ? platform::ResultText(result_) : library_.error_text();
}

}  // namespace nuv_com
