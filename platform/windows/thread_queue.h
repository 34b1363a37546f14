// What stands behind messages, waits and windows. Nothing outside this folder needs it.
#pragma once

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <functional>
#include <list>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <span>

#include "platform/system/file.h"
#include "platform/windows/message.h"
#include "platform/windows/waiting.h"

namespace platform {

using Deadline = std::chrono::steady_clock::time_point;
Deadline DeadlineIn(std::chrono::milliseconds time);

// The messages that wait for one thread, and the procedures of that thread's windows.
class ThreadQueue {
 public:
  using Procedure = std::function<LParam(const Message&)>;
  using Filter = std::optional<MessageNumber>;

  // Made on first use; it ends with the thread.
  static ThreadQueue& Current();
  // Null once it has ended.
  static std::shared_ptr<ThreadQueue> Find(ThreadId thread);
  // For a thread that is about to be started, and will `Adopt` it first of all.
  static std::shared_ptr<ThreadQueue> Create();
  void Adopt();
  // Refuses all further messages, and destroys those that wait.
  void End();

  // For any thread.
  ThreadId id() const { return id_; }
  bool Post(Message& message);  // which is taken only on success
  void TakeBack(WindowHandle window, MessageNumber number);
  LParam Send(Message message);
  // From now on its own sends wait for no thread that is busy: they leave a copy there, and answer 0.
  void Hurry() { hurries_ = true; }
  void Wake();
  void AddWindow(WindowHandle window, Procedure procedure);
  void RemoveWindow(WindowHandle window);

  // For its own thread.
  std::size_t PostedCount();
  const Message* Peek(MessageNumber number, std::span<const MessageNumber> barriers);
  std::optional<Message> Take(Filter filter);
  Message Next(Filter filter);
  LParam CallProcedure(const Message& message);
  void ServeSent();
  // Until something is posted or sent, or `Wake` is called, or was since the last sleep. Serves what was
  // sent.
  void Sleep(Deadline deadline);
  int Descriptor();

 private:
  // What it points to belongs to the sender, who waits until this is destroyed, or has left a copy.
  struct Sent {
    Message message;
    LParam* result;  // null when nobody waits
    Event::Promise served;
  };

  std::deque<Message>::iterator First(Filter filter);
  // False when its procedure runs already.
  bool LeaveCopy(const LParam* result);
  void UpdateDescriptor();

  ThreadId id_ = 0;
  std::atomic<bool> hurries_ = false;
  std::mutex mutex_;  // guards all below
  std::condition_variable alarm_;
  bool woken_ = false;
  bool ended_ = false;
  std::deque<Message> posted_;
  std::list<Sent> sent_;
  std::map<WindowHandle, std::shared_ptr<const Procedure>> windows_;
  File descriptor_;
  bool descriptor_is_readable_ = false;
};

}  // namespace platform
