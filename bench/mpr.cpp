// Through the library, a volume of 512 x 512 x 300 in a window of 1920 x 1080: from the mouse to the painted
// window. Each figure includes the wait for an export of the view, which `NothingToDo` shows alone.
#include <cmath>

#include "bench/latency.h"
#include "bench/phantom_series.h"
#include "platform/real_geometry.h"
#include "platform/windows/window_messages.h"
#include "tests/test_host.h"

namespace {

using namespace NUV_image;
using namespace platform;
using namespace std::chrono_literals;

constexpr char kSeries[] = "--size 512 512 300 --spacing 0.7 0.7 1";
// The listener passes over a move that comes sooner after the one before.
constexpr auto kMoveInterval = 21ms;

constexpr struct {
  Point centre;
  double voxel;  // mm along its normal
} kViews[] = {{{480, 270}, 1}, {{1440, 270}, 0.7}, {{480, 810}, 0.7}};

struct MprHost : TestHost {
  MprHost() : TestHost({1920, 1080}) {
    if (!Load(PhantomFiles(kSeries))) throw std::runtime_error("not loaded");
    AwaitAllImages();
    Attach();
    Post(Command::kMprMode, 0, true);
    Post(Command::kMprSlabMean, 0, window.handle());
    Flush();
  }

  void Flush() {
    bool answered = false;
    const Window receiver(OffScreen{}, [&](const Message&) { return answered = true; });
    Post(Command::kExportView, 0, receiver.handle());
    while (!answered) PumpMessages(1s);
  }

  void Mouse(std::uint32_t number, Point point) {
    Post(number, kLeftButton, PackPoint(point));
    Flush();
  }
  void Press(MouseTool tool, Point point) {
    Post(Command::kSetMouseTool, 0, static_cast<LParam>(tool));
    Mouse(WM_LBUTTONDOWN, point);
  }

  // Also makes it the view whose lines show.
  void Thicken(int view, double millimetres) {
    const auto [centre, voxel] = kViews[view];
    const Point end = centre.MovedBy({0, 1 - Truncate(std::round(millimetres / voxel))});
    Press(MouseTool::kMprThickness, centre);
    std::this_thread::sleep_for(kMoveInterval);
    Mouse(WM_MOUSEMOVE, end);
    Mouse(WM_LBUTTONUP, end);
  }
};

// Arguments: the view, the thickness in mm.
void MovePlane(benchmark::State& state) {
  const Point centre = kViews[state.range(0)].centre;
  MprHost host;
  host.Thicken(state.range(0), state.range(1));
  host.Press(MouseTool::kMprPosition, centre);
  MeasureLatency(
      state,
      [&](int step) {
        host.Mouse(WM_MOUSEMOVE, centre.MovedBy({0, step * 94 % 400 - 200}));
      },
      kMoveInterval);
}

// Arguments: the view whose line is turned in the next view, the thickness in mm.
void TurnPlane(benchmark::State& state) {
  const auto around_pivot = [pivot =
                                 kViews[(state.range(0) + 1) % std::size(kViews)].centre](double radians) {
    return pivot.MovedBy((RealPoint{std::cos(radians), std::sin(radians)} * 200).Rounded());
  };
  MprHost host;
  host.Thicken(state.range(0), state.range(1));
  host.Press(MouseTool::kMprTurnLine, around_pivot(1));
  MeasureLatency(
      state, [&](int step) { host.Mouse(WM_MOUSEMOVE, around_pivot(1 + step)); }, kMoveInterval);
}

void NavigationPass(benchmark::State& state) {
  for (auto _ : state) {
    MprHost host;
    const Window navigation(OffScreen{{512, 512}}, {});
    const auto start = std::chrono::steady_clock::now();
    host.Post(Command::kOpenNavigation, 0, navigation.handle());
    host.Flush();
    state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
  }
}

void NothingToDo(benchmark::State& state) {
  MprHost host;
  MeasureLatency(
      state, [&](int) { host.Flush(); }, kMoveInterval);
}

void InMilliseconds(benchmark::internal::Benchmark* benchmark) {
  benchmark->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->Iterations(200);
}

BENCHMARK(NothingToDo)->Apply(InMilliseconds);
BENCHMARK(MovePlane)->ArgsProduct({{0, 1, 2}, {1, 20}})->Apply(InMilliseconds);
BENCHMARK(TurnPlane)->ArgsProduct({{0, 1, 2}, {1, 20}})->Apply(InMilliseconds);
BENCHMARK(NavigationPass)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(5);

}  // namespace
