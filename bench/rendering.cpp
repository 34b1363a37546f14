// One step of a drag, from the post to the worker until all cells have their new picture, beside DCMTK's
// windowing and scaling to the same size. "allocated" is the bytes that a step takes from `new`.
#include <benchmark/benchmark.h>
#include <dcmtk/dcmimgle/dcmimage.h>

#include <atomic>
#include <cstdlib>
#include <fstream>

#include "tests/dcmtk_frames.h"
#include "tests/image_files.h"
#include "tests/rendering.h"

namespace {

using namespace NUV_image;
using namespace NUV_image::view_change;
using platform::Size;

// Times one step of a drag that changes the window, position or zoom of a grid of cells, and DCMTK
// scaling and windowing the same generated picture. Both Step and Dcmtk write that picture to a
// scratch folder as a DICOM file and load it from there. The `operator new` at the end replaces
// the one of the whole program and adds the size of each request to this counter; Step sets it to
// zero after its warm-up and reports the mean for an iteration. It is atomic because several
// threads can allocate at once.
std::atomic<std::uint64_t> allocated = 0;

struct Scene {
  Size image;
  Size cell;
  Size grid;
};
constexpr Scene kFourSlices{{512, 512}, {640, 512}, {2, 2}};
constexpr Scene kRadiograph{{3000, 2500}, {1280, 1024}, {1, 1}};
constexpr Scene kMammograms{{3328, 4096}, {480, 540}, {4, 2}};

// The pixel data is the file's last element: its one value gives way to those of a whole picture.
std::string WriteImage(const ScratchFolder& folder, Size size) {
  const std::string name = WriteDicomFile(folder, "image", GreyImage(size.width, size.height, "0"));
  const std::vector<std::uint8_t> pixels = dcmtk_frames::Picture(size.width, size.height, 1, 12).pixels;
  const std::uint32_t length = pixels.size();
  std::fstream file(name, std::ios::in | std::ios::out | std::ios::binary);
  // Goes back six bytes from the end, over the 2 bytes of the single value and the 4 bytes of its
  // length. The new length then replaces the old one in place, and the pixels overwrite the value
  // and run on past the old end of the file.
  file.seekp(-std::streamoff{sizeof(length) + sizeof(std::uint16_t)}, std::ios::end);
  file.write(reinterpret_cast<const char*>(&length), sizeof(length)) << platform::AsChars(pixels);
  return name;
}

// `step` counts to 40 and back, and gets the zoom at which the image fits.
using Drag = ViewChange (*)(int step, double fit);
ViewChange Windowing(int step, double) { return Window{{2000.0 + step, 2048}}; }
// Moves along a diagonal from (-20, 20) at step 0 to (20, -20) at step 40.
ViewChange Panning(int step, double) { return Pan{{step - 20, 20 - step}}; }
// From 0.9 times the fitting zoom at step 0 to 1.7 times at step 40, so the drag covers pictures
// smaller and larger than the cell.
ViewChange Zooming(int step, double fit) { return Zoom{fit * (0.9 + step / 50.0)}; }

void Step(benchmark::State& state, Scene scene, Drag drag, double rotation = 0, double sharpening = 0,
          bool with_overlays = false) {
  const ScratchFolder folder;
  const std::size_t count = scene.grid.Area();
  // All cells show the same file: the list repeats one path `count` times, beside as many zeros.
  Rendering rendering({std::vector(count, WriteImage(folder, scene.image)), std::vector<std::int32_t>(count)},
                      scene.cell, scene.grid);
  rendering.module().SetDrawOptionA(true);
  rendering.module().SetSharpening(sharpening);
  rendering.Run<OperationKind::kDisplayedArea>();
  rendering.Draw(Rotation{rotation});
  // Read once, before the drag changes the zoom, so that the zooms of all steps relate to the same
  // starting value.
  const double fit = rendering.image().GetZoom();
  int n = 0;
  const auto step = [&] {
    // As n goes from 0 to 79 the step falls from 40 to 0 and rises to 39, and n = 80 gives 40
    // again. Neighbouring steps differ by one, so no step asks for the picture that is already
    // there.
    return rendering.Draw(drag(std::abs(n++ % 80 - 40), fit)) &&
           (!with_overlays || rendering.Run<OperationKind::kOverlay>());
  };
  while (n < 80) step();

  // The 80 steps before this are one full round of the drag, so what is allocated just once, at
  // first use, stays out of the count.
  allocated = 0;
  for (auto _ : state) {
    if (!step()) state.SkipWithError("Not drawn.");
  }
  state.counters["allocated"] = benchmark::Counter(allocated, benchmark::Counter::kAvgIterations);
}

// Scales first, which leaves it fewer pixels to window.
void Dcmtk(benchmark::State& state, Scene scene, double fill = 1) {
  const ScratchFolder folder;
  OFLog::configure(OFLogger::ERROR_LOG_LEVEL);
  const DicomImage image(WriteImage(folder, scene.image).c_str());
  // The height leads and the width follows from the shape of the image, rounded down: the
  // radiograph gets 1024 rows and 1024 * 3000 / 2500 = 1228 columns, which fits the cell's 1280. A
  // fill of 0.9 makes 460 of 512 rows.
  const unsigned long height = fill * scene.cell.height,
                      width = height * scene.image.width / scene.image.height;
  int n = 0;
  for (auto _ : state) {
    for (int cell = 0; cell < scene.grid.Area(); ++cell) {
      // DCMTK hands over a new image that the caller must delete. The output data belongs to that
      // image and goes with it.
      const std::unique_ptr<DicomImage> scaled(image.createScaledImage(width, height, /*interpolate=*/1));
      // The counter runs on over cells and iterations, so the width of the window changes from one
      // picture to the next, between 2000 and 2039.
      if (!scaled->setWindow(2048, 2000 + n++ % 40) || !scaled->getOutputData(8))
        state.SkipWithError("Failed.");
    }
  }
}

void InMilliseconds(benchmark::internal::Benchmark* run) {
  run->Unit(benchmark::kMillisecond)->UseRealTime();
}

BENCHMARK_CAPTURE(Dcmtk, four_slices, kFourSlices)->Apply(InMilliseconds);
BENCHMARK_CAPTURE(Step, four_slices_window, kFourSlices, Windowing)->Apply(InMilliseconds);
BENCHMARK_CAPTURE(Step, four_slices_pan, kFourSlices, Panning)->Apply(InMilliseconds);
BENCHMARK_CAPTURE(Dcmtk, four_slices_zoomed, kFourSlices, 0.9)->Apply(InMilliseconds);
BENCHMARK_CAPTURE(Step, four_slices_zoom, kFourSlices, Zooming)->Apply(InMilliseconds);
BENCHMARK_CAPTURE(Dcmtk, radiograph, kRadiograph)->Apply(InMilliseconds);
BENCHMARK_CAPTURE(Step, radiograph_window, kRadiograph, Windowing)->Apply(InMilliseconds);
BENCHMARK_CAPTURE(Step, radiograph_pan, kRadiograph, Panning)->Apply(InMilliseconds);
BENCHMARK_CAPTURE(Step, radiograph_zoom, kRadiograph, Zooming)->Apply(InMilliseconds);
BENCHMARK_CAPTURE(Step, radiograph_zoom_turned, kRadiograph, Zooming, 90)->Apply(InMilliseconds);
BENCHMARK_CAPTURE(Step, radiograph_window_sharpened, kRadiograph, Windowing, 0, 2)->Apply(InMilliseconds);
BENCHMARK_CAPTURE(Step, mammograms_window, kMammograms, Windowing)->Apply(InMilliseconds);
BENCHMARK_CAPTURE(Step, mammograms_window_overlays, kMammograms, Windowing, 0, 0, true)
    ->Apply(InMilliseconds);

}  // namespace

// Adds up what is requested and takes nothing off on release, so the counter is a total, not the
// memory in use. The default array form calls this one and is counted too; requests for extended
// alignment go elsewhere and are not.
[[gnu::noinline]] void* operator new(std::size_t size) {
  allocated += size;
  if (void* memory = std::malloc(size)) return memory;
  throw std::bad_alloc();
}
// Has to match the `new` above: memory that came from malloc must go back through free.
[[gnu::noinline]] void operator delete(void* memory) noexcept { std::free(memory); }
[[gnu::noinline]] void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }
