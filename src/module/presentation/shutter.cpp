/*
 * Translates display shutters between the attributes of a data set and `TanShutter` items. Reading
 * goes through the named shapes, gathers the points or the overlay index of each, and lets the
 * setters reject what is incomplete. Writing checks the item again, puts its outline, adds its
 * name to the target's list and then puts the presentation values. `Suits` is the common rule for
 * how many points a shape needs, used by both the constructor and the writer.
 */
#include "module/presentation/shutter.h"

#include "module/terms.h"

namespace ndl_impl {
namespace {

using ndl::ShutterPresentation;
using ndl::ShutterShape;
using enum ShutterShape;
using Vertex = Tan2DPoint<int>;

constexpr TanTag kLeftEdge = 0x0018'1602;
constexpr TanTag kRightEdge = 0x0018'1604;
constexpr TanTag kUpperEdge = 0x0018'1606;
constexpr TanTag kLowerEdge = 0x0018'1608;
constexpr TanTag kCircleCentre = 0x0018'1610;
constexpr TanTag kCircleRadius = 0x0018'1612;
constexpr TanTag kPolygonVertices = 0x0018'1620;
constexpr TanTag kPresentationValue = 0x0018'1622;
constexpr TanTag kOverlayGroup = 0x0018'1623;
constexpr TanTag kPresentationColor = 0x0018'1624;

constexpr Term<ShutterShape> kShapes[] = {
    {kRectangular, "RECTANGULAR"}, {kCircular, "CIRCULAR"}, {kPolygonal, "POLYGONAL"}, {kBitmap, "BITMAP"}};

constexpr char kRefused[] = "DICOM-SHUTTER-MODULE-initializetion-error";

// Bitmap and `kNone` suit no number of points, so neither can be built or written from vertices.
bool Suits(ShutterShape shape, std::size_t vertices) {
  return shape == kPolygonal ? vertices > 2 : (shape == kRectangular || shape == kCircular) && vertices == 2;
}

// Files have the row before the column.
std::vector<Vertex> ReadPoints(const AttributeReader& data, TanTag tag) {
  const std::vector<std::int32_t> numbers = data.Integers(tag);
  // An odd count rejects the whole list instead of dropping the last number: seven numbers give no
  // points, not three.
  if (numbers.size() % 2 != 0) return {};
  std::vector<Vertex> points;
  for (std::size_t i = 0; i < numbers.size(); i += 2) points.push_back({numbers[i + 1], numbers[i]});
  return points;
}

std::vector<Vertex> ReadRectangle(const AttributeReader& data) {
  const auto left = data.Integer(kLeftEdge), right = data.Integer(kRightEdge);
  const auto upper = data.Integer(kUpperEdge), lower = data.Integer(kLowerEdge);
  // All four edges are required. No points at all make `SetRectangular` refuse.
  if (!left || !right || !upper || !lower) return {};
  return {{*left, *upper}, {*right, *lower}};
}

std::vector<Vertex> ReadCircle(const AttributeReader& data) {
  const std::vector<Vertex> centre = ReadPoints(data, kCircleCentre);
  const std::optional<std::int64_t> radius = data.Integer(kCircleRadius);
  // A centre of four numbers gives two points and is refused like a missing radius.
  if (centre.size() != 1 || !radius) return {};
  const auto [x, y] = centre.front();
  // The rim point lies to the left of the centre unless that would make its column negative.
  // Centre column 300 with radius 100 gives 200, but 50 with radius 100 gives 150. The sum is
  // formed in 64 bits and then saturated, so a centre at 2147483647 with radius -5 stays at
  // 2147483647.
  return {{x, y}, {platform::Saturate(x < *radius ? x + *radius : x - *radius), y}};
}

std::int32_t ReadOverlayIndex(const AttributeReader& data) {
  const auto offset = data.Number<std::uint8_t>(kOverlayGroup);  // the group's low byte
  // Overlay planes use even groups, so 0x6002 has the low byte 2 and the index 1, while 0x6003
  // names no plane.
  return offset && *offset % 2 == 0 ? *offset / 2 : TanShutter::kNoOverlay;
}

// Empty when its attributes are incomplete.
TanShutter ReadShutter(const AttributeReader& data, ShutterShape shape) {
  ShutterPresentation presentation = {.grey = data.Number<std::uint16_t>(kPresentationValue).value_or(0)};
  // Anything but exactly three numbers is ignored, and the color stays "not given".
  if (const auto color = Exactly<3>(data.Numbers<std::uint16_t>(kPresentationColor)))
    presentation.color = *color;
  // A setter that gets no points, or `kNoOverlay`, refuses and leaves this shutter empty. The
  // caller then drops it.
  TanShutter shutter;
  if (shape == kRectangular) shutter.SetRectangular(presentation, ReadRectangle(data));
  if (shape == kCircular) shutter.SetCircular(presentation, ReadCircle(data));
  if (shape == kPolygonal) shutter.SetPolygonal(presentation, ReadPoints(data, kPolygonVertices));
  if (shape == kBitmap) shutter.SetBitmap(presentation, ReadOverlayIndex(data));
  return shutter;
}

bool WriteVertices(AttributeWriter& target, ShutterShape shape, const Tan2DPointSet<int>& vertices) {
  // `Vertices()` lets callers add or erase points after construction, so the count is checked
  // again. It also guarantees the two points read next.
  if (!Suits(shape, vertices.Count())) return false;
  const Vertex first = vertices.At(0), second = vertices.At(1);
  if (shape == kRectangular) {
    return target.Put(kLeftEdge, first.x) && target.Put(kRightEdge, second.x) &&
           target.Put(kUpperEdge, first.y) && target.Put(kLowerEdge, second.y);
  }
  if (shape == kCircular) {
    // The absolute distance restores the radius on whichever side of the centre the rim point
    // lies. Widening to 64 bits keeps the subtraction from overflowing.
    return target.Put(kCircleCentre, first.y, first.x) &&
           target.Put(kCircleRadius, std::abs(std::int64_t{first.x} - second.x));
  }
  std::vector<std::int32_t> numbers;
  for (const Vertex& vertex : vertices) numbers.insert(numbers.end(), {vertex.y, vertex.x});
  return target.PutAll(kPolygonVertices, numbers);
}

bool WriteBitmap(AttributeWriter& target, std::int32_t overlay_index) {
  if (overlay_index < 0) return false;
  // The old list of shapes has to go before `AddShape` runs, or BITMAP would be appended to it.
  // The outlines go too, as a bitmap stands alone.
  target.Delete({tags::kShutterShape, kLeftEdge, kRightEdge, kUpperEdge, kLowerEdge, kCircleCentre,
                 kCircleRadius, kPolygonVertices});
  // Index 1 becomes the offset 2 within the overlay groups, the reverse of `ReadOverlayIndex`.
  return target.Put(kOverlayGroup, NUV_dicom::GroupOf(tags::kOverlayRows) | 2 * std::int64_t{overlay_index});
}

bool AddShape(AttributeWriter& target, std::string_view shape) {
  std::vector<std::string> shapes = target.Written().Texts(tags::kShutterShape);
  // A name that is already listed isn't added twice.
  if (std::ranges::count(shapes, shape) == 0) shapes.emplace_back(shape);
  return target.PutAll(tags::kShutterShape, shapes);
}

bool WritePresentation(AttributeWriter& target, const ShutterPresentation& presentation) {
  constexpr ShutterPresentation kNotGiven;
  // The color is compared as a whole, so 0, 2, 0 is written although two of its parts are zero.
  return (presentation.grey == kNotGiven.grey || target.Put(kPresentationValue, presentation.grey)) &&
         (presentation.color == kNotGiven.color || target.PutAll(kPresentationColor, presentation.color));
}

}  // namespace

TanShutter::TanShutter(ShutterShape shape, ShutterPresentation presentation, Points vertices)
    : shape_(shape), presentation_(presentation), vertices_(vertices) {
  if (!Suits(shape, vertices.size())) throw std::runtime_error(kRefused);
}

TanShutter::TanShutter(ShutterShape shape, ShutterPresentation presentation, std::int32_t overlay_index)
    : shape_(shape), presentation_(presentation), overlay_index_(overlay_index) {
  if (shape != kBitmap || overlay_index < 0) throw std::runtime_error(kRefused);
}

bool TanShutter::SetRectangular(ShutterPresentation presentation, Points corners) {
  return Update(kRectangular, presentation, corners);
}

bool TanShutter::SetCircular(ShutterPresentation presentation, Points centre_and_rim) {
  return Update(kCircular, presentation, centre_and_rim);
}

bool TanShutter::SetPolygonal(ShutterPresentation presentation, Points vertices) {
  return Update(kPolygonal, presentation, vertices);
}

bool TanShutter::SetBitmap(ShutterPresentation presentation, std::int32_t overlay_index) {
  return Update(kBitmap, presentation, overlay_index);
}

bool TanShutter::SetFrom(const TanShutter& other) {
  Assign(other);
  return Equals(other);
}

void TanShutter::Assign(const TanShutter& other) {
  // A source that has lost its points may still have a shape and presentation values. Replacing it
  // with a new shutter clears those here as well.
  if (&other != this) *this = other.IsEmpty() ? TanShutter() : other;
}

void ReadShutterItems(const AttributeReader& data, Items<TanShutter>& items) {
  std::vector<ShutterShape> tried;
  for (const std::string& text : data.Texts(tags::kShutterShape)) {
    const auto shape = CodeOf(kShapes, text);
    // A shape counts as tried even if it was incomplete, because a second mention would read the
    // same attributes again.
    if (!shape || std::ranges::count(tried, *shape) > 0) continue;
    tried.push_back(*shape);
    // The first item may have any shape. After it, a bitmap is neither added nor followed by
    // others. An incomplete rectangle leaves the list empty, so a bitmap named next can still be
    // read.
    if (items.empty() || (shape != kBitmap && items.front()->GetShape() != kBitmap)) {
      AppendUnlessEmpty(items, ReadShutter(data, *shape));
    }
  }
}

bool WriteShutterItems(AttributeWriter& target, const TanShutter& item) {
  const ShutterShape shape = item.GetShape();
  const bool outlined = shape == kBitmap ? WriteBitmap(target, item.GetOverlayIndex())
                                         : WriteVertices(target, shape, item.Vertices());
  return outlined && AddShape(target, TextOf(kShapes, shape)) &&
         WritePresentation(target, item.Presentation());
}

bool TanDICOMObjectModule<ndl::ModuleNumber::kShutter>::WriteItems(
    AttributeWriter& target, const ndl::DICOM_OBJECT_MODULE_SET_INTERFACE<TanShutter>& set) {
  if (set.Front().IsEmpty()) return false;
  const bool had_shutters = target.Written().Has(tags::kShutterShape);
  // Emptying the list first matters because `AddShape` extends what the target already names. A
  // target that named BITMAP would otherwise keep it beside the new shapes.
  if (target.Put(tags::kShutterShape) && WriteToIOD(target, set, WriteShutterItems)) return true;
  // The empty list put above must not remain in a target that had none before.
  if (!had_shutters) target.Delete({tags::kShutterShape});
  return false;
}

}  // namespace ndl_impl
