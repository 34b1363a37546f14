/*
 * Hands the calls for one measurement on to a visual object that a component provides. Nearly all
 * of them pass through `Ask`, which gives a neutral answer if there is no object. Centre, extents
 * and length are worked out here from the bounds, and every move ends in `Transform`. The callback
 * reaches the object only with `Define`, so that comes before any use of the figure.
 */
#pragma once

#include <functional>

#include "display/measurement/transformable.h"
#include "display/measurement/visual_object_client.h"

namespace NUV_image_impl {

// One measurement, in pixels of the window. `IVisualObject` has the contracts. Without the component it does
// nothing and answers zero or false, but for `GetKind`, which throws, and `GetLastErrorText`, which tells
// why.
class TanMeasurementObjectImpl : public Transformable<TanMeasurementObjectImpl> {
  using Visual = NUV_image_com::IVisualObject;
  using RealPoint = platform::RealPoint;

  // `Answer()` is also valid for void, so setters can use this too, but a method that returns a
  // reference would not compile.
  template <typename Method, typename... Arguments>
  auto Ask(Method method, Arguments&&... arguments) const {
    using Answer = std::invoke_result_t<Method, Visual&, Arguments...>;
    // The arguments are passed on as they are named, not copied, so a method can write to a
    // caller's variable.
    return client_.HasObject() ? std::invoke(method, client_.GetObject(), arguments...) : Answer();
  }

 public:
  // The callback is borrowed and has to outlast the measurement. A set passes itself and owns its
  // measurements.
  explicit TanMeasurementObjectImpl(NUV_image_com::IVisualObjectCallback* callback,
                                    const platform::Guid& class_id = components::CLSID_VisualObject)
      : client_(class_id), callback_(callback) {}

  // False without the component as well, which makes AddMeasurement drop the new measurement.
  bool Define(NUV_image::MeasurementType type, RealPoint at) {
    return Ask(&Visual::Define, callback_, type, at);
  }
  // No kind could stand for a missing object, so this goes past `Ask`. Loops that ask for the kind
  // rely on a `Define` that succeeded.
  NUV_image::MeasurementKind GetKind() const { return client_.GetObject().GetKind(); }
  std::string_view GetLastErrorText() const {
    return client_.HasObject() ? Ask(&Visual::GetLastErrorText) : client_.GetLastErrorText();
  }
  bool Attach(NUV_image::iNOTES* notes, NUV_image::iSHAPES* shapes) {
    return Ask(&Visual::Attach, notes, shapes);
  }
  bool Detach() { return Attach(nullptr, nullptr); }

  // Without the component this and IsEditable are false, so a set never takes such a measurement
  // for hit or active.
  bool IsVisible() const { return Ask(&Visual::GetFlag, Visual::Flag::kVisible); }
  void SetVisible(bool on) { Ask(&Visual::SetFlag, Visual::Flag::kVisible, on); }
  bool IsEditable() const { return Ask(&Visual::GetFlag, Visual::Flag::kEditable); }
  void SetEditable(bool on) { Ask(&Visual::SetFlag, Visual::Flag::kEditable, on); }
  bool IsActive() const { return Ask(&Visual::GetFlag, Visual::Flag::kActive); }
  void SetActive(bool on) { Ask(&Visual::SetFlag, Visual::Flag::kActive, on); }
  bool IsMarked() const { return Ask(&Visual::GetFlag, Visual::Flag::kMarked); }
  void SetMarked(bool on) { Ask(&Visual::SetFlag, Visual::Flag::kMarked, on); }
  bool IsSwitchOn() const { return Ask(&Visual::GetFlag, Visual::Flag::kSwitch); }
  void SetSwitch(bool on) { Ask(&Visual::SetFlag, Visual::Flag::kSwitch, on); }

  platform::Font GetFont() const { return Ask(&Visual::GetFont); }
  void SetFont(const platform::Font& font) { Ask(&Visual::SetFont, font); }
  platform::Color GetColor() const { return Ask(&Visual::GetColor); }
  void SetColor(platform::Color color) { Ask(&Visual::SetColor, color); }
  std::int32_t GetNumber() const { return Ask(&Visual::GetNumber); }
  void SetNumber(std::int32_t number) { Ask(&Visual::SetNumber, number); }
  // Only a view: copy the text if it is needed after the measurement changes or goes.
  std::u16string_view GetText() const { return Ask(&Visual::GetText); }
  void SetText(std::u16string_view text) { Ask(&Visual::SetText, text); }
  // Brings the shown value up to date.
  bool Normalize() { return Ask(&Visual::Refresh); }
  // Takes the size of a window pixel and a pattern for the value, where SetText takes a finished
  // text.
  bool Describe(const NUV_image::MeasurementFormat& format) { return Ask(&Visual::Describe, format); }

  // Borrowed like the text, and in window pixels.
  std::span<const RealPoint> GetPoints() const { return Ask(&Visual::GetPoints); }
  // GetValue is the diagonal of this box: a line that is 3 wide and 4 high has the length 5.
  platform::RealRect GetBounds() const { return Ask(&Visual::GetBounds); }
  // The middle of the box, not the centre of gravity: a triangle of (0, 0), (4, 0) and (0, 4) has
  // (2, 2).
  RealPoint GetCentre() const { return GetBounds().centre(); }
  bool SetCentre(RealPoint centre) { return MoveBy(centre - GetCentre()); }
  // Never negative.
  double GetExtentX() const { return GetBounds().width(); }
  double GetExtentY() const { return GetBounds().height(); }
  // The length of a line.
  double GetValue() const { return std::hypot(GetExtentX(), GetExtentY()); }
  bool HitTest(RealPoint at) const { return Ask(&Visual::HitTest, at); }

  void SetAnchor(RealPoint at) { Ask(&Visual::Grab, at); }
  // `step` is the caller's own variable, and stays as it was if there is no object.
  bool ResizeAt(RealPoint at, RealPoint& step) { return Ask(&Visual::ResizeAt, at, step); }
  // True, without a change, for other kinds.
  bool AddPolygonPoint(RealPoint at) { return Ask(&Visual::AddPolygonPoint, at); }
  bool ClosePolygon(RealPoint at) { return Ask(&Visual::ClosePolygon, at); }
  bool MoveBy(RealPoint step) { return Transform({}, step); }
  // Callers give as `step` the new centre less the old one, so the map by itself must leave the
  // centre in place.
  bool Transform(const platform::LinearMap& map, RealPoint step = {}) {
    return Ask(&Visual::Transform, map, step);
  }

  std::u16string GetXmlText(const NUV_image::ExportMapping& mapping) const {
    return Ask(&Visual::GetXmlText, mapping);
  }

 private:
  NUV_image_com::TanDLLClientVisualObject client_;
  // Being const, it rules out assignment. A set reorders pointers to measurements instead, and
  // their addresses stay valid.
  NUV_image_com::IVisualObjectCallback* const callback_;
};

using iMEASUREMENT_OBJECT = TanMeasurementObjectImpl;

}  // namespace NUV_image_impl
