// Posting to threads, and reading the calling thread's own queue.
//
// Every thread has a queue from the first time that it calls any of this. Messages leave it in the order in
// which they were posted; those that are left when the thread ends are destroyed, with their objects.
// Whatever waits here sleeps, and serves the messages that other threads send to this thread's windows.
#pragma once

#include <chrono>
#include <memory>
#include <optional>
#include <span>

#include "platform/windows/message.h"

namespace platform {

ThreadId CurrentThreadId();

// Never waits. False when there is no such thread, or it has ended: `object` is then still the poster's.
bool PostToThread(ThreadId thread, MessageNumber number, WParam wparam = 0, LParam lparam = 0,
                  std::unique_ptr<MessageObject>&& object = nullptr);

// Waits for the next message and takes it. Nothing when that is WM_QUIT.
std::optional<Message> NextMessage();
// Waits for a message of this number and takes it. All others stay queued, WM_QUIT too.
Message NextMessage(MessageNumber number);

// The first queued message of this number, or null: also when one of `barriers` comes before it. It stays
// where it is until this thread takes a message.
const Message* PeekMessage(MessageNumber number, std::span<const MessageNumber> barriers = {});
// The same, but it is taken.
std::optional<Message> TakeMessage(MessageNumber number);

// Hands a message to the procedure of its window. One without a window, or whose window is gone, is dropped.
void Dispatch(const Message& message);

// Dispatches the queued messages, after waiting up to `patience` for something to arrive, posted or sent.
// False when it met WM_QUIT.
bool PumpMessages(std::chrono::milliseconds patience = {});

// For the event loop of another toolkit: readable for as long as `PumpMessages` has something to do on this
// thread. Only to be watched; it is closed when the thread ends. -1 on failure.
int QueueDescriptor();

}  // namespace platform
