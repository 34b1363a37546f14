// Through the library, a volume of 512 x 512 x 300 in a window of 1920 x 1080: from the mouse to the painted
// window, and from the request for a new stack to its status file.
#include <cmath>

#include "bench/latency.h"
#include "bench/phantom_series.h"
#include "include/engine/records.h"
#include "include/engine/reslice_records.h"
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

// Does that, and waits until the engine has painted over a mark in the window's corner. A listener
// that was held up may pass a move over, so it is done again now and then.
template <typename Action>
void UntilPainted(const Window& window, Action action) {
  PaintWindow(window.handle(), [](const Canvas& canvas) { canvas.Fill({0, 0, 1, 1}, kRed); });
  constexpr int kLooksPerAction = 10000;
  bool marked = true;
  for (int looks = 0; marked; ++looks) {
    if (looks % kLooksPerAction == 0) action();
    std::this_thread::sleep_for(50us);
    PumpMessages();
    PaintWindow(window.handle(), [&](const Canvas& canvas) { marked = canvas.At({}) == kRed; });
  }
}

struct MprHost : TestHost {
  MprHost() : TestHost({1920, 1080}) {
    if (!Load(PhantomFiles(kSeries))) throw std::runtime_error("not loaded");
    AwaitAllImages();
    Attach();
    Post(Command::kMprMode, 0, true);
    Post(Command::kMprSlabMean, 0, window.handle());
    Flush();
  }

  // Until the engine has nothing left to do.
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
  void DragTo(Point point) {
    UntilPainted(window, [&] { Post(WM_MOUSEMOVE, kLeftButton, PackPoint(point)); });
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
    DragTo(end);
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
        host.DragTo(centre.MovedBy({0, step * 94 % 400 - 199}));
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
      state, [&](int step) { host.DragTo(around_pivot(2 + step)); }, kMoveInterval);
}

void NavigationPass(benchmark::State& state) {
  for (auto _ : state) {
    MprHost host;
    const Window navigation(OffScreen{{512, 512}}, {});
    const auto start = std::chrono::steady_clock::now();
    UntilPainted(navigation, [&] { host.Post(Command::kOpenNavigation, 0, navigation.handle()); });
    state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
  }
}

// Argument: whether the axial plane is turned first.
void NewStack(benchmark::State& state) {
  constexpr StackCreationRequest kRequest{
      .first_extent = 50, .second_extent = 50, .spacing = 1, .count = 101};
  MprHost host;
  if (state.range(0)) {
    host.Thicken(0, 1);  // only a line that shows can be gripped
    host.Press(MouseTool::kMprTurnLine, kViews[1].centre.MovedBy({200, 0}));
    std::this_thread::sleep_for(kMoveInterval);
    host.DragTo(kViews[1].centre.MovedBy({200, 100}));
  }
  for (auto _ : state) {
    const ScratchFolder folder;
    const std::string request = std::string(AsChars(BytesOf(kRequest))) + folder.path() + '\0';
    const CopyData data{static_cast<std::uint32_t>(Record::kStackCreation), AsBytes(request)};
    host.engine->HandleCopyData(WM_COPYDATA, 0, &data);
    host.Flush();
    if (folder.Read("success").empty()) return state.SkipWithError("not created");
    state.counters["slice_bytes"] = folder.Read("00000000").size();
  }
  state.SetItemsProcessed(state.iterations() * kRequest.count);
}

// The yardstick: the window is painted, and nothing is rendered.
void Repaint(benchmark::State& state) {
  MprHost host;
  const auto repaint = [&](int) { UntilPainted(host.window, [&] { host.Post(Command::kMprFusionTool); }); };
  MeasureLatency(state, repaint, kMoveInterval);
}

void InMilliseconds(benchmark::internal::Benchmark* benchmark) {
  benchmark->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->Iterations(200);
}

BENCHMARK(Repaint)->Apply(InMilliseconds);
BENCHMARK(MovePlane)->ArgsProduct({{0, 1, 2}, {1, 20}})->Apply(InMilliseconds);
BENCHMARK(TurnPlane)->ArgsProduct({{0, 1, 2}, {1, 20}})->Apply(InMilliseconds);
BENCHMARK(NewStack)->DenseRange(0, 1)->UseRealTime()->Unit(benchmark::kMillisecond)->Iterations(5);
BENCHMARK(NavigationPass)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(5);

}  // namespace
