// The clients of the two codec components.
#pragma once

#include <mutex>
#include <string>
#include <string_view>

#include "include/components/compressor.h"
#include "include/components/decompressor.h"
#include "platform/com/com_client.h"

namespace NUV_dicom {

// The process's one object of a component that offers a JPEG and an RLE interface.
template <typename Jpeg, typename Rle, const char* kLibrary, const platform::Guid& kClass>
class CodecClient {
 public:
  // Loads the component on the first call. A failure is final.
  static CodecClient& Instance() { return platform::ProcessWide<CodecClient>(kLibrary, kClass); }

  CodecClient(std::string_view library, const platform::Guid& class_id) : object_(library, class_id) {}

  // Held for a whole sequence of calls: the object remembers its source or its coding between them.
  std::mutex& mutex() { return mutex_; }

  // Null when the component is missing or doesn't offer the interface.
  Jpeg* jpeg() const { return jpeg_.get(); }
  Rle* rle() const { return rle_.get(); }

  // Why the component couldn't be had; empty when it could.
  std::string LastErrorText() const {
    return LastResult() == platform::CO_E_DLLNOTFOUND ? object_.error_text()
                                                      : platform::CreationErrorText(LastResult());
  }
  platform::Result LastResult() const { return object_.result(); }

 private:
  std::mutex mutex_;
  nuv_com::com_client<platform::IUnknown> object_;
  platform::ComPtr<Jpeg> jpeg_ = platform::Query<Jpeg>(object_.get());
  platform::ComPtr<Rle> rle_ = platform::Query<Rle>(object_.get());
};

}  // namespace NUV_dicom

namespace NUV_decompressor {
using TgbDecompressorClient =
    NUV_dicom::CodecClient<components::IJpegDecompressor, components::IRleDecompressor,
                           components::kDecompressorLibrary, components::CLSID_Decompressor>;
}

namespace NUV_compressor {
using TgbCompressorClient =
    NUV_dicom::CodecClient<components::IJpegCompressor, components::IRleCompressor,
                           components::kCompressorLibrary, components::CLSID_Compressor>;
}
