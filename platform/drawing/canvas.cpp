/*
 * Draws into borrowed pixel memory and cuts each operation down to what may be written. Fills and
 * pictures go through `ForEachRun`, which limits the target to the clip rectangle and the region,
 * if one is set, and hands out runs of bytes that each lie in one row. The helpers above the
 * class's methods rely on this and check no bounds. `Within` returns narrowed copies that write to
 * the same pixels.
 */
#include "platform/drawing/canvas.h"

#include <functional>

#include "platform/drawing/region.h"

namespace platform {
namespace {

void FillRun(MutableBytes run, Pixel pixel) {
  if (pixel[0] == pixel[1] && pixel[1] == pixel[2]) {
    std::memset(run.data(), pixel[0], run.size());
    return;
  }
  // The filled part doubles with each copy, and the last copy is cut to fit: a run of 15 bytes is
  // filled up to 3, 6, 12 and then 15.
  std::ranges::copy(pixel, run.begin());
  for (std::size_t done = pixel.size(); done < run.size(); done *= 2) {
    std::memcpy(&run[done], run.data(), std::min(done, run.size() - done));
  }
}

template <typename Combine>
void CombineRun(const std::uint8_t* source, MutableBytes run, std::optional<Color> key, Combine combine) {
  if (!key) {
    std::transform(run.begin(), run.end(), source, run.begin(), combine);
    return;
  }
  // The key is compared with the combined pixel, not with the source, and a match leaves the
  // target as it was. This needs whole pixels, so the bytewise path above can't serve.
  const Pixel left_out = PixelOf(*key);
  for (std::size_t at = 0; at < run.size(); at += Canvas::kPixelSize) {
    Pixel outcome;
    for (std::size_t i = 0; i < outcome.size(); ++i) outcome[i] = combine(run[at + i], source[at + i]);
    if (outcome != left_out) std::ranges::copy(outcome, &run[at]);
  }
}

void DrawRun(const std::uint8_t* source, MutableBytes run, RasterOp op, std::optional<Color> key) {
  if (op == RasterOp::kAnd) return CombineRun(source, run, key, std::bit_and());
  if (op == RasterOp::kOr) return CombineRun(source, run, key, std::bit_or());
  // Here the outcome is the source pixel itself, so source pixels in the key colour are skipped.
  if (key) return CombineRun(source, run, key, [](std::uint8_t, std::uint8_t fresh) { return fresh; });
  std::memcpy(run.data(), source, run.size());
}

}  // namespace

Canvas::Canvas(MutableBytes pixels, Size size, RowOrder order) {
  if (size.IsEmpty() || pixels.size() < ByteCount(size)) return;
  pixels_ = pixels.first(ByteCount(size));
  size_ = size;
  const auto stride = static_cast<std::ptrdiff_t>(Stride(size.width));
  row_step_ = order == RowOrder::kTopDown ? stride : -stride;
  // Bottom-up, the top row is the last in memory and the step is negative: with four rows of 12
  // bytes it starts at byte 36, and row 3 at byte 0.
  top_row_ = order == RowOrder::kTopDown ? pixels_.data() : &pixels_[pixels_.size() - stride];
  clip_ = bounds();
}

Color Canvas::At(Point p) const {
  const std::uint8_t* pixel = Address(p);
  return MakeColor(pixel[2], pixel[1], pixel[0]);
}

Canvas Canvas::Within(const Rect& rect) const {
  Canvas narrowed = *this;
  // Intersecting means that nested calls can only shrink the clip.
  narrowed.clip_ = clip_.Intersection(rect);
  return narrowed;
}

Canvas Canvas::Within(const Region& region) const {
  Canvas narrowed = *this;
  // Replaces an earlier region instead of intersecting with it. Only the address is kept, so the
  // region must outlive the narrowed canvas.
  narrowed.region_ = &region;
  return narrowed;
}

// Hands out each stretch of a row that lies in `rect` and may be written: its first pixel and its bytes.
template <typename Visit>
void Canvas::ForEachRun(const Rect& rect, Visit visit) const {
  const Rect area = clip_.Intersection(rect);
  const auto visit_span = [&](Span span) {
    // `Rows` is given just the top and bottom, so the sides are cut here: a span from 2 to 9 in an
    // area from 5 to 20 leaves 5 to 9.
    const std::int32_t left = std::max(span.left, area.left), right = std::min(span.right, area.right);
    if (left >= right) return;
    const Point first{left, span.y};
    visit(first, MutableBytes(Address(first), Address({right, span.y})));
  };
  if (region_) {
    for (const Span& span : region_->Rows(area.top, area.bottom)) visit_span(span);
  } else {
    for (std::int32_t y = area.top; y < area.bottom; ++y) visit_span({y, area.left, area.right});
  }
}

void Canvas::Fill(const Rect& rect, Color color) const {
  const Pixel pixel = PixelOf(color);
  if (rect.width() == 1) {  // a gap or a line, whose rows are too short for a call each
    return ForEachRun(rect,
                      [pixel](Point, MutableBytes run) { std::memcpy(run.data(), &pixel, kPixelSize); });
  }
  ForEachRun(rect, [pixel](Point, MutableBytes run) { FillRun(run, pixel); });
}

void Canvas::Stamp(Point origin, std::span<const Point> dots, const Rect& extent, Color color) const {
  const Rect place = extent.MovedBy(origin), shown = clip_.Intersection(place);
  if (shown.IsEmpty()) return;
  // The quick loop below doesn't test its dots. It needs the whole extent in view, no region, and
  // an `extent` that encloses every dot.
  if (region_ || shown != place) {
    for (const Point dot : dots) Plot(origin.MovedBy(dot), color);
    return;
  }
  const Canvas copy = *this;  // which no pixel can overwrite, and so stays in registers
  const Pixel pixel = PixelOf(color);
  for (const Point dot : dots)
    std::memcpy(copy.Address({origin.x + dot.x, origin.y + dot.y}), pixel.data(), kPixelSize);
}

void Canvas::Draw(const Canvas& picture, Point corner, RasterOp op, std::optional<Color> key) const {
  ForEachRun(Rect::At(corner, picture.size()), [&](Point first, MutableBytes run) {
    // `first` is already clipped, so taking off the corner finds its source pixel: with the corner
    // at x = -3, a run that starts at 0 reads from column 3.
    DrawRun(picture.Address({first.x - corner.x, first.y - corner.y}), run, op, key);
  });
}

}  // namespace platform
