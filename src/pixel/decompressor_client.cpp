#include "pixel/decompressor_client.h"

namespace NUV_decompressor {

TgbDecompressorClient& TgbDecompressorClient::Instance() {
  static TgbDecompressorClient instance;
  return instance;
}

TgbDecompressorClient::TgbDecompressorClient()
    : object_(components::kDecompressorLibrary, components::CLSID_Decompressor) {
  if (!object_.IsCreated()) return;
  object_->QueryInterface(components::IJpegDecompressor::kId, jpeg_.Out());
  object_->QueryInterface(components::IRleDecompressor::kId, rle_.Out());
}

}  // namespace NUV_decompressor
