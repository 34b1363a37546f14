#pragma once

#include <span>
#include <string>

#include "display/instance/image_instance.h"
#include "platform/windows/message_thread.h"
#include "render/context.h"

namespace NUV_image {

class TgbImageMatrixCell;

// Both are borrowed until the batch is done.
struct RenderTarget {
  TgbImageInstance* image;
  TgbImageMatrixCell* cell;
};

// The thread that renders: it runs batches of requests, and tells another thread when each is done.
class TgbNUVImageThread {
 public:
  // False when the component is missing, or has no class for the module's pixels.
  bool Start(platform::ThreadId notify, const TgbImageInstanceModule& module);
  // False when the thread hasn't ended in time: it then still uses what it was lent.
  bool Release();
  // Why the last of those two failed.
  const std::string& error_text() const { return error_text_; }

  // Copies the context into a request for each target. False without a target, without a thread, or when the
  // worker runs no requests of that kind.
  bool Post(const iIMAGE_OPERATION_CONTEXT& context, std::span<const RenderTarget> targets);
  // On the notified thread, once for each batch that was posted. False when any request failed.
  bool Wait();

 private:
  platform::ThreadId notify_ = 0;
  std::string error_text_;
  platform::MessageThread thread_;
};

}  // namespace NUV_image
