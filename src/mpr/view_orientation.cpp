#include "mpr/view_orientation.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "platform/text.h"
#include "stack/instance_stack.h"

namespace NUV_image {
namespace {

using Direction = TgbViewImageOrientation::Direction;
using Vector = TgbViewImageOrientation::Vector;

constexpr double kNotQuiteZero = -0.001;  // still counts as positive
constexpr double kSlanted = 0.5;          // a second component above this has its letter too

// The first of the longest components.
std::size_t MainAxis(const Vector& vector) {
  return std::ranges::max_element(vector, {}, [](double part) { return std::abs(part); }) - vector.begin();
}

// From which side to which the patient's axis is run through.
std::pair<PatientSide, PatientSide> SidesAlong(std::size_t axis, bool forward) {
  constexpr std::pair<PatientSide, PatientSide> kAxes[] = {
      {kRight, kLeft}, {kAnterior, kPosterior}, {kFeet, kHead}};
  const auto [from, to] = kAxes[axis];
  return forward ? std::pair(from, to) : std::pair(to, from);
}

Direction DirectionOf(const Vector& cosines) {
  Direction direction;
  const std::size_t main = MainAxis(cosines);
  std::tie(direction.from, direction.to) = SidesAlong(main, cosines[main] >= kNotQuiteZero);
  for (std::size_t axis = 0; axis < cosines.size() && direction.also_from == kNoSide; ++axis) {
    if (axis == main || !(std::abs(cosines[axis]) > kSlanted)) continue;
    std::tie(direction.also_from, direction.also_to) = SidesAlong(axis, cosines[axis] > 0);
  }
  return direction;
}

std::string LetterOf(PatientSide side) {
  return side == kNoSide ? "" : std::string(1, "RLAPFH"[std::countr_zero<std::uint8_t>(side)]);
}

std::u16string GetLetterText(PatientSide side, PatientSide also) {
  return platform::Widen((side == kNoSide ? " " : LetterOf(side)) + LetterOf(also));
}

Vector FirstSliceStep(const ndl::TanDICOMInstanceStack& image_set) {
  if (image_set.GetImageCount() < 2) return {};
  const auto &first = image_set.GetImage(0).imagePlane(), &second = image_set.GetImage(1).imagePlane();
  Vector step{};
  if (first.present && second.present) {
    std::ranges::transform(second.position, first.position, step.begin(), std::minus{});
  }
  return step;
}

}  // namespace

EdgeLetters EdgeLetters::Turned(const ViewOrientation& orientation) const {
  const std::int32_t degrees = platform::Truncate(orientation.rotation);
  EdgeLetters turned = *this;
  for (std::int32_t turns = (degrees < 0 ? degrees + 360 : degrees) / 90 % 4; turns > 0; --turns) {
    turned = {turned.bottom, turned.left, turned.top, turned.right};
  }
  if (orientation.flip_horizontal) turned.left.swap(turned.right);
  if (orientation.flip_vertical) turned.top.swap(turned.bottom);
  return turned;
}

TgbViewImageOrientation::TgbViewImageOrientation(const ndl::TanDICOMInstanceStack& image_set,
                                                 std::int32_t image) {
  if (image_set.GetImageCount() == 0) return;
  const ndl::TanDICOMImageViewImagePlane& plane = image_set.GetImage(image).imagePlane();
  // A frame that tells only its spacing has a plane without directions.
  if (plane.present && plane.rowDirection != Vector{})
    *this = {plane.rowDirection, plane.columnDirection, FirstSliceStep(image_set)};
}

TgbViewImageOrientation::TgbViewImageOrientation(const Vector& row, const Vector& column,
                                                 const Vector& slice_step)
    : row_(DirectionOf(row)), column_(DirectionOf(column)) {
  const double product = row[MainAxis(row)] * column[MainAxis(column)];
  FindSliceDirection(product > 0);
  slice_order_positive_ = product * slice_step[MainAxis(slice_step)] > 0;
}

void TgbViewImageOrientation::FindSliceDirection(bool right_handed) {
  if (!IsAxial() && !IsCoronal() && !IsSagittal()) return;
  std::tie(slice_.from, slice_.to) = SidesAlong(IsSagittal() ? 0 : IsCoronal() ? 1 : 2, !right_handed);

  // Where rows or columns lean toward one of these sides, the slices lean toward theirs.
  const auto leaning = [&](PatientSide side) {
    PatientSide also = kNoSide;
    for (const Direction& other : {row_, column_}) {
      if (other.also_from == side) also = other.from;
      if (other.also_to == side) also = other.to;
    }
    return also;
  };
  slice_.also_from = leaning(slice_.from);
  slice_.also_to = leaning(slice_.to);
}

std::pair<const Direction&, const Direction&> TgbViewImageOrientation::DirectionsOf(VolumePlane plane) const {
  return {plane == VolumePlane::kColumnSlice ? column_ : row_,
          plane == VolumePlane::kRowColumn ? column_ : slice_};
}

bool TgbViewImageOrientation::Is(VolumePlane plane, PlaneCode code) const {
  const auto [across, down] = DirectionsOf(plane);
  const auto sides = static_cast<std::uint8_t>(code);
  return (across.from & sides) && (down.from & sides);
}

PlaneCode TgbViewImageOrientation::CodeOf(VolumePlane plane) const {
  const auto [across, down] = DirectionsOf(plane);
  return static_cast<PlaneCode>(across.from | across.to | down.from | down.to);
}

std::optional<VolumePlane> TgbViewImageOrientation::FindPlane(PlaneCode code) const {
  for (const auto plane : {VolumePlane::kRowColumn, VolumePlane::kRowSlice, VolumePlane::kColumnSlice}) {
    if (CodeOf(plane) == code) return plane;
  }
  return std::nullopt;
}

EdgeLetters TgbViewImageOrientation::GetLetters(VolumePlane plane) const {
  const auto [across, down] = DirectionsOf(plane);
  return {GetLetterText(across.from, across.also_from), GetLetterText(down.from, down.also_from),
          GetLetterText(across.to, across.also_to), GetLetterText(down.to, down.also_to)};
}

std::string TgbViewImageOrientation::GetPatientOrientationText() const {
  return IsValid() ? LetterOf(row_.to) + '\\' + LetterOf(column_.to) : "";
}

std::u16string PlaneName(PlaneCode code) {
  switch (code) {
    case PlaneCode::kAxial:
      return u"Axial";
    case PlaneCode::kCoronal:
      return u"Coronal";
    case PlaneCode::kSagittal:
      return u"Sagittal";
  }
  return u"";
}

}  // namespace NUV_image
