// The figures that enclose pixels.
#include <numbers>

#include "components/visual_object/figure.h"
#include "components/visual_object/texts.h"

namespace visual_object {
namespace {

// A figure whose value is an area. The subclass counts the pixels and Describe turns them into a
// text. While is_new_ holds, the figure is still being drawn and a drag shapes it, whatever the
// handle; Settle ends that, and for a polygon so does Close.
class Area : public Figure {
 public:
  using Figure::Figure;

  bool HasValue() const final { return true; }
  std::u16string Describe(const MeasurementFormat& format) const override {
    // The count may be negative, as a polygon's sign depends on the direction it was drawn in. 200
    // pixels of 0.5 by 0.5 units give 50.
    return WithValue(format.text, std::abs(Pixels() * format.unit_per_pixel.x * format.unit_per_pixel.y));
  }
  void Settle() override { is_new_ = false; }

 protected:
  // To the right, to the left, below and above: never over what is measured.
  std::vector<Sketch::Spot> SpotsAround() const {
    const RealRect box = bounds();
    const RealPoint centre = box.centre();
    return {{{box.right, centre.y}, {1, 0}},
            {{box.left, centre.y}, {-1, 0}},
            {{centre.x, box.bottom}, {0, 1}},
            {{centre.x, box.top}, {0, -1}}};
  }

  bool is_new_ = true;

 private:
  virtual double Pixels() const = 0;
};

// A rectangle, or the ellipse in it, by two opposite corners. A side may be dragged across its opposite.
class Box final : public Area {
 public:
  Box(MeasurementKind kind, RealPoint at) : Area(kind, CornersAround(at, kFirstSize / 2)) {}

  Sketch Draw() const override {
    const auto [left, top, right, bottom] = bounds();
    if (IsEllipse()) return {{}, bounds(), SpotsAround()};
    // The first corner comes again at the end to close the outline.
    return {{{{{left, top}, {right, top}, {right, bottom}, {left, bottom}, {left, top}}}}, {}, SpotsAround()};
  }

  std::vector<RealPoint> Handles() const override {
    std::vector<RealPoint> handles;
    for (const auto& [x, y] : kHandles) handles.push_back({PointOf(x).x, PointOf(y).y});
    return handles;
  }

  // Returns the part of the step that was carried out: the handle in the middle of a side moves
  // across that side, and the other part is 0.
  RealPoint Drag(Handle handle, RealPoint at, RealPoint step) override {
    if (is_new_) {
      // A new box grows evenly around its centre; corners and sides move separately once it is
      // settled.
      GrowTo(at + step);
      return step;
    }
    if (!handle) return Figure::Drag(handle, at, step);
    const auto [x, y] = kHandles[*handle];
    if (x != kBetween) points_[x].x += step.x;
    if (y != kBetween) points_[y].y += step.y;
    return {x == kBetween ? 0 : step.x, y == kBetween ? 0 : step.y};
  }

 private:
  // The corner that a handle has its x from, and the one that it has its y from.
  static constexpr std::size_t kBetween = 2;
  // Handles and Drag share this order, so the index of a handle means the same in both. {0, 1}
  // takes x from corner 0 and y from corner 1; {kBetween, 0} is the middle of the side at the y of
  // corner 0.
  static constexpr std::pair<std::size_t, std::size_t> kHandles[] = {
      {kBetween, 0}, {kBetween, 1}, {0, kBetween}, {1, kBetween}, {0, 0}, {0, 1}, {1, 0}, {1, 1}};

  static std::vector<RealPoint> CornersAround(RealPoint centre, double radius) {
    return {centre - RealPoint{radius, radius}, centre + RealPoint{radius, radius}};
  }

  bool IsEllipse() const { return kind() == MeasurementKind::kEllipse; }
  RealPoint PointOf(std::size_t corner) const {
    // Taken from points_ and not from the bounds, so a handle stays with its corner even after
    // that has been dragged past the other.
    return corner == kBetween ? bounds().centre() : points_[corner];
  }
  double Pixels() const override {
    // A box of 10 by 20 pixels holds 200 as a rectangle and about 157 as an ellipse.
    return bounds().width() * bounds().height() * (IsEllipse() ? std::numbers::pi / 4 : 1);
  }

  void GrowTo(RealPoint rim) {
    const RealPoint centre = bounds().centre(), way = rim - centre;
    // With the cursor 3 and 4 pixels from the centre, the ellipse becomes a circle of radius 5 and
    // the rectangle a square of side 8. The radius is at least 1, so the box never shrinks to a
    // point.
    const double radius = IsEllipse() ? std::round(way.Length()) : std::max(std::abs(way.x), std::abs(way.y));
    points_ = CornersAround(centre, std::max(radius, 1.0));
  }
};

// While it is new, its last corner is the cursor.
class Polygon final : public Area {
 public:
  explicit Polygon(RealPoint at) : Area(MeasurementKind::kPolygon, {at, at}) {}

  Sketch Draw() const override {
    // Dotted while new, since this side moves with the cursor and isn't set yet.
    const Sketch::Stroke last_side{{points_.back(), points_.front()},
                                   is_new_ ? Sketch::Stroke::kDotted : Sketch::Stroke::kSolid};
    return {{{points_}, last_side}, {}, SpotsAround()};
  }

  std::u16string Describe(const MeasurementFormat& format) const override {
    // Two corners, or corners in one line, enclose nothing and get no text.
    return Pixels() == 0 ? std::u16string() : Area::Describe(format);
  }

  RealPoint Drag(Handle handle, RealPoint at, RealPoint step) override {
    return Figure::Drag(is_new_ ? points_.size() - 1 : handle, at, step);
  }

  void AddCorner(RealPoint at) override {
    // The corner at the cursor is fixed here, and a second one at the same place becomes the new
    // cursor. In a finished polygon the corner goes into the nearest side: side i runs from corner
    // i to the next, hence the + 1.
    if (is_new_) points_.back() = at;
    points_.insert(is_new_ ? points_.end() : points_.begin() + NearestSide(at) + 1, at);
  }

  // A press on the first corner only closes it, and a double click leaves one corner.
  void Close(RealPoint at) override {
    if (!is_new_) return;
    // Corners A, B, C and a press near A give A, B, C, A, and the last is dropped again below. A
    // double click at C gives A, B, C, C, of which unique keeps one C. The size is tested so that
    // a lone corner isn't dropped as its own end.
    points_.back() = (at - points_.front()).Length() <= kReach ? points_.front() : at;
    points_.erase(std::unique(points_.begin(), points_.end()), points_.end());
    if (points_.size() > 1 && points_.back() == points_.front()) points_.pop_back();
    is_new_ = false;
  }

  // Left unfinished, it keeps the corners that were set.
  void Settle() override { Close(points_.front()); }

 private:
  RealPoint After(std::size_t corner) const { return points_[(corner + 1) % points_.size()]; }

  // Sums the cross products of neighbouring corners, seen from the first one, which is twice the
  // area with a sign. A square of side 10 gives 0 + 100 + 100 + 0, so 100 pixels.
  double Pixels() const override {
    double twice = 0;
    for (std::size_t i = 0; i < points_.size(); ++i)
      twice += Cross(points_[i] - points_[0], After(i) - points_[0]);
    return twice / 2;
  }

  std::size_t NearestSide(RealPoint p) const {
    const auto distance = [&](std::size_t side) { return DistanceToSegment(p, points_[side], After(side)); };
    std::size_t nearest = 0;
    for (std::size_t side = 1; side < points_.size(); ++side) {
      // Of two sides equally near, the earlier one is kept.
      if (distance(side) < distance(nearest)) nearest = side;
    }
    return nearest;
  }
};

}  // namespace

std::unique_ptr<Figure> MakeBox(MeasurementKind kind, RealPoint at) {
  return std::make_unique<Box>(kind, at);
}
std::unique_ptr<Figure> MakePolygon(RealPoint at) { return std::make_unique<Polygon>(at); }

}  // namespace visual_object
