/*
 * Decides which figures are complete and which can be filled, and moves them between sequence
 * items and memory. `Suits` knows how many points a type needs; `IsEmpty` builds on it, and the
 * writer on that. Reading is more lenient: attributes that agree give an object even with too few
 * points, and writing drops it later.
 */
#include "module/presentation/graphic_object.h"

namespace ndl_impl {
namespace {

using ndl::AnnotationUnits;
using ndl::GraphicType;
using enum GraphicType;

constexpr TanTag kGraphicAnnotationUnits = 0x0070'0005;
constexpr TanTag kGraphicDimensions = 0x0070'0020;
constexpr TanTag kNumberOfGraphicPoints = 0x0070'0021;
constexpr TanTag kGraphicData = 0x0070'0022;
constexpr TanTag kGraphicType = 0x0070'0023;
constexpr TanTag kGraphicFilled = 0x0070'0024;

constexpr std::size_t kDimensions = 2;
// The number of points is a 16-bit value in a file, so 65535 is the most it can tell.
constexpr std::int32_t kMostPoints = std::numeric_limits<std::uint16_t>::max();

constexpr Term<GraphicType> kTypes[] = {{kPoint, "POINT"},
                                        {kPolyline, "POLYLINE"},
                                        {kInterpolated, "INTERPOLATED"},
                                        {kCircle, "CIRCLE"},
                                        {kEllipse, "ELLIPSE"}};

bool Suits(GraphicType type, std::int32_t points) {
  switch (type) {
    case kPoint:
      return points == 1;
    case kPolyline:
    case kInterpolated:
    case kCircle:
      return points >= 2;
    case kEllipse:
      return points >= 4;
    default:
      return false;
  }
}

bool WriteGraphicObject(AttributeWriter& target, const TanGraphicObject& object) {
  const std::string_view units = AnnotationUnitsText(object.GetUnits());
  const TanGraphicPoints& points = object.GetPoints();
  // Returning true without putting anything leaves the object out; false is kept for a `Put` that
  // failed. `IsEmpty` also rules out the types that have no text in `kTypes`.
  if (object.IsEmpty() || units.empty() || points.Count() > kMostPoints) return true;
  std::vector<double> coordinates;
  for (const TanGraphicPoint& point : points) coordinates.insert(coordinates.end(), {point.x, point.y});
  return target.Put(kGraphicAnnotationUnits, units) && target.Put(kGraphicDimensions, kDimensions) &&
         target.Put(kNumberOfGraphicPoints, points.Count()) && target.PutAll(kGraphicData, coordinates) &&
         target.Put(kGraphicType, TextOf(kTypes, object.GetGraphicType())) &&
         (!object.IsClosed() || target.Put(kGraphicFilled, YesOrNo(object.IsFilled())));
}

}  // namespace

bool TanGraphicObject::IsEmpty() const {
  return units_ == AnnotationUnits::kUnset || !Suits(type_, points_.Count());
}

bool TanGraphicObject::IsClosed() const {
  if (type_ != kPolyline && type_ != kInterpolated) return type_ == kCircle || type_ == kEllipse;
  // Two equal points are not enough: (1, 2), (3, 4), (1, 2) is closed, but (1, 2), (1, 2) is not.
  return points_.Count() > 2 && points_.At(0) == points_.At(ndl::kAtEnd);
}

void TanGraphicObject::Assign(const TanGraphicObject& other) {
  // Assigning an object to itself must change nothing; the last line would otherwise clear the
  // fill asked of a line that is still open.
  if (&other == this) return;
  *this = other;
  // This has to follow the copy, as it looks at the new type and points.
  filled_ = IsFilled();
}

bool TanGraphicObject::Equals(const TanGraphicObject& other) const {
  return &other == this || (units_ == other.units_ && type_ == other.type_ &&
                            IsFilled() == other.IsFilled() && std::ranges::equal(points_, other.points_));
}

void ReadGraphicObjectItem(const AttributeReader& data, TanGraphicObjectSet& objects) {
  const AnnotationUnits units = ReadAnnotationUnits(data.Text(kGraphicAnnotationUnits));
  const auto type = CodeOf(kTypes, data.Text(kGraphicType));
  const std::size_t count = data.Number<std::uint16_t>(kNumberOfGraphicPoints).value_or(0);
  const auto coordinates = data.Numbers<double>(kGraphicData);
  // A missing count has become 0 and needs its own test, since an empty list would match 2 * 0.
  // The exact match, 4 numbers for 2 points, also keeps `i + 1` in range below.
  if (units == AnnotationUnits::kUnset || !type || count == 0 || coordinates.size() != kDimensions * count)
    return;
  std::vector<TanGraphicPoint> points;
  for (std::size_t i = 0; i < coordinates.size(); i += kDimensions)
    points.push_back({coordinates[i], coordinates[i + 1]});
  objects.Append({units, *type, IsYes(data.Text(kGraphicFilled)), points});
}

bool WriteGraphicObjectSequence(AttributeWriter& target, const TanGraphicObjectSet& objects) {
  return target.PutItems(tags::kGraphicObjectSequence, objects, WriteGraphicObject);
}

}  // namespace ndl_impl
