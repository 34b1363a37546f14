// The planes of a volume of 512 x 512 x 300 x 16 bits, beside reading the volume once.
#include <benchmark/benchmark.h>

#include <numeric>
#include <random>
#include <vector>

#include "mpr/operations_clients.h"

namespace {

using namespace components;

// Times the computing of planes through a generated volume, straight ones in MovePlane and oblique
// ones in Turn, with a sum over all voxels for comparison. The volume is made at first use and
// shared by all benchmarks. Each client is created and given the volume once; the loops then set a
// plane and compute it, in that order. The planes are written to one shared buffer, so these
// benchmarks must not run at the same time.
constexpr std::int32_t kSide = 512, kSlices = 300;
constexpr double kSpacing = 0.7;
constexpr std::int32_t kProjections = 12;

// The table points into the storage of the frames, so a copy would still point to the original's
// pixels, and a frame must not be resized once it is in the table. The generator has its default
// seed, so each run gets the same volume.
struct Series {
  Series() {
    std::minstd_rand random;
    for (auto& frame : frames) {
      frame.resize(kSide * kSide);
      // The generator's numbers are unsigned, so the subtraction can wrap; storing in 16 bits
      // brings back the negative value. A remainder of 0 becomes -1024 and 4095 becomes 3071.
      std::ranges::generate(frame, [&] { return random() % 4096 - 1024; });
      table.push_back(frame.data());
    }
  }
  // Makes 300 empty frames, which the constructor then fills; the number is a count here, not an
  // element.
  std::vector<std::vector<std::int16_t>> frames{kSlices};
  std::vector<const void*> table;
};

const Series& TheSeries() {
  static const Series series;
  return series;
}

VolumeDescription Describe(SlabMode mode) {
  return {TheSeries().table.data(), mode, kSide, kSide, kSlices, 1, 16, true, kSpacing, kSpacing, 1};
}

std::vector<std::uint16_t> output(4 * kSide * kSide);

void ReadVolume(benchmark::State& state) {
  const Series& series = TheSeries();
  for (auto _ : state) {
    for (const auto& frame : series.frames) benchmark::DoNotOptimize(std::reduce(frame.begin(), frame.end()));
  }
}

// Arguments: the view, the thickness in mm. The plane moves, so that it isn't found in a cache.
void MovePlane(benchmark::State& state) {
  NUV_image::TgbComMPROperationsClient client;
  client.Create();
  IMprOperations& mpr = *client.GetInterfaceA();
  mpr.SetVolume(Describe(SlabMode::kMean));
  IMprOperations::Outputs outputs = {};
  // Just the view under test gets a buffer; the other entries stay null.
  outputs[state.range(0)] = output.data();
  std::int32_t move = 0;
  for (auto _ : state) {
    // Positions run from -125 to 124: 47 gives -78, 94 gives -31, and 282 wraps to 32 and gives
    // -93. As 47 and 250 share no factor, 250 different positions pass before one returns.
    const Slab slab = {(move += 47) % 250 - 125.0, 1.0 * state.range(1)};
    mpr.SetPlanes(slab, slab, slab);
    mpr.ComputePass(outputs, 0);
  }
}

// Each round turns `plane` on by `degrees`, so many times.
void Turn(benchmark::State& state, SlabMode mode, ObliquePlane plane, double degrees, std::int32_t times) {
  NUV_image::TgbComObliqueOperationsClient client;
  client.Create();
  IObliqueOperations& oblique = *client.GetOperationsInterface();
  oblique.SetVolume(Describe(mode));
  for (auto _ : state) {
    // The angle carries on from one iteration to the next and isn't reset.
    for (std::int32_t turn = 0; turn < times; ++turn, plane.degrees += degrees) {
      oblique.SetPlane(plane);
      oblique.ComputePass(output.data(), 0);
    }
  }
}

// Arguments: the axis, the thickness in mm.
void TurnPlane(benchmark::State& state) {
  const auto axis = static_cast<std::uint8_t>(state.range(0));
  // Starts at 10 degrees and goes on to 47 and 84. As 37 shares no factor with 360, it takes 360
  // turns to come back to the same direction.
  Turn(state, SlabMode::kMean, {axis, axis == 2, 10, {0, 1.0 * state.range(1)}}, 37, 1);
}

void NavigationPass(benchmark::State& state) {
  // Twelve projections 30 degrees apart, so one iteration is a full turn. The slab is 512 * 0.7 =
  // 358.4 thick, the whole side of the volume.
  Turn(state, SlabMode::kMaximum, {2, 1, 0, {0, kSide * kSpacing}}, 360 / kProjections, kProjections);
}

void InMilliseconds(benchmark::internal::Benchmark* benchmark) {
  benchmark->Unit(benchmark::kMillisecond)->UseRealTime()->MeasureProcessCPUTime();
}

BENCHMARK(ReadVolume)->Apply(InMilliseconds);
BENCHMARK(MovePlane)->ArgsProduct({{0, 1, 2}, {1, 20}})->Apply(InMilliseconds);
BENCHMARK(TurnPlane)->ArgsProduct({{0, 1, 2}, {1, 20}})->Apply(InMilliseconds);
BENCHMARK(NavigationPass)->Apply(InMilliseconds);

}  // namespace
