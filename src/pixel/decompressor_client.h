#pragma once

#include <mutex>
#include <string>
#include <string_view>

#include "include/components/decompressor.h"
#include "platform/com/com_client.h"

namespace NUV_decompressor {

// The process's one object of the decompressor component.
class TgbDecompressorClient {
 public:
  // Loads the component on the first call. A failure is final.
  static TgbDecompressorClient& Instance();

  TgbDecompressorClient(std::string_view library, const platform::Guid& class_id);

  // Held for a whole sequence of calls: the object remembers its source between them.
  std::mutex& mutex() { return mutex_; }

  // Null when the component is missing or doesn't offer the interface.
  components::IJpegDecompressor* jpeg() const { return jpeg_.get(); }
  components::IRleDecompressor* rle() const { return rle_.get(); }

  // Why the component couldn't be had; empty when it could.
  std::string LastErrorText() const;
  platform::Result LastResult() const { return object_.result(); }

 private:
  std::mutex mutex_;
  nuv_com::com_client<platform::IUnknown> object_;
  platform::ComPtr<components::IJpegDecompressor> jpeg_;
  platform::ComPtr<components::IRleDecompressor> rle_;
};

}  // namespace NUV_decompressor
