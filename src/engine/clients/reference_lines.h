#pragma once

#include "engine/clients/client.h"
#include "operation/coupling/linked_set.h"

namespace NUV_image {

// Requests for the lines in which a partner's images cross ours. It owns the module's linked set. None of
// them paints. For the listener thread.
class TgbEngineReferenceLineObject : public TgbEngineObjectBasis {
 public:
  explicit TgbEngineReferenceLineObject(EngineLink& link) : TgbEngineObjectBasis(link) {
    module().SetLinkedImageSet(&linked_set_);
  }
  ~TgbEngineReferenceLineObject() { module().SetLinkedImageSet(nullptr); }

  // Those of the partner's images. None when it has no such image.
  bool ShowPlanes(std::int32_t first, std::int32_t last);
  // These draw them again for the views as they are now, hide them for a while, and forget them. All are
  // false when there are none.
  bool RepeatPlanes();
  bool HidePlanes();
  bool PostClearPlanes();

  // The partner's window that was last told of our own images, for the lines that they make there.
  platform::WindowHandle shown_in() const { return shown_in_; }
  void SetShownIn(platform::WindowHandle partner) { shown_in_ = partner; }

 private:
  struct Range {
    std::int32_t first;
    std::int32_t count;
  };

  TgbImageInstanceModule& module() const { return link().pool.images().GetModule(); }

  TgbLinkedImageSet linked_set_;
  std::optional<Range> shown_;
  platform::WindowHandle shown_in_ = 0;
};

}  // namespace NUV_image
