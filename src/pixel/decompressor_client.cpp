/*
 * Creates one component object and asks it for its JPEG and RLE interfaces. Both queries go
 * through object_.get(), so object_ has to be declared before the two pointers in the class.
 */
#include "pixel/decompressor_client.h"

#include "platform/system/process_wide.h"

namespace NUV_decompressor {

TgbDecompressorClient& TgbDecompressorClient::Instance() {
  return platform::ProcessWide<TgbDecompressorClient>(components::kDecompressorLibrary,
                                                      components::CLSID_Decompressor);
}

TgbDecompressorClient::TgbDecompressorClient(std::string_view library, const platform::Guid& class_id)
    : object_(library, class_id),
      jpeg_(platform::Query<components::IJpegDecompressor>(object_.get())),
      rle_(platform::Query<components::IRleDecompressor>(object_.get())) {}

std::string TgbDecompressorClient::LastErrorText() const {
  // Only a missing library has its text from object_; other results are worded from their code
  // alone.
  if (LastResult() == platform::CO_E_DLLNOTFOUND) return object_.error_text();
  return platform::CreationErrorText(LastResult());
}

}  // namespace NUV_decompressor
