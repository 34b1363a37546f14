/*
 * Tests the queue of a thread alone, by posting to itself, and then together with `MessageThread`.
 * Questions carry a promise that is kept when they are destroyed, so waiting for an answer shows
 * how far the other thread has come. The stop message is sometimes an own number and sometimes
 * WM_QUIT, which decides how a body sees its end.
 */
#include "platform/windows/messages.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <thread>

#include "platform/windows/message_thread.h"

namespace platform {
namespace {

using namespace std::chrono_literals;
using Ready = MessageThread::Ready;

enum class Order { kWork = 0x8001, kDone, kStop };

// The asker waits for the event. It is freed when this object ends, whether the message was read
// or not.
struct Question : MessageObject {
  explicit Question(Event& event) : answered(event.MakePromise()) {}
  Event::Promise answered;
};

void Idle(const Ready& ready) {
  ready();
  while (NextMessage()) continue;
}

TEST(Messages, AFilterLeavesTheOthersInOrder) {
  const ThreadId self = CurrentThreadId();
  PostToThread(self, Order::kWork, 1, -1);
  PostToThread(self, Order::kWork, 2);
  PostToThread(self, Order::kWork, 3);
  // Stands in front of the kDone that is posted later, and mustn't end the wait for it.
  PostToThread(self, WM_QUIT);
  EXPECT_EQ(PeekMessage(Order::kDone), nullptr);
  EXPECT_FALSE(TakeMessage(Order::kDone));

  const std::jthread worker([&] { PostToThread(self, Order::kDone, 7); });
  EXPECT_EQ(NextMessage(Order::kDone).wparam, 7u);

  // Peeking removes nothing, so the next line still takes the first message.
  EXPECT_EQ(PeekMessage(Order::kWork)->lparam, -1);
  EXPECT_EQ(TakeMessage(Order::kWork)->wparam, 1u);
  EXPECT_EQ(NextMessage()->wparam, 2u);
  EXPECT_EQ(NextMessage()->wparam, 3u);
  EXPECT_FALSE(NextMessage());
}

TEST(Messages, AnEndedThreadRefusesAndLeavesTheObjectWithThePoster) {
  ThreadId ended = 0;
  // Asking for the id gives the thread its queue, which has ended with it after the join.
  std::thread([&] { ended = CurrentThreadId(); }).join();
  auto object = std::make_unique<MessageObject>();
  EXPECT_FALSE(PostToThread(ended, Order::kWork, 0, 0, std::move(object)));
  // `std::move` alone moves nothing, and the refused post has put the object back.
  EXPECT_TRUE(object);
  EXPECT_FALSE(PostToThread(0, Order::kWork));
}

TEST(Messages, PointsKeepTheirSigns) {
  EXPECT_EQ(PackPoint({-2, 3}), 0x0003FFFEu);
  // The bits above the low 32 are ignored. 0x8000 is -32768 as a signed word, and 0xFFFD is -3.
  EXPECT_EQ(UnpackPoint(0x1'FFFD'8000), (Point{-32768, -3}));
}

TEST(MessageThread, AnswersQuestionsInOrderAndRunsAgainAfterAStop) {
  MessageThread thread(Order::kStop);
  WParam sum = 0;
  const auto add = [&](const Ready& ready) {
    ready();
    // This thread stops on kStop, so `NextMessage` returns the stop as a message instead of
    // nothing.
    for (auto message = NextMessage(); !message->Is(Order::kStop); message = NextMessage()) {
      if (!message->ObjectAs<Question>()) sum += message->wparam;
      // Destroys the question before the next wait. Otherwise it would live on until another
      // message replaced it, while the asker, who waits for its end, posts none.
      message.reset();
    }
  };
  // 1 to 100 add up to 5050, and the second run adds the same again. Its start first stops the run
  // before.
  for (const WParam expected : {5050, 10100}) {
    ASSERT_TRUE(thread.Start(add));
    for (WParam i = 1; i <= 100; ++i) PostToThread(thread.id(), Order::kWork, i);
    Event answered;
    PostToThread(thread.id(), Order::kWork, 1, 0, std::make_unique<Question>(answered));
    // The question is queued behind the hundred numbers, so they are all added by the time it is
    // answered, and `sum` can be read.
    answered.Wait();
    EXPECT_EQ(sum, expected);
  }
  const ThreadId id = thread.id();
  EXPECT_TRUE(thread.Stop());
  EXPECT_EQ(thread.id(), 0u);
  EXPECT_FALSE(PostToThread(id, Order::kWork));
}

TEST(MessageThread, AQuestionThatIsNeverReadFreesItsAsker) {
  MessageThread thread;
  ASSERT_TRUE(thread.Start([](const Ready& ready) {
    ready();
    // Passes over the question, which stays in the queue until the exception ends the body and the
    // queue with it.
    NextMessage(Order::kStop);
    throw std::runtime_error("ends the body");
  }));
  Event answered;
  ASSERT_TRUE(PostToThread(thread.id(), Order::kWork, 0, 0, std::make_unique<Question>(answered)));
  EXPECT_FALSE(answered.Wait(0ms));
  // Not this thread's stop message, which is WM_QUIT: it only lets the body go on to its
  // exception.
  PostToThread(thread.id(), Order::kStop);
  EXPECT_TRUE(answered.Wait());
  EXPECT_TRUE(thread.Stop());
}

TEST(MessageThread, ABodyThatEndsBeforeItIsReadyFailsTheStart) {
  MessageThread thread;
  // Returning and throwing before `ready` both count as a failed start, and the same object can
  // then start again.
  EXPECT_FALSE(thread.Start([](const Ready&) {}));
  EXPECT_FALSE(thread.Start([](const Ready&) { throw std::bad_alloc(); }));
  EXPECT_EQ(thread.error_text(), "Unable to resume a thread");
  EXPECT_EQ(thread.id(), 0u);
  EXPECT_TRUE(thread.Start(Idle));
  EXPECT_EQ(thread.error_text(), "");
}

TEST(MessageThread, OutlivesAStopThatRanOutOfTime) {
  Event released;
  MessageThread thread;
  ASSERT_TRUE(thread.Start([&](const Ready& ready) {
    ready();
    // The body doesn't read its queue, so the stop message can't end it; only the event can.
    released.Wait();
  }));
  EXPECT_FALSE(thread.IsStopping());
  EXPECT_FALSE(thread.Stop(5ms));
  EXPECT_EQ(thread.error_text(), "Closing thread error (time-out)");
  EXPECT_TRUE(thread.IsStopping());
  released.Set();
  // Posts no second stop message, and only waits for the run that was already asked to stop.
  EXPECT_TRUE(thread.Stop());
}

TEST(MessageThread, IsStoppedByAGlobalObjectAtExit) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  const auto run = [] {
    // Static, so that its destructor runs within `exit`, while the thread still waits for
    // messages. Exit code 0 needs both a successful start and a stop at that late point.
    static MessageThread thread;
    std::exit(thread.Start(Idle) ? 0 : 1);
  };
  EXPECT_EXIT(run(), testing::ExitedWithCode(0), "");
}

}  // namespace
}  // namespace platform
