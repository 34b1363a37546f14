#include "platform/windows/window.h"

#include <gtest/gtest.h>
#include <poll.h>

#include <stdexcept>
#include <thread>
#include <vector>

#include "platform/windows/message_thread.h"

namespace platform {
namespace {

using Ready = MessageThread::Ready;

constexpr std::uint32_t kNotice = 0x8001;
constexpr OffScreen kSmall = {{3, 2}};

// Whether the calling thread's descriptor is readable, or becomes so in time.
bool HasWork(int milliseconds) {
  pollfd watched = {QueueDescriptor(), POLLIN, 0};
  return poll(&watched, 1, milliseconds) == 1;
}
constexpr int kNoLimit = -1;

TEST(Window, GetsSentMessagesAheadOfPostedOnes) {
  std::vector<std::string> heard;
  const Window window(kSmall, [&](const Message& message) {
    const bool has_data = message.Is(WM_COPYDATA) && CopyData::Of(message).kind == kNotice;
    heard.emplace_back(has_data ? AsChars(CopyData::Of(message).bytes) : std::to_string(message.lparam));
    return 42;
  });
  EXPECT_FALSE(HasWork(0));
  std::jthread sender([&] { EXPECT_EQ(SendCopyData(window.handle(), kNotice, AsBytes("record")), 42); });
  ASSERT_TRUE(HasWork(kNoLimit));
  EXPECT_TRUE(PostToWindow(window.handle(), kNotice, 0, -1));
  EXPECT_FALSE(PostToWindow(window.handle(), WM_COPYDATA));
  EXPECT_EQ(SendToWindow(window.handle(), kNotice, 0, 7), 42);
  EXPECT_TRUE(PumpMessages());
  EXPECT_EQ(heard, (std::vector<std::string>{"7", "record", "-1"}));
  EXPECT_FALSE(HasWork(0));
  PostToThread(CurrentThreadId(), WM_QUIT);
  EXPECT_FALSE(PumpMessages(kForever));
}

TEST(Window, TwoThreadsSendToEachOther) {
  const auto twice = [](const Message& message) { return 2 * message.lparam; };
  const auto ask = [](WindowHandle window) {
    for (LParam i = 0; i < 300; ++i) ASSERT_EQ(SendToWindow(window, kNotice, 0, i), 2 * i);
  };
  const Window mine(kSmall, twice);
  WindowHandle theirs = 0;
  MessageThread other;
  ASSERT_TRUE(other.Start([&](const Ready& ready) {
    const Window window(kSmall, twice);
    theirs = window.handle();
    ready();
    ask(mine.handle());
    NextMessage();
  }));
  ask(theirs);
  EXPECT_TRUE(other.Stop());
  EXPECT_FALSE(IsWindow(theirs));
}

TEST(Window, ServesAThreadWhileWaitingForIt) {
  int heard = 0;
  const Window window(kSmall, [&](const Message&) -> LParam {
    ++heard;
    throw std::runtime_error("must not end the wait");
  });
  MessageThread sender;
  std::shared_ptr<void> sends_at_its_end(nullptr, [&](void*) { SendToWindow(window.handle(), kNotice); });
  ASSERT_TRUE(sender.Start([&, held = std::move(sends_at_its_end)](const Ready& ready) {
    SendToWindow(window.handle(), kNotice);
    ready();
    NextMessage();
    PostToWindow(window.handle(), kNotice);
    SendToWindow(window.handle(), kNotice);
  }));
  EXPECT_EQ(heard, 1);
  EXPECT_TRUE(sender.Stop());
  EXPECT_EQ(heard, 3);
  EXPECT_TRUE(TakeMessage(kNotice));
}

TEST(Window, FreesItsSendersWhenItGoes) {
  std::optional<Window> window(std::in_place, kSmall, [](const Message&) { return 1; });
  const WindowHandle handle = window->handle();
  std::thread sender([&] { EXPECT_EQ(SendToWindow(handle, kNotice), 0); });
  ASSERT_TRUE(HasWork(kNoLimit));
  window.reset();
  sender.join();
  EXPECT_FALSE(IsWindow(handle));
  EXPECT_FALSE(PostToWindow(handle, kNotice));
  EXPECT_FALSE(ClientRect(handle));
  EXPECT_NE(Window(kSmall, {}).handle(), handle);
}

TEST(Window, GoesWithItsThread) {
  std::optional<Window> window;
  MessageThread owner;
  ASSERT_TRUE(owner.Start([&](const Ready& ready) {
    window.emplace(kSmall, [](const Message&) { return 1; });
    ready();
    HasWork(kNoLimit);
  }));
  EXPECT_EQ(SendToWindow(window->handle(), kNotice), 0);
  EXPECT_FALSE(IsWindow(window->handle()));
}

TEST(Window, IsPaintedByAnyThreadAndKeepsWhatFitsOnAResize) {
  Window window(kSmall, {});
  const auto paint = [](const Canvas& canvas) { canvas.Fill({1, 0, 3, 1}, kWhite); };
  std::thread([&] { EXPECT_TRUE(PaintWindow(window.handle(), paint)); }).join();
  window.Resize({2, 4});
  EXPECT_EQ(TakeMessage(WM_SIZE)->lparam, 0x00040002);
  EXPECT_EQ(ClientRect(window.handle()), (Rect{0, 0, 2, 4}));
  Bitmap picture = ReadWindow(window.handle()).value();
  EXPECT_EQ(picture.canvas().At({1, 0}), kWhite);
  EXPECT_EQ(picture.canvas().At({1, 2}), kBlack);

  EXPECT_EQ(ColorDepth(window.handle()), 24);
  window.SetColorDepth(8);
  EXPECT_EQ(ColorDepth(window.handle()), 8);
}

}  // namespace
}  // namespace platform
