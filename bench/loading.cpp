// A CT series of 500 slices of 512 x 512 x 16 bits through the instance stack, beside DCMTK reading the same:
// plain, and as lossless JPEG with a scanner's noise.
#include <benchmark/benchmark.h>
#include <dcmtk/dcmimgle/dcmimage.h>
#include <dcmtk/dcmjpeg/djdecode.h>
#include <unistd.h>

#include "bench/phantom_series.h"
#include "stack/instance_stack.h"

namespace {

using namespace ndl;

// Loads a generated series into a new stack for each iteration and times one phase: the first
// image, the whole series, the last image while others are loading, or unloading halfway. `Series`
// turns the generated files into lists of names and frame numbers, and `Measure` runs an untimed
// preparation before the timed action. DCMTK reads the same files for comparison. `Measure` sets
// only the manual time, so each benchmark is registered through `InMilliseconds`.
constexpr std::int32_t kSlices = 500;
// 524,288 bytes, as a double so that the memory ratio is not cut to a whole number.
constexpr double kSliceBytes = 512 * 512 * 2;

constexpr char kPlain[] = "";
// The options are appended right behind the number of slices, hence the leading space.
constexpr char kCompressed[] = " --noise 15 --lossless-jpeg";
constexpr char kMultiFrame[] = " --multi-frame";
constexpr char kCompressedMultiFrame[] = " --noise 15 --lossless-jpeg --multi-frame";

ImageSetFiles Series(const std::string& kind = kPlain, std::int32_t slices = kSlices) {
  const std::vector<std::string>& paths = PhantomFiles("--size 512 512 " + std::to_string(slices) + kind);
  // With 500 slices there are either 500 names, each with frame 0, or one name 500 times with
  // frames 0 to 499. A series of a single slice gives the same lists either way.
  const bool multi_frame = paths.size() == 1;
  ImageSetFiles files;
  for (std::int32_t slice = 0; slice < slices; ++slice) {
    files.fileNames.push_back(paths.at(multi_frame ? 0 : slice));
    files.frameNumbers.push_back(multi_frame ? slice : 0);
  }
  return files;
}

bool Load(TanDICOMInstanceStack& stack, const ImageSetFiles& files) {
  // The process number keeps apart the names used by two runs at the same time.
  return stack.Load(files, "bench " + std::to_string(getpid()));
}

// Runs `before` and then `timed` on a new stack each time; both answer whether they went well.
void Measure(benchmark::State& state, auto before, auto timed) {
  for (auto _ : state) {
    // Destroyed at the end of each pass, after the time is taken, so clearing up isn't counted and
    // the next stack can use the same name.
    TanDICOMInstanceStack stack;
    const bool ready = before(stack);
    const auto start = std::chrono::steady_clock::now();
    if (!ready || !timed(stack)) return state.SkipWithError("not loaded");
    state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
  }
}

bool Nothing(TanDICOMInstanceStack&) { return true; }
auto LoadHalfOf(const char* kind) {
  return [=](TanDICOMInstanceStack& stack) {
    // The timed part starts once the first 250 images are there. The frames are let go again, as
    // only the answer is kept.
    return Load(stack, Series(kind)) && stack.AcquireFrames(0, kSlices / 2);
  };
}

double ResidentBytes() {
  std::uint64_t pages, resident;
  // The first number is the whole address space and is read only to get past it; the second is the
  // resident part, in pages.
  std::ifstream("/proc/self/statm") >> pages >> resident;
  return resident * getpagesize();
}

void FirstImage(benchmark::State& state, const char* kind) {
  // Listed before the measurement, so generating the files is never timed.
  const ImageSetFiles files = Series(kind);
  Measure(state, Nothing, [&](auto& stack) { return Load(stack, files) && stack.AcquireFrame(0); });
}

// The pool is a file that isn't mapped, so it is no part of the memory.
void WholeSeries(benchmark::State& state, const char* kind, std::int32_t slices) {
  const ImageSetFiles files = Series(kind, slices);
  const double memory_before = ResidentBytes();
  Measure(state, Nothing, [&](auto& stack) {
    if (!Load(stack, files)) return false;
    stack.WaitUntilIdle();
    // Taken when loading has ended but before the frames are acquired. For 500 slices the pixels
    // are 262,144,000 bytes, so growth by 26 MB shows as about 0.1. Each iteration overwrites the
    // value, and the last one is reported.
    state.counters["memory/pixels"] = (ResidentBytes() - memory_before) / (kSliceBytes * slices);
    return stack.AcquireFrames(0, stack.GetImageCount()) != nullptr;
  });
}

void WholeSeriesByDcmtk(benchmark::State& state, const char* kind) {
  // DCMTK can't decode the JPEG files until its decoders are registered.
  DJDecoderRegistration::registerCodecs();
  const ImageSetFiles files = Series(kind);
  std::vector<std::unique_ptr<DicomImage>> images;
  // The images stay alive through the timed part, as they would for a viewer, and are freed here,
  // before the clock starts.
  const auto forget = [&](auto&) { return images.clear(), true; };
  Measure(state, forget, [&](auto&) {
    return std::ranges::all_of(files.fileNames, [&](const std::string& name) {
      return images.emplace_back(std::make_unique<DicomImage>(name.c_str()))->getStatus() == EIS_Normal;
    });
  });
}

std::int32_t CountLoaded(const TanDICOMInstanceStack& stack) {
  std::int32_t count = 0;
  for (std::int32_t index = 0; index < kSlices; ++index)
    count += stack.GetImage(index).state() == ImageState::kLoaded;
  return count;
}

// The decodes include its own, and those that end before this thread has woken up.
void LastImageWhileBusy(benchmark::State& state, const char* kind) {
  // The sum over all iterations, which the library divides by their number.
  benchmark::Counter& decodes = state.counters["decodes"] = {0, benchmark::Counter::kAvgIterations};
  Measure(state, LoadHalfOf(kind), [&](auto& stack) {
    // Subtracting the count before and adding the one after leaves the difference: 260 and then
    // 263 loaded adds 3.
    decodes.value -= CountLoaded(stack);
    const FrameHandle last = stack.AcquireFrame(kSlices - 1);
    decodes.value += CountLoaded(stack);
    return last != nullptr;
  });
}

void UnloadInMidLoad(benchmark::State& state, const char* kind) {
  // `Unload` is followed by `true` because `Measure` expects an answer from every action.
  Measure(state, LoadHalfOf(kind), [](auto& stack) { return stack.Unload(), true; });
}

void InMilliseconds(benchmark::internal::Benchmark* run) {
  run->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(5);
}

BENCHMARK_CAPTURE(FirstImage, plain, kPlain)->Apply(InMilliseconds);
BENCHMARK_CAPTURE(FirstImage, compressed, kCompressed)->Apply(InMilliseconds);
BENCHMARK_CAPTURE(WholeSeries, plain, kPlain, kSlices)->Apply(InMilliseconds);
BENCHMARK_CAPTURE(WholeSeries, compressed, kCompressed, kSlices)->Apply(InMilliseconds);
BENCHMARK_CAPTURE(WholeSeriesByDcmtk, plain, kPlain)->Apply(InMilliseconds);
BENCHMARK_CAPTURE(WholeSeriesByDcmtk, compressed, kCompressed)->Apply(InMilliseconds);
BENCHMARK_CAPTURE(LastImageWhileBusy, plain, kPlain)->Apply(InMilliseconds);
BENCHMARK_CAPTURE(LastImageWhileBusy, compressed, kCompressed)->Apply(InMilliseconds);
BENCHMARK_CAPTURE(UnloadInMidLoad, plain, kPlain)->Apply(InMilliseconds);
BENCHMARK_CAPTURE(UnloadInMidLoad, compressed, kCompressed)->Apply(InMilliseconds);
// With 100 and 400 frames in one file, the two rows show whether the time per frame grows with the
// file.
BENCHMARK_CAPTURE(WholeSeries, 100_frames_in_one_file, kMultiFrame, 100)->Apply(InMilliseconds);
BENCHMARK_CAPTURE(WholeSeries, 400_frames_in_one_file, kMultiFrame, 400)->Apply(InMilliseconds);
BENCHMARK_CAPTURE(WholeSeries, compressed_in_one_file, kCompressedMultiFrame, kSlices)->Apply(InMilliseconds);

}  // namespace
