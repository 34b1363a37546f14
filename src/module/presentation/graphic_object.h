// The figures of an annotation.
#pragma once

#include "module/attribute_writer.h"
#include "module/item.h"
#include "module/presentation/annotation_parts.h"
#include "module/presentation/points.h"

namespace ndl {

enum class GraphicType : std::uint8_t {
  kUnset,
  kPoint,
  kPolyline,
  kInterpolated,  // a smooth curve through its points
  kCircle,        // the centre and a point of the circle
  kEllipse,       // the ends of the major axis, then those of the minor one
};

using GRAPHIC_POINT_DATA = ndl_impl::Tan2DPoint<double>;

}  // namespace ndl

namespace ndl_impl {

using TanGraphicPoint = Tan2DPoint<double>;
using TanGraphicPoints = AnnotationList<TanGraphicPoint>;

class TanGraphicObject : public ModuleItem<TanGraphicObject> {
 public:
  TanGraphicObject() = default;
  TanGraphicObject(ndl::AnnotationUnits units, ndl::GraphicType type, bool filled,
                   std::span<const ndl::GRAPHIC_POINT_DATA> points)
      : units_(units), type_(type), filled_(filled), points_(points) {}

  // Without units, or without the points that its type needs.
  bool IsEmpty() const;
  // A circle, an ellipse, or a line that comes back to its first point. Only these can be filled.
  bool IsClosed() const;
  bool IsFilled() const { return filled_ && IsClosed(); }
  ndl::GraphicType GetGraphicType() const { return type_; }
  ndl::AnnotationUnits GetUnits() const { return units_; }
  TanGraphicPoints& GetPoints() { return points_; }
  const TanGraphicPoints& GetPoints() const { return points_; }

  void SetGraphicType(ndl::GraphicType type) { type_ = type; }
  void SetUnits(ndl::AnnotationUnits units) { units_ = units; }
  void SetFilled(bool filled) { filled_ = filled; }
  bool Set(ndl::AnnotationUnits units, ndl::GraphicType type, bool filled,
           std::span<const ndl::GRAPHIC_POINT_DATA> points) {
    return Update(units, type, filled, points);
  }

  // These go by `IsFilled`, whatever `SetFilled` was told.
  void Assign(const TanGraphicObject& other);
  bool Equals(const TanGraphicObject& other) const;
  bool NotEquals(const TanGraphicObject& other) const { return !Equals(other); }

 private:
  ndl::AnnotationUnits units_ = ndl::AnnotationUnits::kUnset;
  ndl::GraphicType type_ = ndl::GraphicType::kUnset;
  bool filled_ = false;
  TanGraphicPoints points_;
};

using TanGraphicObjectSet = AnnotationList<TanGraphicObject>;

// Appends the object of a sequence item whose attributes agree, even with too few points for its type.
void ReadGraphicObjectItem(const AttributeReader& data, TanGraphicObjectSet& objects);
// Leaves out the objects that are empty, or that a file can't hold.
bool WriteGraphicObjectSequence(AttributeWriter& target, const TanGraphicObjectSet& objects);

}  // namespace ndl_impl

namespace ndl {

using iGRAPHIC_POINT = ndl_impl::TanGraphicPoint;
using iGRAPHIC_POINTS = ndl_impl::TanGraphicPoints;
using iGRAPHIC_OBJECT = ndl_impl::TanGraphicObject;
using iGRAPHIC_OBJECT_SET = ndl_impl::TanGraphicObjectSet;

}  // namespace ndl
