#include "platform/windows/thread_queue.h"

#include <pthread.h>
#include <sys/eventfd.h>

#include <algorithm>

#include "platform/system/swallowed.h"
#include "platform/windows/handle_table.h"
#include "platform/windows/window_messages.h"

namespace platform {
namespace {

using Queues = HandleTable<ThreadQueue>;

// So long a thread that hurries waits for each of its sends.
constexpr std::chrono::milliseconds kHurriedWait{200};

struct OwnedRecord final : MessageObject {
  explicit OwnedRecord(const CopyData& sent)
      : bytes(sent.bytes.begin(), sent.bytes.end()), data{sent.kind, bytes} {}

  const std::vector<std::uint8_t> bytes;
  const CopyData data;
};

// Not a `thread_local` object: that of the main thread would end before the global objects, whose destructors
// may still have threads to stop and to wait for.
pthread_key_t OwnQueueKey() {
  static const pthread_key_t key = [] {
    pthread_key_t made;
    pthread_key_create(&made, [](void* queue) { static_cast<ThreadQueue*>(queue)->End(); });
    return made;
  }();
  return key;
}

ThreadQueue* OwnQueue() { return static_cast<ThreadQueue*>(pthread_getspecific(OwnQueueKey())); }

}  // namespace

Deadline DeadlineIn(std::chrono::milliseconds time) {
  return time == kForever ? Deadline::max() : Deadline::clock::now() + time;
}

ThreadQueue& ThreadQueue::Current() {
  if (!OwnQueue()) Create()->Adopt();
  return *OwnQueue();
}

std::shared_ptr<ThreadQueue> ThreadQueue::Find(ThreadId thread) { return Queues::Instance().Find(thread); }

std::shared_ptr<ThreadQueue> ThreadQueue::Create() {
  auto queue = std::make_shared<ThreadQueue>();
  queue->id_ = Queues::Instance().Add(queue);
  return queue;
}

void ThreadQueue::Adopt() { pthread_setspecific(OwnQueueKey(), this); }

void ThreadQueue::End() {
  const auto self = Queues::Instance().Remove(id_);
  if (OwnQueue() == this) pthread_setspecific(OwnQueueKey(), nullptr);
  // These end after the lock: their destructors may do anything.
  decltype(posted_) posted;
  decltype(sent_) sent;
  decltype(windows_) windows;
  const std::lock_guard lock(mutex_);
  ended_ = true;
  posted.swap(posted_);
  sent.swap(sent_);
  windows.swap(windows_);
  descriptor_ = File();
}

bool ThreadQueue::Post(Message& message) {
  {
    const std::lock_guard lock(mutex_);
    if (ended_) return false;
    posted_.push_back(std::move(message));
    UpdateDescriptor();
  }
  Wake();
  return true;
}

void ThreadQueue::TakeBack(WindowHandle window, MessageNumber number) {
  const std::lock_guard lock(mutex_);
  std::erase_if(posted_,
                [&](const Message& message) { return message.window == window && message.Is(number); });
  UpdateDescriptor();
}

LParam ThreadQueue::Send(Message message) {
  if (this == &Current()) return CallProcedure(message);
  LParam result = 0;
  Event served;
  std::list<Sent> sent;
  sent.push_back({std::move(message), &result, served.MakePromise()});
  {
    const std::lock_guard lock(mutex_);
    if (!windows_.contains(sent.front().message.window)) return 0;
    sent_.splice(sent_.end(), sent);
    UpdateDescriptor();
  }
  Wake();
  while (!served.Wait(kHurriedWait)) {
    if (Current().hurries_ && LeaveCopy(&result)) break;
  }
  return result;
}

bool ThreadQueue::LeaveCopy(const LParam* result) {
  const std::lock_guard lock(mutex_);
  const auto sent = std::ranges::find(sent_, result, &Sent::result);
  if (sent == sent_.end()) return false;
  const auto next = std::next(sent);
  std::list<Sent> own;  // nobody else sees it when there is no memory for the copy
  own.splice(own.end(), sent_, sent);
  if (sent->message.Is(WM_COPYDATA)) {
    auto record = std::make_unique<OwnedRecord>(CopyData::Of(sent->message));
    sent->message.lparam = reinterpret_cast<LParam>(&record->data);
    sent->message.object = std::move(record);
  }
  sent->result = nullptr;
  static_cast<void>(sent->served.release());
  sent_.splice(next, own);
  return true;
}

void ThreadQueue::Wake() {
  const std::lock_guard lock(mutex_);
  woken_ = true;
  alarm_.notify_one();
}

void ThreadQueue::AddWindow(WindowHandle window, Procedure procedure) {
  const std::lock_guard lock(mutex_);
  windows_[window] = std::make_shared<const Procedure>(std::move(procedure));
}

void ThreadQueue::RemoveWindow(WindowHandle window) {
  // These end after the lock.
  decltype(windows_)::node_type procedure;
  decltype(sent_) unanswered;
  const std::lock_guard lock(mutex_);
  procedure = windows_.extract(window);
  for (auto next = sent_.begin(); next != sent_.end();) {
    const auto sent = next++;
    if (sent->message.window == window) unanswered.splice(unanswered.end(), sent_, sent);
  }
  UpdateDescriptor();
}

std::size_t ThreadQueue::PostedCount() {
  const std::lock_guard lock(mutex_);
  return posted_.size();
}

std::deque<Message>::iterator ThreadQueue::First(Filter filter) {
  return filter ? std::ranges::find(posted_, filter->value, &Message::number) : posted_.begin();
}

const Message* ThreadQueue::Peek(MessageNumber number, std::span<const MessageNumber> barriers) {
  const std::lock_guard lock(mutex_);
  const auto first = std::ranges::find_if(posted_, [&](const Message& message) {
    return message.Is(number) || std::ranges::count(barriers, message.number, &MessageNumber::value);
  });
  return first != posted_.end() && first->Is(number) ? &*first : nullptr;
}

std::optional<Message> ThreadQueue::Take(Filter filter) {
  const std::lock_guard lock(mutex_);
  const auto first = First(filter);
  if (first == posted_.end()) return std::nullopt;
  Message message = std::move(*first);
  posted_.erase(first);
  UpdateDescriptor();
  return message;
}

Message ThreadQueue::Next(Filter filter) {
  ServeSent();
  while (true) {
    if (auto message = Take(filter)) return std::move(*message);
    Sleep(Deadline::max());
  }
}

LParam ThreadQueue::CallProcedure(const Message& message) {
  std::unique_lock lock(mutex_);
  const auto found = windows_.find(message.window);
  if (found == windows_.end()) return 0;
  const auto procedure = found->second;  // it may destroy its own window
  lock.unlock();
  return *procedure ? (*procedure)(message) : 0;
}

void ThreadQueue::ServeSent() {
  while (true) {
    std::list<Sent> first;
    {
      const std::lock_guard lock(mutex_);
      if (sent_.empty()) return;
      first.splice(first.end(), sent_, sent_.begin());
      UpdateDescriptor();
    }
    try {
      const LParam result = CallProcedure(first.front().message);
      if (first.front().result) *first.front().result = result;
    } catch (...) {
      // The sender gets 0. The wait that we are in has nothing to do with it, and must go on.
      ReportSwallowed();
    }
  }
}

void ThreadQueue::Sleep(Deadline deadline) {
  {
    std::unique_lock lock(mutex_);
    alarm_.wait_until(lock, deadline, [this] { return woken_ || !sent_.empty(); });
    woken_ = false;
  }
  ServeSent();
}

int ThreadQueue::Descriptor() {
  const std::lock_guard lock(mutex_);
  if (!descriptor_.IsOpen()) descriptor_ = File(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK));
  UpdateDescriptor();
  return descriptor_.descriptor();
}

void ThreadQueue::UpdateDescriptor() {
  const bool has_work = !posted_.empty() || !sent_.empty();
  if (!descriptor_.IsOpen() || has_work == descriptor_is_readable_) return;
  descriptor_is_readable_ = has_work;
  eventfd_t count = 1;
  has_work ? eventfd_write(descriptor_.descriptor(), count) : eventfd_read(descriptor_.descriptor(), &count);
}

}  // namespace platform
