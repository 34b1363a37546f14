/*
 * Holds the measurements of one cell in an order that matters: the front one is found first by a
 * hit test and changed last, and selecting one brings it to the front. They share the two lists
 * that they draw into, which later insertions get as well. Points for hits and resizing count from
 * the corner of the desk, while the figures use window pixels.
 */
#include "display/measurement/measurement_set.h"

#include <algorithm>

namespace NUV_image_impl {
namespace {

using Measurement = TanMeasurementObjectImpl;

// `end` is exclusive. With three measurements `At` takes 0 to 2, but Insert passes one more and
// also takes 3.
std::int32_t Checked(std::int32_t position, std::int32_t end) {
  if (position < 0 || position >= end) throw std::out_of_range("deque");
  return position;
}

bool IsWithinReach(const Measurement& measurement) {
  return measurement.IsVisible() && measurement.IsEditable();
}

template <typename Test>
std::int32_t FirstIn(const TanMeasurementObjectSetImpl& set, Test test) {
  // `std::invoke` lets the test be a lambda or a member function such as `&Measurement::IsActive`.
  const auto found =
      std::ranges::find_if(set, [&](const auto& measurement) { return std::invoke(test, *measurement); });
  return found == set.end() ? -1 : found - set.begin();
}

// The one that was worked on last comes last: its text gives way to the others, as it does while it is drawn.
// A failure doesn't keep the others from being changed.
template <typename Change>
bool ChangeAll(const TanMeasurementObjectSetImpl& set, Change change) {
  bool all = true;
  // The change stands before `&&`, as otherwise the first failure would skip the rest. An empty
  // set gives true.
  for (auto at = set.end(); at != set.begin();) all = change(**--at) && all;
  return all;
}

}  // namespace

Measurement& TanMeasurementObjectSetImpl::At(std::int32_t position) const {
  return *measurements_[Checked(position, Count())];
}

Measurement& TanMeasurementObjectSetImpl::Insert(std::int32_t position) {
  const auto place = position == NUV_image::kAtEnd ? end() : begin() + Checked(position, Count() + 1);
  IVisualObjectCallback* const callback = this;
  Measurement& measurement = **measurements_.insert(place, std::make_unique<Measurement>(callback));
  measurement.Attach(notes_.get(), shapes_.get());
  return measurement;
}

void TanMeasurementObjectSetImpl::Erase(std::int32_t position) {
  // For an empty set, the last position would be -1, and that throws.
  measurements_.erase(begin() + Checked(position == NUV_image::kAtEnd ? Count() - 1 : position, Count()));
}

void TanMeasurementObjectSetImpl::Clear() {
  measurements_.clear();
  Detach();
}

bool TanMeasurementObjectSetImpl::Attach(NUV_image::iNOTES* notes, NUV_image::iSHAPES* shapes) {
  notes_ = notes;
  shapes_ = shapes;
  for (const auto& measurement : measurements_) measurement->Detach();  // no text gives way to an old one
  return ChangeAll(*this, [&](Measurement& measurement) { return measurement.Attach(notes, shapes); });
}

std::int32_t TanMeasurementObjectSetImpl::HitTest(RealPoint at) const {
  // Reach is tested only after the search, so a locked measurement in front covers those behind
  // it. With the desk's corner at (100, 50), a hit at (10, 20) is tested at (110, 70).
  const std::int32_t hit =
      FirstIn(*this, [&](const Measurement& one) { return one.HitTest(at + desk_.corner()); });
  return hit >= 0 && IsWithinReach(At(hit)) ? hit : -1;
}

Measurement* TanMeasurementObjectSetImpl::SelectAt(RealPoint at) {
  const std::int32_t hit = HitTest(at);
  if (hit < 0) return nullptr;
  if (At(hit).IsActive()) return &At(hit);
  const auto front = measurements_.begin();
  // Moves one to the front and keeps the order of the others: with hit 2, A B C D becomes C A B D.
  std::rotate(front, front + hit, front + hit + 1);
  ActivateFirst();
  return &Front();
}

bool TanMeasurementObjectSetImpl::ActivateFirst() {
  // From the back, so the others are inactive before the first becomes active.
  for (std::int32_t position = Count() - 1; position >= 0; --position) At(position).SetActive(position == 0);
  return !IsEmpty();
}

void TanMeasurementObjectSetImpl::DeactivateActive() {
  // Asks for the bare flag, unlike GetActiveIndex, so that a hidden or locked measurement is
  // deactivated too.
  if (const std::int32_t active = FirstIn(*this, &Measurement::IsActive); active >= 0)
    At(active).SetActive(false);
}

std::int32_t TanMeasurementObjectSetImpl::GetActiveIndex() const {
  return FirstIn(*this, [](const Measurement& one) { return one.IsActive() && IsWithinReach(one); });
}

bool TanMeasurementObjectSetImpl::ResizeAt(RealPoint at, RealPoint& step) {
  const std::int32_t hit = HitTest(at);
  // HitTest has added the corner for itself, so `at` still needs it here.
  return hit >= 0 && At(hit).ResizeAt(at + desk_.corner(), step);
}

bool TanMeasurementObjectSetImpl::MoveEditable(RealPoint step) {
  // Locked measurements are passed over and count as moved. An empty set gives false, where
  // ChangeAll would say true.
  return !IsEmpty() &&
         ChangeAll(*this, [&](Measurement& one) { return !one.IsEditable() || one.MoveBy(step); });
}

bool TanMeasurementObjectSetImpl::Transform(const platform::LinearMap& map) {
  return ChangeAll(*this, [&](Measurement& measurement) {
    const RealPoint centre = measurement.GetCentre();
    // The figure changes about its own centre, and the step carries that about the desk's. When
    // doubling about (100, 100), a centre at (110, 100) goes to (120, 100), a step of (10, 0).
    return measurement.Transform(map, map.About(desk_.centre(), centre) - centre);
  });
}

NUV_image::MeasurementFormat TanMeasurementObjectSetImpl::FormatMeasurementText(double width, double height) {
  return formatter_ ? formatter_(width, height) : NUV_image::MeasurementFormat();
}

bool TanMeasurementObjectSetImpl::Any(bool (Measurement::*test)() const) const {
  return FirstIn(*this, test) >= 0;
}

}  // namespace NUV_image_impl
