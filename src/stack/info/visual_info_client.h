#pragma once

#include <memory>
#include <string>

#include "include/components/visual_info.h"
#include "platform/com/com_client.h"

namespace NUV_image_com {

// One object of the information component. The first client loads the library, and the last one frees it.
// Any thread may make and destroy them.
class TanDLLClientVisualDICOMInfoObject {
 public:
  TanDLLClientVisualDICOMInfoObject();

  // Without an object the first throws `std::runtime_error`, and the second answers null.
  IVisualDicomInfo& GetObject() const;
  IVisualDicomInfo* FindObject() const { return object_.get(); }
  // Why there is none.
  const std::string& error_text() const { return error_text_; }

 private:
  std::shared_ptr<const nuv_com::com_class> class_;  // before the object, which must go first
  platform::ComPtr<IVisualDicomInfo> object_;
  std::string error_text_;
};

}  // namespace NUV_image_com
