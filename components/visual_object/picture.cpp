#include "components/visual_object/picture.h"

namespace visual_object {
namespace {

using namespace NUV_image;
using namespace platform;

constexpr Point kShadow{1, 1};
constexpr Point kHalo[] = {{-1, 0}, {1, 0}, {0, -1}, {0, 1}, {1, 1}};
constexpr std::int32_t kHandleRadius = 3;
constexpr double kLabelGap = 8;
constexpr std::int32_t kCellMargin = 2;

template <typename Entity, typename List>
void TakeOut(std::vector<Watched<Entity>>& own, const Watched<List>& list) {
  for (const Watched<Entity>& entity : own) {
    if (list && entity) list->RemoveEntity(list->IndexOf(entity.get()));
  }
  own.clear();
}

Rect Rounded(const RealRect& rect) {
  const Point first = RealPoint{rect.left, rect.top}.Rounded(),
              last = RealPoint{rect.right, rect.bottom}.Rounded();
  return {first.x, first.y, last.x, last.y};
}

Rect BoxBeside(const Sketch::Spot& spot, Size size) {
  const RealPoint half{size.width / 2.0, size.height / 2.0};
  const double longer = std::max(std::abs(spot.away.x), std::abs(spot.away.y));
  const RealPoint side = spot.away * (longer > 0 ? 1 / longer : 0);
  return Rect::At((spot.at + Stretched(side, half) + side * kLabelGap - half).Rounded(), size);
}

// Of a text that is too large, the beginning stays readable.
Rect PushedInto(const Rect& room, const Rect& box) {
  return Rect::At({std::max(std::min(box.left, room.right - box.width()), room.left),
                   std::max(std::min(box.top, room.bottom - box.height()), room.top)},
                  box.size());
}

Rect PlaceLabel(Size size, std::span<const Sketch::Spot> spots, const Rect& bounds, const Rect& cell) {
  // A figure that has left the cell takes its text along.
  if (bounds.Inflated(1).Intersection(cell).IsEmpty()) return BoxBeside(spots.front(), size);
  const Rect room = cell.Inflated(-kCellMargin);
  const auto push = [&](const Sketch::Spot& spot) {
    const Rect box = BoxBeside(spot, size);
    return (ToReal(PushedInto(room, box).centre()) - ToReal(box.centre())).Length();
  };
  return PushedInto(room, BoxBeside(std::ranges::min(spots, {}, push), size));
}

}  // namespace

void Picture::MoveTo(iNOTES* notes, iSHAPES* shapes) {
  Erase();
  notes_ = notes;
  shapes_ = shapes;
}

void Picture::Erase() {
  TakeOut(own_notes_, notes_);
  TakeOut(own_shapes_, shapes_);
  label_ = {};
}

void Picture::AddShape(const Pen& pen, NUV_image::Figure figure, Background background) {
  iSHAPE* shape = shapes_->AddShape(pen, std::move(figure));
  own_shapes_.emplace_back(shape);
  shape->SetTransparent(!background);
  shape->SetBackgroundColor(background.value_or(kBlack));
}

void Picture::AddStroke(const Sketch::Stroke& stroke, Color color, Point shift) {
  figure::Polyline line;
  for (const RealPoint& point : stroke.points) line.points.push_back(point.Rounded().MovedBy(shift));
  // A pen stops short of the last point, which belongs to what is measured.
  if (line.points.back() != line.points.front()) line.points.push_back(line.points.back().MovedBy({1, 0}));
  const Pen pen{color, 1, stroke.style == Sketch::Stroke::kDotted ? Pen::Style::kDotted : Pen::Style::kSolid};
  AddShape(pen, std::move(line), stroke.style == Sketch::Stroke::kFilled ? Background(color) : Background());
}

void Picture::AddSketch(const Sketch& sketch, Color color) {
  for (const auto& [ink, shift] : {std::pair(kBlack, kShadow), {color, {}}}) {
    if (sketch.ellipse) AddShape({ink}, figure::Ellipse{Rounded(*sketch.ellipse).MovedBy(shift)});
    for (const Sketch::Stroke& stroke : sketch.strokes) AddStroke(stroke, ink, shift);
  }
}

void Picture::AddLabel(std::u16string_view text, const Font& font, Color color,
                       std::span<const Sketch::Spot> spots, const RealRect& bounds) {
  if (text.empty() || !font) return;
  const auto write = [&](Color ink, Point shift) {
    iNOTE* note = notes_->AddNote(font, text);
    own_notes_.emplace_back(note);
    if (label_.IsEmpty()) label_ = PlaceLabel(note->GetSize(), spots, Rounded(bounds), cell());
    note->SetTextColor(ink);
    note->SetTransparent(true);
    note->SetOffset((ToReal(label_.centre()) - ToReal(cell().centre())).Rounded().MovedBy(shift));
  };
  for (const Point shift : kHalo) write(kBlack, shift);
  write(color, {});
}

void Picture::AddHandle(RealPoint at, Color color) {
  const Rect box = Rect::At(at.Rounded(), {1, 1}).Inflated(kHandleRadius);
  // Hollow: it mustn't hide the edge that it is being placed on.
  AddShape({kBlack}, figure::Rectangle{box.Inflated(1)});
  AddShape({color}, figure::Rectangle{box});
}

void Picture::AddFrame(const Rect& rect, Color color) {
  AddShape({kBlack}, figure::Rectangle{rect});
  AddShape({color, 1, Pen::Style::kDotted}, figure::Rectangle{rect});
}

}  // namespace visual_object
