/*
 * Turns a sketch in real coordinates into shapes, and a text into a note, inside lists that belong
 * to others. What is added is remembered, so that erasing takes out those entries and leaves the
 * rest of the lists alone. A redraw erases first and then adds the sketch, the label and the
 * handles or frame; the label's place is kept for hit tests and for the frame. Adding needs both
 * lists, as the pointers are used unchecked.
 */
#include "components/visual_object/picture.h"

namespace visual_object {
namespace {

using namespace NUV_image;
using namespace platform;

// Two, since a single shadow would hide under a line of its own direction.
constexpr Point kShadows[] = {{1, 0}, {0, 1}};
constexpr std::int32_t kHandleRadius = 3;
constexpr double kLabelGap = 8;
constexpr std::int32_t kCellMargin = 2;

template <typename Entity, typename List>
void TakeOut(const Watched<Entity>& entity, const Watched<List>& list) {
  if (list && entity) list->RemoveEntity(list->IndexOf(entity.get()));
}

Rect Rounded(const RealRect& rect) {
  const Point first = RealPoint{rect.left, rect.top}.Rounded(),
              last = RealPoint{rect.right, rect.bottom}.Rounded();
  return {first.x, first.y, last.x, last.y};
}

// The larger part of `away` is scaled to 1, so the box clears the spot by its half size and the
// gap. For a 40 by 20 text and `away` {1, 0} the corner is at + {20, 0} + {8, 0} - {20, 10}: 8 to
// the right, centred in height. A zero `away` gives no side and centres the box.
Rect BoxBeside(const Sketch::Spot& spot, Size size) {
  const RealPoint half{size.width / 2.0, size.height / 2.0};
  const double longer = std::max(std::abs(spot.away.x), std::abs(spot.away.y));
  const RealPoint side = spot.away * (longer > 0 ? 1 / longer : 0);
  return Rect::At((spot.at + Stretched(side, half) + side * kLabelGap - half).Rounded(), size);
}

// Of a text that is too large, the beginning stays readable.
Rect PushedInto(const Rect& room, const Rect& box) {
  // The outer `max` has the last word: a box 120 wide at 10 in a room from 0 to 100 gets min(10,
  // -20) = -20, then 0.
  return Rect::At({std::max(std::min(box.left, room.right - box.width()), room.left),
                   std::max(std::min(box.top, room.bottom - box.height()), room.top)},
                  box.size());
}

Rect BoxOf(const iNOTE& note) {
  return Rect::At(CornerAt(note.GetRect(), note.GetSize(), note.GetOffset()), note.GetSize());
}

// How many pixels of `box` the notes before the last one cover.
std::int64_t Crowding(const Rect& box, const iNOTES& notes) {
  // Pixels under two notes count twice, so a pile of notes repels more than a single one.
  std::int64_t covered = 0;
  for (std::int32_t i = 0; i + 1 < notes.GetCount(); ++i) {
    covered += BoxOf(*notes.GetEntity(i)).Intersection(box).size().Area();
  }
  return covered;
}

// For the last of the notes.
Rect PlaceLabel(const iNOTES& notes, std::span<const Sketch::Spot> spots, const Rect& bounds) {
  // The list can't be empty here; the note to be placed must already be its last entry.
  const Size size = notes.GetEntity(notes.GetCount() - 1)->GetSize();
  // A figure that has left the cell takes its text along.
  if (bounds.Inflated(1).Intersection(notes.GetRect()).IsEmpty()) return BoxBeside(spots.front(), size);
  const Rect room = notes.GetRect().Inflated(-kCellMargin);
  // The area that sticks out of the room, plus what other notes cover once the box is pushed in. A
  // 40 by 20 box that is half outside scores at least 400, and loses to one inside that hides 300
  // pixels of a note. Of equal scores `min` takes the first, which keeps the order of the spots
  // meaningful.
  const auto drawback = [&](const Sketch::Spot& spot) {
    const Rect box = BoxBeside(spot, size);
    return size.Area() - box.Intersection(room).size().Area() + Crowding(PushedInto(room, box), notes);
  };
  return PushedInto(room, BoxBeside(std::ranges::min(spots, {}, drawback), size));
}

}  // namespace

void Picture::MoveTo(iNOTES* notes, iSHAPES* shapes) {
  // Has to come before the lists are replaced, or the old entries would be looked up in the new
  // lists.
  Erase();
  notes_ = notes;
  shapes_ = shapes;
}

void Picture::Erase() {
  TakeOut(own_note_, notes_);
  for (const auto& shape : own_shapes_) TakeOut(shape, shapes_);
  own_shapes_.clear();
  label_ = {};
}

void Picture::AddShape(const Pen& pen, NUV_image::Figure figure, Background background) {
  iSHAPE* shape = shapes_->AddShape(pen, std::move(figure));
  own_shapes_.emplace_back(shape);
  shape->SetTransparent(!background);
  shape->SetBackgroundColor(background.value_or(kBlack));
}

// Needs at least one point. A path that ends where it began gets no extra pixel, so a closed
// outline stays closed.
void Picture::AddStroke(const Sketch::Stroke& stroke, Color color, Point shift) {
  figure::Polyline line;
  for (const RealPoint& point : stroke.points) line.points.push_back(point.Rounded().MovedBy(shift));
  // A pen stops short of the last point, which belongs to what is measured.
  if (line.points.back() != line.points.front()) line.points.push_back(line.points.back().MovedBy({1, 0}));
  const Pen pen{color, 1, stroke.style == Sketch::Stroke::kDotted ? Pen::Style::kDotted : Pen::Style::kSolid};
  AddShape(pen, std::move(line), stroke.style == Sketch::Stroke::kFilled ? Background(color) : Background());
}

void Picture::AddSketch(const Sketch& sketch, Color color) {
  const auto draw = [&](Color ink, Point shift) {
    if (sketch.ellipse) AddShape({ink}, figure::Ellipse{Rounded(*sketch.ellipse).MovedBy(shift)});
    for (const Sketch::Stroke& stroke : sketch.strokes) AddStroke(stroke, ink, shift);
  };
  // Each shadow is a full black copy, and the coloured one is added after both.
  for (const Point shift : kShadows) draw(kBlack, shift);
  draw(color, {});
}

void Picture::AddLabel(std::u16string_view text, const Font& font, Color color,
                       std::span<const Sketch::Spot> spots, const RealRect& bounds) {
  if (text.empty() || !font) return;
  iNOTE* note = notes_->AddNote(font, text);
  own_note_ = note;
  // Only now, since the size is read from the last note in the list and `Crowding` leaves that one
  // out.
  label_ = PlaceLabel(*notes_.get(), spots, Rounded(bounds));
  note->SetTextColor(color);
  // The offset runs from the centre of the cell to the centre of the text.
  note->SetOffset((ToReal(label_.centre()) - ToReal(cell().centre())).Rounded());
}

void Picture::AddHandle(RealPoint at, Color color) {
  // One pixel grown by 3 on each side is 7 by 7; the black outline around it is 9 by 9.
  const Rect box = Rect::At(at.Rounded(), {1, 1}).Inflated(kHandleRadius);
  // Hollow: it mustn't hide the edge that it is being placed on.
  AddShape({kBlack}, figure::Rectangle{box.Inflated(1)});
  AddShape({color}, figure::Rectangle{box});
}

void Picture::AddFrame(const Rect& rect, Color color) {
  // The solid black line shows through the gaps of the dotted one.
  AddShape({kBlack}, figure::Rectangle{rect});
  AddShape({color, 1, Pen::Style::kDotted}, figure::Rectangle{rect});
}

}  // namespace visual_object
