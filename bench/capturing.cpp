// Through the library, with images of 512 x 512: videos, captures, and how soon a video stops.
#include <filesystem>

#include "bench/latency.h"
#include "bench/phantom_series.h"
#include "include/engine/export_records.h"
#include "tests/test_host.h"

namespace {

using namespace NUV_image;
using namespace platform;
using namespace std::chrono_literals;

// Each benchmark drives one engine in a test host, whose listener stores the progress of a video
// in `written`. `Record` requests a video and pumps messages until that field has come far enough
// or turned negative. `StopVideo` then stops the job and pumps on until a failure or the last
// image is reported. `Capture` makes no video and times a posted command together with the barrier
// behind it.
constexpr std::int32_t kImages = 500;

struct Studio {
  Studio() {
    host.Load(PhantomFiles("--size 512 512 500"));
    host.AwaitAllImages();
    host.Attach();
    host.Barrier();
  }
  ~Studio() { std::filesystem::remove(path); }

  // Returns when so many frames are reported, or a failure.
  void Record(std::int32_t quality, std::int32_t frames) {
    VideoRequest request{.quality = quality};
    // `copy` writes no terminator, so the last byte is left alone to keep its zero.
    path.copy(request.destination, sizeof request.destination - 1);
    const CopyData data{MessageNumber(Record::kVideo).value, BytesOf(request)};
    // Without this, the 499 left by an earlier iteration would end the wait at once.
    written = 0;
    // Progress counts from zero: for 500 frames the wait ends at 499.
    host.engine->HandleCopyData(WM_COPYDATA, host.window.handle(), &data);
    while (written >= 0 && written < frames - 1) PumpMessages(1s);
  }

  const std::string path = std::filesystem::temp_directory_path() / "bench_capturing.avi";
  std::int32_t written = 0;
  // Declared after `written`, so the listener has a field to write to for as long as the host
  // exists.
  TestHost host{{514, 514}, [this](const Message& message) {
                  if (message.Is(Notice::kVideoProgress)) written = message.lparam;
                  return 0;
                }};
};

void VideoFrames(benchmark::State& state) {
  Studio studio;
  for (auto _ : state) studio.Record(state.range(), kImages);
  if (studio.written < 0) state.SkipWithError("not written");
  state.SetItemsProcessed(state.iterations() * kImages);
}
BENCHMARK(VideoFrames)->ArgName("quality")->Arg(75)->Arg(100)->UseRealTime()->Unit(benchmark::kMillisecond);

void StopVideo(benchmark::State& state, void (*stop)(TestHost&)) {
  for (auto _ : state) {
    Studio studio;
    // Returns once image 49 is reported, while the video of 500 goes on.
    studio.Record(100, kImages / 10);
    const auto start = std::chrono::steady_clock::now();
    stop(studio.host);
    while (studio.written >= 0 && studio.written < kImages - 1) PumpMessages(1s);
    state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    // A video that got to its end before the stop took hold leaves 499 here, which is no valid
    // measurement.
    if (studio.written != kVideoFailed) state.SkipWithError("not stopped");
  }
}
BENCHMARK_CAPTURE(StopVideo, cancel, [](TestHost& host) { host.Post(Command::kCancelJob); })
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond)
    ->Iterations(3);
BENCHMARK_CAPTURE(StopVideo, close, [](TestHost& host) { host.engine->Close(); })
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond)
    ->Iterations(3);

void Capture(benchmark::State& state) {
  Studio studio;
  MeasureLatency(state, [&](int) {
    studio.host.Post(Command::kCapture, PackWords(1024, 1024), studio.host.window.handle());
    studio.host.Barrier();
  });
}
BENCHMARK(Capture)->Unit(benchmark::kMillisecond)->Iterations(100);

}  // namespace
