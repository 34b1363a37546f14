// A painted picture on its way to the screen, and a message on its way to a thread and back.
#include <benchmark/benchmark.h>

#include "platform/windows/message_thread.h"
#include "platform/windows/window.h"
#include "tests/x_server.h"

namespace {

using namespace platform;

constexpr Size kSize = {1920, 1080};

void Paint(benchmark::State& state, const Window& window) {
  Bitmap picture(kSize);
  for (auto _ : state) {
    PaintWindow(window.handle(), [&](const Canvas& surface) { surface.Draw(picture.canvas()); });
    ClientToScreen(window.handle(), {});  // the server answers when it has shown the picture
  }
}

// The yardstick: one copy of the pixels.
void PaintOffScreen(benchmark::State& state) { Paint(state, Window(OffScreen{kSize}, {})); }
BENCHMARK(PaintOffScreen)->UseRealTime()->Unit(benchmark::kMillisecond);

void PaintOnScreen(benchmark::State& state, const std::string& options) {
  const XServer server("-screen 0 1920x1080x24 " + options);
  Paint(state, Window(TopLevel{kSize, ""}, {}));
}
BENCHMARK_CAPTURE(PaintOnScreen, shared_memory, "")->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(PaintOnScreen, wire, "-extension MIT-SHM")->UseRealTime()->Unit(benchmark::kMillisecond);

void SendToAnotherThread(benchmark::State& state) {
  WindowHandle handle = 0;
  MessageThread owner;
  owner.Start([&](const MessageThread::Ready& ready) {
    const Window window(OffScreen(), {});
    handle = window.handle();
    ready();
    NextMessage();
  });
  for (auto _ : state) SendToWindow(handle, WM_PAINT);
}
BENCHMARK(SendToAnotherThread)->UseRealTime()->Unit(benchmark::kMicrosecond);

}  // namespace
