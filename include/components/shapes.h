// The figures of a layer, as the engine and its components draw them.
#pragma once

#include <optional>
#include <variant>
#include <vector>

#include "include/components/display_entity.h"
#include "platform/drawing/figures.h"
#include "platform/drawing/region.h"

namespace NUV_image {

// In pixels of the canvas. `platform/drawing/figures.h` says how each is drawn.
namespace figure {

struct Line {
  platform::Point from, to;
};
struct Rectangle {
  platform::Rect box;
};
struct Circle {
  platform::Point centre;
  std::int32_t radius = 0;
};
struct Ellipse {
  platform::Rect box;
};
struct Polyline {
  std::vector<platform::Point> points;
};
struct Arc {
  platform::Rect box;
  platform::Point start, end;
};

}  // namespace figure

using Figure = std::variant<figure::Line, figure::Rectangle, figure::Circle, figure::Ellipse,
                            figure::Polyline, figure::Arc>;
enum class ShapeKind : std::uint8_t { kLine, kRectangle, kCircle, kEllipse, kPolyline, kArc };

// A figure that can be scaled, then turned, then flipped about its centre. At first it stands as it was
// given, and is filled with black.
class iSHAPE : public iPLACED_ENTITY {
 public:
  virtual ShapeKind GetKind() const = 0;
  virtual void SetPen(const platform::Pen& pen) = 0;

  virtual double GetScale() const = 0;
  virtual void SetScale(double scale) = 0;
  // Divides the width. Only 0.01 to 100 is taken.
  virtual double GetAspect() const = 0;
  virtual void SetAspect(double aspect) = 0;
  // Counter-clockwise. Only 90, 180 and 270 turn it.
  virtual std::int32_t GetRotation() const = 0;
  virtual void SetRotation(std::int32_t degrees) = 0;
  virtual bool GetVerticalFlip() const = 0;
  virtual void SetVerticalFlip(bool flip) = 0;
  virtual bool GetHorizontalFlip() const = 0;
  virtual void SetHorizontalFlip(bool flip) = 0;
  // Back to the figure as it was given.
  virtual void ResetToImage() = 0;

  // Takes from `region` what lies outside the figure. False for a line or an arc, which enclose nothing.
  virtual bool Confine(platform::Region& region) const = 0;
  // The pixels of `area` that the figure encloses.
  std::optional<platform::Region> CreateHitRegion(const Rect& area) const {
    platform::Region region(area);
    return Confine(region) ? std::optional(std::move(region)) : std::nullopt;
  }
};

class iSHAPES : public iDISPLAY_ENTITIES<iSHAPE> {
 public:
  // The new shape, which the list owns. Null when `InsertEntity` refuses the index.
  virtual iSHAPE* InsertShape(const platform::Pen& pen, std::int32_t index, const Figure& figure) = 0;
  iSHAPE* AddShape(const platform::Pen& pen, const Figure& figure) {
    return InsertShape(pen, kAtEnd, figure);
  }
};

}  // namespace NUV_image
