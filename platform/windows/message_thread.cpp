#include "platform/windows/message_thread.h"

#include <system_error>

#include "platform/system/swallowed.h"
#include "platform/windows/thread_queue.h"

namespace platform {
namespace {

constexpr char kNotCreated[] = "Unable to create a thread";
constexpr char kNeverReady[] = "Unable to resume a thread";
constexpr char kCannotWait[] = "Closing thread error (failed)";
constexpr char kTimedOut[] = "Closing thread error (time-out)";

// `is_ready` is the starter's, and may be touched only until `decided` is kept. What `body` holds ends here,
// while whoever waits for the thread still serves its sends.
void Run(MessageThread::Body body, ThreadQueue& queue, bool& is_ready, Event::Promise decided) {
  queue.Adopt();
  try {
    body([&] {
      if (decided) is_ready = true;
      decided.reset();
    });
  } catch (...) {
    // The end of the queue tells everybody that the thread is gone.
    ReportSwallowed();
  }
  queue.End();
}

}  // namespace

MessageThread::~MessageThread() {
  if (!Stop(kForever)) thread_.detach();
}

bool MessageThread::Start(Body body) {
  if (!Stop()) return false;
  const auto queue = ThreadQueue::Create();
  ended_ = std::make_shared<Event>();
  stopping_ = false;
  id_ = queue->id();
  bool is_ready = false;
  Event decided;
  try {
    thread_ = std::thread([&is_ready, &decided, body = std::move(body), queue, ended = ended_]() mutable {
      Run(std::move(body), *queue, is_ready, decided.MakePromise());
      ended->Set();
    });
  } catch (const std::system_error&) {
    queue->End();
    id_ = 0;
    return Fail(kNotCreated);
  }
  decided.Wait();
  if (is_ready) return true;
  Stop(kForever);
  return Fail(kNeverReady);
}

bool MessageThread::Stop(std::chrono::milliseconds limit) {
  error_text_.clear();
  if (!thread_.joinable()) return true;
  Hurry();
  if (!stopping_.exchange(true)) PostToThread(id_, stop_message_);
  if (thread_.get_id() == std::this_thread::get_id()) return Fail(kCannotWait);
  // A window procedure that runs during the wait may stop the thread too, and even start another.
  const std::shared_ptr<Event> ended = ended_;
  if (!ended->Wait(limit)) return Fail(kTimedOut);
  if (ended != ended_) return Stop(limit);
  if (thread_.joinable()) thread_.join();
  id_ = 0;
  return true;
}

void MessageThread::Hurry() {
  if (const auto queue = ThreadQueue::Find(id_)) queue->Hurry();
}

bool MessageThread::Fail(const char* text) {
  error_text_ = text;
  return false;
}

}  // namespace platform
