#include "pixel/decompressor_client.h"

namespace NUV_decompressor {

TgbDecompressorClient& TgbDecompressorClient::Instance() {
  static TgbDecompressorClient instance(components::kDecompressorLibrary, components::CLSID_Decompressor);
  return instance;
}

TgbDecompressorClient::TgbDecompressorClient(std::string_view library, const platform::Guid& class_id)
    : object_(library, class_id) {
  if (!object_.IsCreated()) return;
  object_->QueryInterface(components::IJpegDecompressor::kId, jpeg_.Out());
  object_->QueryInterface(components::IRleDecompressor::kId, rle_.Out());
}

std::string TgbDecompressorClient::LastErrorText() const {
  if (object_.IsCreated()) return "";
  switch (LastResult()) {
    case platform::CO_E_DLLNOTFOUND:
      return object_.error_text();
    case platform::E_FAIL:
      return "COM-initialization-fail";
    case platform::CLASS_E_NOAGGREGATION:
      return "COM-no-aggregation";
    case platform::E_NOINTERFACE:
      return "COM-no-interface";
    case platform::E_UNEXPECTED:
    case platform::E_OUTOFMEMORY:
      return "COM-system-is-out-of-memory";
    case platform::E_INVALIDARG:
      return "COM-argument-is-invalid";
    default:
      return "COM-unexpected-error";
  }
}

}  // namespace NUV_decompressor
