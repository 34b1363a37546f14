/*
 * Runs the render thread and its exchange of messages with the thread that posts. `Post` wraps a
 * request and its targets in a `Batch` and hands it over as a message; the thread's loop runs it,
 * and the end of the batch sends `kDone`, which `Wait` takes. `Start` has to come first, as it
 * sets the thread to be notified.
 */
#include "render/worker.h"

#include <vector>

#include "platform/system/thread_name.h"
#include "render/request.h"

namespace NUV_image {
namespace {

enum class WorkerMessage : std::uint32_t {
  kRender = 32771,  // carries a `Batch`
  kDone = 32871,    // to the notified thread; wParam: whether all requests succeeded
};

// It reports when it ends, so that nobody waits for one that a stopping worker has dropped.
class Batch final : public platform::MessageObject {
 public:
  Batch(std::unique_ptr<iIMAGE_OPERATION_REQUEST> request, std::span<const RenderTarget> targets,
        platform::ThreadId notify)
      : request_(std::move(request)), targets_(targets.begin(), targets.end()), notify_(notify) {}
  // A batch that never ran has 0 successes and so reports failure. That relies on `Post` refusing
  // empty target lists, for which 0 would equal 0.
  ~Batch() override { platform::PostToThread(notify_, WorkerMessage::kDone, succeeded_ == targets_.size()); }

  void Run(KeptOperations& operations, const TgbComDynamicOperationsClient& client) {
    for (const auto [image, cell] : targets_)
      succeeded_ += request_->Execute(operations, *image, *cell, client);
  }

 private:
  const std::unique_ptr<iIMAGE_OPERATION_REQUEST> request_;
  const std::vector<RenderTarget> targets_;
  const platform::ThreadId notify_;
  std::size_t succeeded_ = 0;
};

}  // namespace

bool TgbNUVImageThread::Start(platform::ThreadId notify, const TgbImageInstanceModule& module) {
  if (!Release()) return false;
  notify_ = notify;
  // The layout is captured by value, so the thread doesn't read the module.
  const bool started = thread_.Start([this, layout = module.layout()](const auto& ready) {
    platform::NameThread("dicom-renderer");
    TgbComDynamicOperationsClient client;
    if (!client.Create(layout.samples_per_pixel, layout.bits_allocated, layout.is_planar)) {
      error_text_ = client.error_text();
      return;
    }
    ready();
    // Declared after the client, so the operations are destroyed before the client they were set
    // up with.
    KeptOperations operations;
    while (const auto message = platform::NextMessage()) {
      if (auto* batch = message->ObjectAs<Batch>()) batch->Run(operations, client);
    }
  });
  // The client's own reason, if there is one, takes precedence over the thread's.
  if (error_text_.empty()) error_text_ = thread_.error_text();
  return started;
}

bool TgbNUVImageThread::Release() {
  const bool stopped = thread_.Stop();
  error_text_ = thread_.error_text();
  return stopped;
}

bool TgbNUVImageThread::Post(const iIMAGE_OPERATION_CONTEXT& context, std::span<const RenderTarget> targets) {
  auto request = TgbImageThreadOperRequestFactory::Create(context);
  if (!request || targets.empty()) return false;
  if (platform::PostToThread(thread_.id(), WorkerMessage::kRender, 0, 0,
                             std::make_unique<Batch>(std::move(request), targets, notify_))) {
    return true;
  }
  // The batch that couldn't be posted has still sent its `kDone` on ending. Left in the queue, it
  // would answer the next `Wait` in place of the real one.
  platform::TakeMessage(WorkerMessage::kDone);
  return false;
}

bool TgbNUVImageThread::Wait() { return platform::NextMessage(WorkerMessage::kDone).wparam != 0; }

}  // namespace NUV_image
