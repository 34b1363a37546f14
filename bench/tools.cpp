// Through the library, in a window of 1920 x 1080: from the mouse to the painted window, for one step of a
// drag.
#include "bench/latency.h"
#include "bench/phantom_series.h"
#include "tests/test_host.h"

namespace {

using namespace NUV_image;
using namespace platform;

constexpr Size kScreen{1920, 1080};
constexpr Point kMiddle{960, 540};
constexpr char kCt[] = "--size 512 512 2";
constexpr char kRadiograph[] = "--size 3000 2500 1";

// A figure that it drags covers most of the image.
LParam MouseAt(int step) { return PackPoint(kMiddle.MovedBy({400 + step % 100, step % 7})); }

void Measure(benchmark::State& state, const char* series, MeasurementType type) {
  TestHost host(kScreen);
  if (!host.Load(PhantomFiles(series)) || !host.Attach()) return state.SkipWithError("not loaded");
  host.Post(Command::kMeasurementMode, 0, true);
  host.Post(Command::kSetMeasurementType, 0, static_cast<LParam>(type));
  host.Post(WM_LBUTTONDOWN, kLeftButton, PackPoint(kMiddle));
  host.Barrier();
  MeasureLatency(state, [&](int step) {
    host.Post(WM_MOUSEMOVE, kLeftButton, MouseAt(step));
    host.Barrier();
  });
}

// A press costs what a move does, and none is passed over for coming too soon.
void Magnify(benchmark::State& state, const char* series, int size) {
  TestHost host(kScreen);
  if (!host.Load(PhantomFiles(series)) || !host.Attach()) return state.SkipWithError("not loaded");
  host.Post(Command::kMagnifierMode, 0, true);
  host.Post(Command::kLensZoom, 0, 200);
  host.Post(Command::kLensSize, 0, size);
  host.Barrier();
  MeasureLatency(state, [&](int step) {
    host.Post(WM_LBUTTONDOWN, kLeftButton, MouseAt(step));
    host.Barrier();
  });
}

void Steps(benchmark::internal::Benchmark* run) { run->Unit(benchmark::kMillisecond)->Iterations(300); }

BENCHMARK_CAPTURE(Measure, 512x512 length, kCt, MeasurementType::kLength)->Apply(Steps);
BENCHMARK_CAPTURE(Measure, 512x512 ellipse, kCt, MeasurementType::kEllipse)->Apply(Steps);
BENCHMARK_CAPTURE(Measure, 3000x2500 ellipse, kRadiograph, MeasurementType::kEllipse)->Apply(Steps);
BENCHMARK_CAPTURE(Measure, 3000x2500 rectangle, kRadiograph, MeasurementType::kRectangle)->Apply(Steps);
BENCHMARK_CAPTURE(Magnify, 512x512 by 256, kCt, 256)->Apply(Steps);
BENCHMARK_CAPTURE(Magnify, 3000x2500 by 512, kRadiograph, 512)->Apply(Steps);

}  // namespace
