// The clients of the two codec components.
#pragma once

#include <string>

#include "include/components/compressor.h"
#include "include/components/decompressor.h"
#include "platform/com/com_client.h"

namespace NUV_dicom {

// An object of a component that offers a JPEG and an RLE interface. It remembers its source or its coding
// between the calls, so each sequence of calls has a client of its own.
template <typename Jpeg, typename Rle, const char* kLibrary, const platform::Guid& kClass>
class CodecClient {
 public:
  // The first one loads the component for the process. A failure is final.
  CodecClient() : CodecClient(platform::ProcessWide<Component>().codec) {}
  // Borrows the class.
  explicit CodecClient(const nuv_com::com_class& codec) : class_(codec), result_(codec.Create(object_)) {}

  // Null when the component is missing or doesn't offer the interface.
  Jpeg* jpeg() const { return jpeg_.get(); }
  Rle* rle() const { return rle_.get(); }

  // Why the component couldn't be had; empty when it could.
  std::string LastErrorText() const {
    return result_ == platform::CO_E_DLLNOTFOUND ? class_.ErrorText() : platform::CreationErrorText(result_);
  }
  platform::Result LastResult() const { return result_; }

 private:
  struct Component {
    nuv_com::com_class codec{kLibrary, kClass};
  };

  const nuv_com::com_class& class_;
  platform::ComPtr<platform::IUnknown> object_;
  platform::Result result_;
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
