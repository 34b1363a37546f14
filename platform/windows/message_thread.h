#pragma once

#include <atomic>
#include <chrono>
#include <functional>
#include <memory>
#include <string>
#include <thread>

#include "platform/windows/messages.h"
#include "platform/windows/waiting.h"

namespace platform {

// A thread that works off its message queue until it is asked to stop.
//
//   thread_.Start([this](const MessageThread::Ready& ready) {
//     if (!Prepare()) return;
//     ready();
//     while (const auto message = NextMessage()) Handle(*message);
//   });
//
// One thread at a time starts and stops it, and serves the messages sent to its own windows while it waits.
// Make it the last member of its owner, so that it ends before what the body uses.
class MessageThread {
 public:
  using Ready = std::function<void()>;
  // To end without having called `ready` is to fail. An exception ends the body, and goes no further.
  using Body = std::function<void(const Ready& ready)>;

  static constexpr std::chrono::seconds kStopLimit{30};

  explicit MessageThread(MessageNumber stop_message = WM_QUIT) : stop_message_(stop_message) {}
  // Waits for the end without a limit. An owner that mustn't, after `Stop` has failed, leaves itself alive.
  ~MessageThread();

  // Stops an earlier run, and then waits until the new one is ready or has failed.
  bool Start(Body body);
  // Posts the stop message, behind all that is queued, and waits for the end. True when no thread is left.
  // Otherwise it runs on, all that it uses must stay alive, and `Stop` may be called again.
  bool Stop(std::chrono::milliseconds limit = kStopLimit);
  // Its sends no longer wait for windows whose thread is busy, which then get a copy. A stop begins with it.
  void Hurry();
  // Why the last start or stop failed; empty when it didn't.
  const std::string& error_text() const { return error_text_; }

  // For any thread. The id is valid before the body begins, and 0 after a stop or a failed start.
  ThreadId id() const { return id_; }
  // Whether the stop message is on its way: a body may then pass over work that nobody will see.
  bool IsStopping() const { return stopping_; }

 private:
  bool Fail(const char* text);

  const MessageNumber stop_message_;
  std::atomic<ThreadId> id_ = 0;
  std::atomic<bool> stopping_ = false;
  std::string error_text_;
  std::shared_ptr<Event> ended_;
  std::thread thread_;
};

}  // namespace platform
