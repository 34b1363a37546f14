#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "display/measurement/desk.h"
#include "display/measurement/measurement.h"

namespace NUV_image_impl {

// The measurements of an image or of an MPR view; the one that was worked on last is at the front. Its points
// count from the corner of the desk, and its transforms are about the desk's centre. For one thread at a
// time.
class TanMeasurementObjectSetImpl final : public Transformable<TanMeasurementObjectSetImpl>,
                                          private NUV_image_com::IVisualObjectCallback {
 public:
  using Measurement = TanMeasurementObjectImpl;
  using RealPoint = platform::RealPoint;
  // The owner's word on the active measurement, which has that extent in the window.
  using Formatter = std::function<NUV_image::MeasurementFormat(double width, double height)>;

  // Without a formatter all values are in pixels of the window.
  explicit TanMeasurementObjectSetImpl(Formatter formatter = {}) : formatter_(std::move(formatter)) {}
  TanMeasurementObjectSetImpl(const TanMeasurementObjectSetImpl&) = delete;

  MeasurementDesk& Desk() { return desk_; }
  const MeasurementDesk& Desk() const { return desk_; }

  // A position outside the set throws the out-of-range error "deque".
  bool IsEmpty() const { return measurements_.empty(); }
  std::int32_t Count() const { return static_cast<std::int32_t>(measurements_.size()); }
  Measurement& At(std::int32_t position) const;
  Measurement& Front() const { return At(0); }
  Measurement& Back() const { return At(Count() - 1); }
  auto begin() const { return measurements_.begin(); }
  auto end() const { return measurements_.end(); }
  // A new measurement, still to be defined, before the one at `position`. For both, `kAtEnd` is the back.
  Measurement& Insert(std::int32_t position);
  void Erase(std::int32_t position);
  // Also detaches.
  void Clear();

  // All measurements, and those that are inserted later, draw into these lists.
  bool Attach(NUV_image::iNOTES* notes, NUV_image::iSHAPES* shapes);
  bool Detach() { return Attach(nullptr, nullptr); }

  // The position of the first measurement at that point; -1 when there is none, or it isn't visible and
  // editable.
  std::int32_t HitTest(RealPoint at) const;
  bool IsHit(RealPoint at) const { return HitTest(at) >= 0; }
  // The measurement that is hit, or null. Unless it is active already, it comes to the front as the only
  // active one.
  Measurement* SelectAt(RealPoint at);
  bool ActivateFirst();
  void DeactivateActive();
  // Of the first measurement that is active, visible and editable; -1 when there is none.
  std::int32_t GetActiveIndex() const;
  Measurement* Active() const { return GetActiveIndex() < 0 ? nullptr : &At(GetActiveIndex()); }

  // Drags the measurement that is hit. `step` becomes what was applied.
  bool ResizeAt(RealPoint at, RealPoint& step);
  // False for an empty set.
  bool MoveEditable(RealPoint step);
  bool Transform(const platform::LinearMap& map);

  bool AnyEditable() const { return Any(&Measurement::IsEditable); }
  void SetAllEditable(bool on) { SetAll(&Measurement::SetEditable, on); }
  bool AnyVisible() const { return Any(&Measurement::IsVisible); }
  void SetAllVisible(bool on) { SetAll(&Measurement::SetVisible, on); }
  bool AnyMarked() const { return Any(&Measurement::IsMarked); }
  void SetAllMarked(bool on) { SetAll(&Measurement::SetMarked, on); }
  void SetAllFonts(const platform::Font& font) { SetAll(&Measurement::SetFont, font); }
  void SetAllNumbers(std::int32_t number) { SetAll(&Measurement::SetNumber, number); }
  void SetAllColors(platform::Color color) { SetAll(&Measurement::SetColor, color); }

 private:
  NUV_image::MeasurementFormat FormatMeasurementText(double width, double height) override;

  bool Any(bool (Measurement::*test)() const) const;
  template <typename Setter, typename Value>
  void SetAll(Setter set, const Value& value) {
    for (const auto& measurement : measurements_) std::invoke(set, measurement, value);
  }

  const Formatter formatter_;
  MeasurementDesk desk_;
  std::vector<std::unique_ptr<Measurement>> measurements_;
  NUV_image::Watched<NUV_image::iNOTES> notes_;
  NUV_image::Watched<NUV_image::iSHAPES> shapes_;
};

using iMEASUREMENT_OBJECTS = TanMeasurementObjectSetImpl;

}  // namespace NUV_image_impl
