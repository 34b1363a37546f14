/*
 * Keeps measurements on the same anatomy while the picture under them is zoomed, moved or turned,
 * and writes their texts. Figures live in window pixels, and `map_`, the way the picture was last
 * drawn, links them to it. FollowPicture therefore has to come before the first AddMeasurement and
 * before any text. For a text, a figure goes from the window to the picture and then to the rows
 * in memory, which count from the other end.
 */
#include "display/measurement/measured_view.h"

#include "display/cells/cell.h"

namespace NUV_image {
namespace {

using platform::Point;
using platform::RealPoint;
using platform::RealRect;
using platform::Rect;

// At zoom 1 every outline runs exactly through the centres of pixels. This much decides which side has them,
// whatever the rounding of all the zooms and turns that a figure has been through.
constexpr RealPoint kTieBreak{1e-6, 1e-6};
// Pixel 3 reaches from 3 to 4 in the picture, and its centre is at 3.5.
constexpr RealPoint kHalfPixel{0.5, 0.5};

bool IsAreaKind(MeasurementKind kind) {
  return kind == MeasurementKind::kEllipse || kind == MeasurementKind::kRectangle ||
         kind == MeasurementKind::kPolygon;
}

// A box of the picture, with its rows counted as in memory.
RealRect InMemory(const RealRect& box, std::int32_t rows) {
  // The tie-break comes off before the rows are turned over. So a centre on the left or top edge
  // is inside, and one on the right or bottom edge is outside. With 10 rows, y from 2.5 to 5.5
  // becomes a trace more than 4.5 to 7.5, which gives memory rows 5, 6 and 7.
  const auto [left, top] = RealPoint{box.left, box.top} - kTieBreak;
  const auto [right, bottom] = RealPoint{box.right, box.bottom} - kTieBreak;
  return {left, rows - bottom, right, rows - top};
}

// The pixels whose centres lie in the box.
Rect PixelsIn(const RealRect& box) {
  // The end is exclusive: edges at 2.3 and 5.4 give 2 and 5, so pixels 2 to 4.
  const Point first = RealPoint{box.left, box.top}.Rounded(),
              end = RealPoint{box.right, box.bottom}.Rounded();
  return {first.x, first.y, end.x, end.y};
}

}  // namespace

// The component asks only about the active measurement.
MeasuredView::MeasuredView()
    : measurements_([this](double, double) {
        // The offered width and height go unused, as the bounds tell them too. Without an active
        // measurement within reach the index is -1, and `At` throws.
        return FormatMeasurementText(measurements_.At(measurements_.GetActiveIndex()));
      }) {}

void MeasuredView::FollowPicture(TgbImageMatrixCell& cell, const PictureMap& map,
                                 const platform::Font& font) {
  ReleaseMeasurementLayer(cell);
  // The first time, the new map also serves as the old one, so nothing moves. Map and font are
  // stored even for an empty set, because AddMeasurement needs them.
  const PictureMap before = std::exchange(map_, map).value_or(map);
  font_ = font;
  if (measurements_.IsEmpty()) return;

  // What becomes of one window pixel along each axis, by way of the picture: from zoom 1 to zoom 2
  // without a turn, (1, 0) becomes (2, 0).
  const platform::LinearMap change{map.steps(before.StepInPicture({1, 0})),
                                   map.steps(before.StepInPicture({0, 1}))};
  for (const auto& measurement : measurements_) {
    const RealPoint centre = measurement->GetCentre();
    // The second argument is the way of the centre, which goes to where its spot in the picture is
    // now drawn.
    measurement->Transform(change, map.ToWindow(before.ToPicture(centre)) - centre);
  }
  measurements_.SetAllFonts(font);
  AttachTo(cell);
}

void MeasuredView::AttachTo(TgbImageMatrixCell& cell) {
  TgbImageLayer& layer = cell.EnsureLayer(kMeasurementLayer);
  measurements_.Desk().SetRect(cell.GetRect());
  measurements_.Attach(&layer.Notes(), &layer.Shapes());
}

Measurement* MeasuredView::AddMeasurement(TgbImageMatrixCell& cell, MeasurementType type, RealPoint at) {
  if (!map_) return nullptr;
  measurements_.DeactivateActive();
  // Before the insertion, since a new measurement gets the lists that the set holds at that
  // moment.
  AttachTo(cell);
  Measurement& made = measurements_.Insert(0);
  if (!made.Define(type, at)) {
    measurements_.Erase(0);
    return nullptr;
  }
  made.SetFont(font_);
  measurements_.ActivateFirst();
  // Needs the activation above, because it looks for the active measurement.
  UpdatePixelValueMeasurement();
  return &made;
}

void MeasuredView::UpdatePixelValueMeasurement() {
  Measurement* active = measurements_.Active();
  if (active && active->GetKind() == MeasurementKind::kPoint) active->SetText(DescribePixel(*active));
}

void MeasuredView::UpdatePixelValueTexts() {
  for (const auto& one : measurements_) {
    if (one->GetKind() == MeasurementKind::kPoint) one->SetText(DescribePixel(*one));
  }
}

void MeasuredView::UpdateLengthMeasurementTexts() {
  for (const auto& one : measurements_) {
    if (one->GetKind() == MeasurementKind::kLine) one->Describe(FormatMeasurementText(*one));
  }
}

void MeasuredView::UpdateAreaMeasurementTexts() {
  for (const auto& one : measurements_) {
    if (IsAreaKind(one->GetKind())) one->Describe(FormatMeasurementText(*one));
  }
}

RealRect MeasuredView::BoundsInPicture(const Measurement& measurement) const {
  const RealRect box = measurement.GetBounds();
  // A turned or mirrored map can swap the corners, hence the sorting below.
  const RealPoint one = map_->ToPicture({box.left, box.top}),
                  other = map_->ToPicture({box.right, box.bottom});
  return {std::min(one.x, other.x), std::min(one.y, other.y), std::max(one.x, other.x),
          std::max(one.y, other.y)};
}

MeasurementFormat MeasuredView::FormatMeasurementText(const Measurement& measurement) const {
  const PixelScale scale = ScaleOf(measurement.GetKind(), BoundsInPicture(measurement));
  const auto length_of = [&](RealPoint in_window) {
    // After a quarter turn, a horizontal window step runs down a column and takes the row's size.
    // At zoom 2 with pixels of 0.5, one window pixel measures 0.25.
    const RealPoint step = map_->StepInPicture(in_window);
    return std::hypot(step.x * scale.size.x, step.y * scale.size.y);
  };
  MeasurementFormat format{{length_of({1, 0}), length_of({0, 1})}, scale.format};
  if (!IsAreaKind(measurement.GetKind()) || scale.is_finished) return format;

  // Squares the unit, so a format for areas has to end with it.
  format.text += u'²';
  const Samples samples = LendSamples();
  if (samples.layout.samples_per_pixel != 1) return format;
  const std::u16string statistics = DescribeRegion(measurement, samples);
  format.text = u"Area:" + format.text + (statistics.empty() ? u"" : u",\n") + statistics;
  return format;
}

std::u16string MeasuredView::DescribeRegion(const Measurement& area, const Samples& samples) const {
  if (!samples.statistics || !samples.statistics->SetImage(samples.pixels, samples.layout, samples.meaning)) {
    return {};
  }
  const std::int32_t rows = samples.layout.size.height;
  // A polygon is cut along whole rows, and its crossings lose their fractions.
  std::vector<RealPoint> vertices;
  for (const RealPoint& point : area.GetPoints()) {
    // The half makes dropped fractions work like rounding: a crossing at x 2.5 ends just below 3
    // and gives pixel 2, as in PixelsIn. With 10 rows, y 2.5 becomes 7, the memory row whose
    // centre lies there.
    const auto [x, y] = map_->ToPicture(point) + kHalfPixel - kTieBreak;
    vertices.push_back({x, rows - y});
  }
  const RealRect box = InMemory(BoundsInPicture(area), rows);
  // Only pixels of the image are read, but the box goes along uncut. The cast needs both
  // enumerations to number the area kinds alike.
  samples.statistics->Compute(PixelsIn(box).Intersection(Rect::At({}, samples.layout.size)),
                              static_cast<RegionKind>(area.GetKind()), box, vertices);
  return samples.statistics->GetText();
}

std::u16string MeasuredView::DescribePixel(const Measurement& point) const {
  const Samples samples = LendSamples();
  if (!samples.statistics || !samples.statistics->SetImage(samples.pixels, samples.layout, samples.meaning)) {
    return {};
  }
  const Point pixel = (map_->ToPicture(point.GetCentre()) - kHalfPixel + kTieBreak).Rounded();
  // In 64 bits, so that a point far outside the picture can't overflow the subtraction. With 10
  // rows, picture row 2 is memory row 7.
  const std::int64_t last_row = samples.layout.size.height - 1;
  samples.statistics->PixelValueText({pixel.x, platform::Saturate(last_row - pixel.y)});
  return samples.statistics->GetText();
}

// Measurements notice when the lists that they draw into are gone.
void ReleaseMeasurementLayer(TgbImageMatrixCell& cell) {
  const TgbImageLayer* layer = cell.Layers().GetLayerUnchecked(kMeasurementLayer);
  if (!layer) return;
  // Read before the removal, after which `layer` must not be used. The empty layer that follows is
  // then as visible as the old one.
  const bool is_visible = layer->IsVisible();
  cell.Layers().RemoveLayer(kMeasurementLayer);
  cell.EnsureLayer(kMeasurementLayer).SetVisible(is_visible);
}

}  // namespace NUV_image
