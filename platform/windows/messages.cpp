/*
 * Passes calls on to message queues: a post goes to the queue found by its thread's id, everything
 * else to the queue of the calling thread. Pumping combines the steps of that queue: sleep if
 * nothing is posted, serve what was sent, then dispatch what was posted.
 */
#include "platform/windows/messages.h"

#include "platform/windows/thread_queue.h"

namespace platform {

ThreadId CurrentThreadId() { return ThreadQueue::Current().id(); }

bool PostToThread(ThreadId thread, MessageNumber number, WParam wparam, LParam lparam,
                  std::unique_ptr<MessageObject>&& object) {
  const auto queue = ThreadQueue::Find(thread);
  Message message{0, number.value, wparam, lparam, std::move(object)};
  if (queue && queue->Post(message)) return true;
  // The object went into the message before the queue could refuse it, so it has to be handed
  // back.
  object = std::move(message.object);
  return false;
}

std::optional<Message> NextMessage() {
  Message message = ThreadQueue::Current().Next(std::nullopt);
  // WM_QUIT has left the queue by now, so another call would wait for the message after it.
  if (message.Is(WM_QUIT)) return std::nullopt;
  return message;
}

Message NextMessage(MessageNumber number) { return ThreadQueue::Current().Next(number); }

const Message* PeekMessage(MessageNumber number, std::span<const MessageNumber> barriers) {
  return ThreadQueue::Current().Peek(number, barriers);
}

std::optional<Message> TakeMessage(MessageNumber number) { return ThreadQueue::Current().Take(number); }

void Dispatch(const Message& message) { ThreadQueue::Current().CallProcedure(message); }

bool PumpMessages(std::chrono::milliseconds patience) {
  ThreadQueue& queue = ThreadQueue::Current();
  if (queue.PostedCount() == 0) queue.Sleep(DeadlineIn(patience));
  queue.ServeSent();
  // Only those that are there now: a flood of posts mustn't keep the caller from its own work.
  for (std::size_t left = queue.PostedCount(); left > 0; --left) {
    const auto message = queue.Take(std::nullopt);
    // A procedure may itself have taken messages, so fewer can be left than were counted.
    if (!message) break;
    // Whatever is queued behind WM_QUIT stays there.
    if (message->Is(WM_QUIT)) return false;
    queue.CallProcedure(*message);
  }
  return true;
}

int QueueDescriptor() { return ThreadQueue::Current().Descriptor(); }

}  // namespace platform
