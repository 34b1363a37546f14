// Through the library, in a window of 1920 x 1080: from a posted command to the painted window.
#include "bench/latency.h"
#include "bench/phantom_series.h"
#include "tests/test_host.h"

namespace {

using namespace NUV_image;
using namespace platform;
using namespace std::chrono_literals;

// Measures the delay between a command and its painted result, and also loading, closing during a
// load, standing idle and a bare copy of the window. The benchmarks that use the library each make
// their own TestHost, load a generated series, attach, post commands and wait at the barrier.
// Scenes and changes are two tables, and the initialiser at the end registers a benchmark for each
// pair of them.
constexpr Size kScreen{1920, 1080};
constexpr char kCt[] = "--size 512 512 500";
constexpr char kCompressedCt[] = "--size 512 512 500 --noise 15 --lossless-jpeg";
constexpr char kRadiographs[] = "--size 3000 2500 20";

// With `is_loading` set, CommandToPicture doesn't wait for the images, so its commands compete
// with the loading. The `series` has to be one of the constants above, as the zoom compares its
// address.
struct Scene {
  const char* name;
  const char* series;
  int cells_a_side;
  bool is_loading = false;
};
constexpr Scene kScenes[] = {{"512x512/1x1", kCt, 1},
                             {"512x512_while_loading/1x1", kCompressedCt, 1, true},
                             {"512x512/4x4", kCt, 4},
                             {"3000x2500/1x1", kRadiographs, 1},
                             {"3000x2500/4x4", kRadiographs, 4}};

// From 0 up to `top` and down again.
int ToAndFro(int step, int top) { return std::abs((step + top) % (2 * top) - top); }

// The function makes the parameter of the command for each step, from the scene and the number of
// images at that moment. It is a plain pointer, so the lambdas in the table can't capture
// anything.
struct Change {
  const char* name;
  Command command;
  LParam (*lparam)(int step, const Scene& scene, int images);
};
constexpr Change kChanges[] = {
    {"page", Command::kShowImage,
     [](int step, const Scene& scene, int images) -> LParam {
       // The last page starts at images less cells: 500 - 16 = 484 for 4x4. One is added so that
       // step 0 already leaves image 0, which would otherwise be asked for again. There must be
       // more images than cells, since ToAndFro divides by twice this difference.
       return ToAndFro(step + 1, images - scene.cells_a_side * scene.cells_a_side);
     }},
    {"window", Command::kWindow,
     [](int step, const Scene&, int) -> LParam { return PackWords(400 + step, 40 + step); }},
    {"pan", Command::kPan,
     [](int step, const Scene&, int) -> LParam {
       // Steps 0 to 19 go one way and 20 to 39 the other, so the image is back in its place after
       // 40 and never drifts out of view.
       return step / 20 % 2 ? PackPoint({3, 2}) : PackPoint({-3, -2});
     }},
    {"zoom", Command::kZoom,
     [](int step, const Scene& scene, int) -> LParam {
       // Roughly the zoom at which the image fills the height of 1080: 1080 / 2500 is 0.43 and
       // 1080 / 512 is 2.1, shared among the cells of a column. The steps go from there to twice
       // as much and back.
       const double fitting = (scene.series == kRadiographs ? 0.43 : 2.1) / scene.cells_a_side;
       return ToFixedPoint(fitting * (1 + ToAndFro(step, 50) / 50.0));
     }},
};

void CommandToPicture(benchmark::State& state, const Scene& scene, const Change& change) {
  TestHost host(kScreen);
  if (!host.Load(PhantomFiles(scene.series))) return state.SkipWithError("not loaded");
  if (!scene.is_loading) host.AwaitAllImages();
  host.Attach();
  host.Post(Command::kSetLayout, 0, PackWords(scene.cells_a_side, scene.cells_a_side));
  host.Barrier();
  MeasureLatency(state, [&](int step) {
    host.Post(change.command, 0, change.lparam(step, scene, host.engine->GetImageCount()));
    host.Barrier();
  });
}

// A library that was just loaded has its components, its dictionary and its fonts still to read.
void LoadToFirstPicture(benchmark::State& state) {
  // Fetched before the loop, so that generating the series isn't part of any measurement.
  const auto& files = PhantomFiles(kCt);
  for (auto _ : state) {
    TestHost host(kScreen);
    const auto start = std::chrono::steady_clock::now();
    if (!host.Load(files) || !host.Attach()) return state.SkipWithError("not loaded");
    host.Barrier();
    // Timed by hand, so that making the host before and taking it down after don't count.
    state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
  }
}
BENCHMARK(LoadToFirstPicture)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(10);

void CloseInMidLoad(benchmark::State& state) {
  const auto& files = PhantomFiles(kCt);
  for (auto _ : state) {
    TestHost host(kScreen);
    if (!host.Load(files) || !host.Attach()) return state.SkipWithError("not loaded");
    // Leaves a long queue of commands, so that Close has to deal with pending work as well as with
    // the load.
    for (int i = 0; i < 1000; ++i) host.Post(Command::kTurnRight);
    // Gives the load and the commands a short while to get going; closing at once might find
    // nothing under way.
    PumpMessages(10ms);
    const auto start = std::chrono::steady_clock::now();
    host.engine->Close();
    state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
  }
}
BENCHMARK(CloseInMidLoad)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(10);

// Its processor time is that of all threads, for a second.
void Idle(benchmark::State& state) {
  TestHost host(kScreen);
  if (!host.Load(PhantomFiles(kCt)) || !host.Attach()) return state.SkipWithError("not loaded");
  host.AwaitAllImages();
  host.Barrier();
  // The wall time is a second by design; the processor time is the result to look at.
  for (auto _ : state) PumpMessages(1s);
}
BENCHMARK(Idle)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond)->Iterations(1);

// The yardstick: what it takes to copy one such picture.
void CopyOfTheWindow(benchmark::State& state) {
  Bitmap from(kScreen), to(kScreen);
  MeasureLatency(state, [&](int) { to.canvas().Draw(from.canvas()); });
}
BENCHMARK(CopyOfTheWindow)->Unit(benchmark::kMillisecond)->Iterations(300);

// The variable exists so that its initialiser runs before the benchmarks are started. Five scenes
// and four changes make 20 benchmarks, with names such as "512x512/4x4/zoom".
const bool kRegistered = [] {
  for (const Scene& scene : kScenes) {
    for (const Change& change : kChanges) {
      const std::string name = std::string(scene.name) + '/' + change.name;
      benchmark::RegisterBenchmark(name.c_str(), CommandToPicture, scene, change)
          ->MeasureProcessCPUTime()
          ->Unit(benchmark::kMillisecond)
          ->Iterations(300);
    }
  }
  return true;
}();

}  // namespace
