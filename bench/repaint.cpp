// Repainting a full screen of cells, beside `memcpy` of its pixels; and a step of dragging a measurement.
#include <benchmark/benchmark.h>

#include <atomic>
#include <cstdlib>

#include "display/cells/matrix.h"
#include "display/measurement/measurement_set.h"

namespace {

using namespace NUV_image;
using namespace platform;

// Measures repainting a 2560 x 1600 screen of cells and resizing one ellipse among twenty.
// FillCell loads each cell with pixels, a shutter, notes and figures, so that Repaint has all of
// these to draw; Memcpy copies as many pixels for comparison. The `operator new` at the end
// replaces the one of the whole program and counts its calls, from which Repaint reports those
// made during its timed loop.
constexpr Size kScreen{2560, 1600};

std::atomic<std::int64_t> allocations;

void FillCell(TgbImageMatrixCell& cell) {
  const Rect rect = cell.GetRect();
  cell.SetImageIndex(0);
  TgbImageLayer& image = cell.EnsureLayer(kImageLayer);
  std::ranges::fill(image.PixelBuffers().AddPixelBuffer({}, rect.size())->GetPixels(), 100);
  image.Shutters().AddShutter(figure::Ellipse{rect});
  TgbImageLayer& texts = cell.EnsureLayer(kInformationLayer);
  for (int i = 0; i < 20; ++i) {
    iNOTE* note = texts.Notes().AddNote(Font({"Arial", -13}), u"Slice position -123.45");
    // Two columns of ten notes: even ones at x = -150 and odd ones at 150, with rows 30 apart from
    // y = -150 to 120.
    note->SetOffset({i % 2 * 300 - 150, i / 2 * 30 - 150});
    note->SetTransparent(true);
  }
  // Five figures in each of two nested boxes make ten shapes for each cell, whatever the layout.
  for (const int inset : {50, 100}) {
    const Rect box = rect.Inflated(-inset);
    const Point first{box.left, box.top}, last{box.right, box.bottom};
    const Figure figures[] = {figure::Line{first, last}, figure::Rectangle{box}, figure::Ellipse{box},
                              figure::Polyline{{first, box.centre(), {box.right, box.top}}},
                              figure::Arc{box, first, last}};
    for (const Figure& figure : figures) texts.Shapes().AddShape({0x00FFFF}, figure)->SetTransparent(true);
  }
}

void Memcpy(benchmark::State& state) {
  Bitmap from(kScreen), to(kScreen);
  for (auto _ : state) {
    // Nothing reads the copy, so without this call and ClobberMemory the compiler would be free to
    // drop it.
    benchmark::DoNotOptimize(
        std::memcpy(to.canvas().bytes().data(), from.bytes().data(), from.bytes().size()));
    benchmark::ClobberMemory();
  }
}
BENCHMARK(Memcpy)->Unit(benchmark::kMillisecond);

void Repaint(benchmark::State& state) {
  TgbImageMatrix matrix;
  matrix.SetFillColor(kWhite);
  matrix.SetLayout(state.range(), state.range(), Rect::At({}, kScreen));
  for (const auto& cell : matrix) FillCell(*cell);
  Bitmap screen(kScreen);
  // Drawn once before counting, so that whatever the first picture sets up is neither timed nor
  // counted.
  matrix.Draw(screen.canvas());
  const std::int64_t before = allocations;
  for (auto _ : state) matrix.Draw(screen.canvas());
  const std::int64_t made = allocations - before;
  // The total of all iterations, not a mean, so even a single allocation in a long run shows.
  state.counters["allocations"] = made;
}
BENCHMARK(Repaint)->Arg(1)->Arg(4)->Unit(benchmark::kMillisecond);

void DragEllipse(benchmark::State& state) {
  TgbImageLayer layer;
  layer.SetRect(Rect::At({}, kScreen));
  NUV_image_impl::TanMeasurementObjectSetImpl set;
  set.Attach(&layer.Notes(), &layer.Shapes());
  // Starts the ellipses 100 apart on one line, at x = 100, 200 and so on up to 2000.
  for (int i = 0; i < 20; ++i) set.Insert(0).Define(MeasurementType::kEllipse, {100.0 + 100 * i, 500});
  set.ActivateFirst();
  RealPoint cursor = set.Front().GetCentre() + RealPoint{30, 0}, step{1, 1};
  for (auto _ : state) {
    // The cursor has to be where the set finds something to hold, or the benchmark ends with an
    // error instead of timing calls that do nothing.
    if (!set.ResizeAt(cursor, step)) return state.SkipWithError("the drag lost its hold");
    cursor = cursor + step;
    // Turning the step round makes the cursor alternate between (30, 0) and (31, 1) from the
    // centre. The ellipse thus keeps its size over any number of iterations, and each step costs
    // about the same.
    step = step * -1;
  }
}
BENCHMARK(DragEllipse)->Unit(benchmark::kMillisecond);

}  // namespace

// Counts calls, whatever their size; Repaint takes the difference of two readings, so what was
// allocated earlier doesn't matter.
[[gnu::noinline]] void* operator new(std::size_t size) {
  ++allocations;
  void* memory = std::malloc(size);
  return memory ? memory : throw std::bad_alloc();
}
[[gnu::noinline]] void operator delete(void* memory) noexcept { std::free(memory); }
[[gnu::noinline]] void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }
