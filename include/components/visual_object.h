// The component that knows the figures of measurements, and draws and edits them.
#pragma once

#include <span>
#include <string>
#include <string_view>

#include "include/components/identifiers.h"
#include "include/components/notes.h"
#include "include/components/shapes.h"
#include "include/engine/measurement_type.h"
#include "platform/real_geometry.h"

namespace NUV_image {

enum class MeasurementKind : std::uint8_t {
  kUndefined = 0,
  kText = 7,
  kPoint = 8,
  kLine = 14,
  kEllipse = 15,
  kRectangle = 16,
  kCallout = 20,
  kPolygon = 23,
  kAngle = 24,
  kCobbAngle = 25,
  kArrow = 26,
};

// How a length or an area is shown.
struct MeasurementFormat {
  platform::RealPoint unit_per_pixel{1, 1};  // along the window's x and y
  // The value takes the place of the first "%.Nf". All else is shown as it stands.
  std::u16string text = u"%.1f pixels";
};

// Takes a point of the window to point x scale + offset.
struct ExportMapping {
  platform::RealPoint scale{1, 1};
  platform::RealPoint offset;

  platform::RealPoint operator()(platform::RealPoint p) const {
    return platform::RealPoint{p.x * scale.x, p.y * scale.y} + offset;
  }
};

}  // namespace NUV_image

namespace NUV_image_com {

class IVisualObjectCallback {
 public:
  // For the active measurement, which has that extent. It may ask the object anything, but not change it.
  virtual NUV_image::MeasurementFormat FormatMeasurementText(double width, double height) = 0;

 protected:
  ~IVisualObjectCallback() = default;
};

// One measurement, in pixels of the window. For one thread at a time.
//
// Lines, angles and areas write their own text: when they were edited or refreshed, and as soon as they are
// active, visible and editable, since only then does the callback speak of them. Moving and transforming keep
// the text, as they only follow the image.
class IVisualObject : public platform::IUnknown {
 public:
  static constexpr platform::Guid kId = components::IID_IVisualObject;
  using RealPoint = platform::RealPoint;

  enum class Flag {
    kVisible,   // at first
    kEditable,  // at first
    kActive,    // shows the handles
    kMarked,    // only kept
    kSwitch,    // only kept
  };

  // Makes the figure as a press at `at` does; false for a type that has none. The callback is borrowed.
  virtual bool Define(IVisualObjectCallback* callback, NUV_image::MeasurementType type, RealPoint at) = 0;
  virtual NUV_image::MeasurementKind GetKind() const = 0;
  // Why the last change failed.
  virtual std::string_view GetLastErrorText() const = 0;

  // From now on the object keeps notes and shapes of its own in these lists, and takes them out of the
  // earlier ones. Null detaches it. The lists may be cleared or destroyed without a word.
  virtual bool Attach(NUV_image::iNOTES* notes, NUV_image::iSHAPES* shapes) = 0;

  virtual bool GetFlag(Flag flag) const = 0;
  virtual void SetFlag(Flag flag, bool on) = 0;
  virtual platform::Font GetFont() const = 0;
  virtual void SetFont(const platform::Font& font) = 0;
  virtual platform::Color GetColor() const = 0;
  virtual void SetColor(platform::Color color) = 0;
  virtual std::int32_t GetNumber() const = 0;  // only kept
  virtual void SetNumber(std::int32_t number) = 0;
  virtual std::u16string_view GetText() const = 0;
  virtual void SetText(std::u16string_view text) = 0;
  // Measures again.
  virtual bool Refresh() = 0;
  // The same in that format, also when it isn't active.
  virtual bool Describe(const NUV_image::MeasurementFormat& format) = 0;

  // Ends, corners or the one point; of an ellipse or a rectangle two opposite corners. Good until the next
  // change.
  virtual std::span<const RealPoint> GetPoints() const = 0;
  // Around the points.
  virtual platform::RealRect GetBounds() const = 0;
  // On the outline, a handle or the text. The inside of an area stays free for other measurements.
  virtual bool HitTest(RealPoint at) const = 0;

  // A new drag starts here: the figure is no longer being made.
  virtual void Grab(RealPoint at) = 0;
  // Drags the handle at `at`, or else the whole figure. `step` becomes what was applied: `at` doesn't leave
  // the cell, and a side moves along one axis only.
  virtual bool ResizeAt(RealPoint at, RealPoint& step) = 0;
  // While a polygon is made, its last corner follows the cursor; the first leaves it at `at` and begins
  // another, and the second leaves it there for good. Later the first puts a corner into the nearest side.
  virtual bool AddPolygonPoint(RealPoint at) = 0;
  virtual bool ClosePolygon(RealPoint at) = 0;

  // Maps the figure about its centre, then moves it. Texts stay upright.
  virtual bool Transform(const platform::LinearMap& map, RealPoint step) = 0;

  // One line: <Measurement Kind="Line"><Point X="1.00" Y="2.00"/>...<Text>...</Text></Measurement>
  virtual std::u16string GetXmlText(const NUV_image::ExportMapping& mapping) const = 0;

 protected:
  ~IVisualObject() = default;
};

}  // namespace NUV_image_com
