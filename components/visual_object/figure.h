#pragma once

#include <memory>

#include "components/visual_object/sketch.h"
#include "include/components/visual_object.h"

namespace visual_object {

using NUV_image::MeasurementFormat;
using NUV_image::MeasurementKind;

// How far from a line or a handle the cursor may be and still take hold of it.
inline constexpr double kReach = 5;
// Of the parts of a new figure that the first drag doesn't draw.
inline constexpr double kFirstSize = 60;

// The geometry of a measurement: some points, and what they mean.
class Figure {
 public:
  // An index into `Handles`, or none for the figure as a whole.
  using Handle = std::optional<std::size_t>;

  Figure(MeasurementKind kind, std::vector<RealPoint> points) : points_(std::move(points)), kind_(kind) {}
  virtual ~Figure() = default;

  MeasurementKind kind() const { return kind_; }
  std::span<const RealPoint> points() const { return points_; }
  RealRect bounds() const { return BoundsOf(points_); }

  virtual Sketch Draw() const = 0;
  virtual bool HasValue() const { return false; }
  // The text of one that has.
  virtual std::u16string Describe(const MeasurementFormat&) const { return {}; }

  virtual std::vector<RealPoint> Handles() const { return points_; }
  // The nearest within reach. Of several in one place it is the last, which is the one that a new figure
  // grows by.
  Handle HandleAt(RealPoint at) const;
  // By a cursor that was at `at`. Answers the part of `step` that had an effect.
  virtual RealPoint Drag(Handle handle, RealPoint at, RealPoint step);
  // Ends the gesture that makes the figure.
  virtual void Settle() {}
  virtual void AddCorner(RealPoint) {}
  virtual void Close(RealPoint) {}

  void Transform(const platform::LinearMap& map, RealPoint step);

 protected:
  std::vector<RealPoint> points_;

 private:
  const MeasurementKind kind_;
};

// The figures as a press at `at` makes them.
std::unique_ptr<Figure> MakeLine(RealPoint at);
std::unique_ptr<Figure> MakeAngle(RealPoint at);
std::unique_ptr<Figure> MakeCobbAngle(RealPoint at);
std::unique_ptr<Figure> MakeBox(MeasurementKind kind, RealPoint at);
std::unique_ptr<Figure> MakePolygon(RealPoint at);
std::unique_ptr<Figure> MakeCross(RealPoint at);
std::unique_ptr<Figure> MakeText(RealPoint at);
std::unique_ptr<Figure> MakeArrow(MeasurementKind kind, RealPoint tip, RealPoint tail);

}  // namespace visual_object
