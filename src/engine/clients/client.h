#pragma once

#include <atomic>
#include <mutex>
#include <optional>

#include "engine/operation_factory.h"
#include "platform/windows/message_thread.h"

namespace NUV_image {

// What an engine shares with its request clients, on whatever thread they are called.
struct EngineLink {
  TgbImageThreadPool& pool;
  const platform::MessageThread& thread;
  std::atomic<platform::WindowHandle> window = 0;  // 0 while the clients are detached
  std::atomic<platform::FontHandle> cell_font = 0;
  std::atomic<SizeMode> size_mode = SizeMode::kFree;
  std::atomic<bool> job_cancelled = false;
  platform::Bitmap back_buffer = {};  // this and the next two are the engine thread's alone
  bool all_painted = false;
  // The window may have shown another series, and heard of its measurements.
  ToldNotices told = {{Notice::kMeasurementSelected, {}}, {Notice::kMeasurementCount, {}}};
  std::mutex jobs_mutex = {};       // guards the next two
  std::int32_t jobs = 0;            // that the engine thread has
  std::int32_t cancelled_jobs = 0;  // of these the first

  // The first that isn't cancelled yet. False when there is none.
  bool CancelJob();
  void EndJob();
};

// The base of the request clients, through which the listener and the host's thread give the engine thread
// its work. A request answers whether it was posted. Only queries wait; the engine thread must never ask one.
// `draw` says whether the outcome is painted, or left for a later request to show.
class TgbEngineObjectBasis {
 public:
  explicit TgbEngineObjectBasis(EngineLink& link) : link_(link) {}

  // 0 while detached.
  platform::WindowHandle window() const { return link_.window; }

 protected:
  EngineLink& link() const { return link_; }

  // `sub_kind` lets an operation tell, while it runs, which kind of its own number waits behind it.
  template <EngineMessage kMessage>
  bool Post(IMAGE_ENGINE_OPERATION<kMessage> operation = {}, bool draw = true,
            platform::WParam sub_kind = 0) const {
    return PostWith(Setting(draw), std::move(operation), sub_kind);
  }

  template <EngineMessage kMessage>
  bool PostWith(const OperationSetting& setting, IMAGE_ENGINE_OPERATION<kMessage> operation,
                platform::WParam sub_kind = 0) const {
    auto posted = TgbImageEngineOperationFactory::CreateOperation(std::move(operation), setting);
    return posted && platform::PostToThread(link_.thread.id(), kMessage, sub_kind, 0, std::move(posted));
  }

  // The same for what can be cancelled: only for the listener thread, which hears of that in its turn.
  template <EngineMessage kMessage>
  bool PostJob(const OperationSetting& setting, IMAGE_ENGINE_OPERATION<kMessage> job) const {
    const std::lock_guard lock(link_.jobs_mutex);
    const bool posted = PostWith(setting, std::move(job));
    link_.jobs += posted;
    return posted;
  }

  // Nothing when the engine has no answer, doesn't run, or stops first.
  template <EngineMessage kMessage>
  auto RunQuery() const {
    std::optional<typename IMAGE_ENGINE_OPERATION<kMessage>::Answer> answer;
    platform::Event ended;
    Post<kMessage>({{answer, ended.MakePromise()}});
    AwaitAnswer(ended);
    return answer;
  }

  OperationSetting Setting(bool draw = true) const {
    return {link_.pool,   link_.back_buffer, link_.all_painted, link_.told, link_.job_cancelled,
            link_.window, link_.cell_font,   link_.size_mode,   draw};
  }

 private:
  void AwaitAnswer(platform::Event& ended) const;

  EngineLink& link_;
};

}  // namespace NUV_image
