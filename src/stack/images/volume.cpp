#include "stack/images/volume.h"

#include <algorithm>
#include <cmath>

namespace ndl {
namespace {

using Plane = TanDICOMImageViewImagePlane;
using components::Vector;

constexpr double kCosineTolerance = 0.005;
constexpr double kStepTolerance = 0.3;  // millimetres

Vector Step(const Plane& from, const Plane& to) { return Vector{to.position} - Vector{from.position}; }

bool IsSameDirection(const Plane::Vector& a, const Plane::Vector& b) {
  return std::ranges::equal(a, b, [](double x, double y) { return std::abs(x - y) < kCosineTolerance; });
}

// Null when there is no such image, or its plane isn't known.
const Plane* PlaneOf(const TanDICOMInstanceStackImageSet& images, std::int32_t index) {
  if (index < 0 || index >= images.Count()) return nullptr;
  const Plane& plane = images.At(index).imagePlane();
  return plane.present ? &plane : nullptr;
}

}  // namespace

Vector GetFramePositionStep(const TanDICOMInstanceStackImageSet& images) {
  const Plane *first = PlaneOf(images, 0), *second = PlaneOf(images, 1);
  return first && second ? Step(*first, *second) : Vector{};
}

double GetFrameSpacing(const TanDICOMInstanceStackImageSet& images) {
  return Length(GetFramePositionStep(images));
}

bool IsRegularStep(const Plane& first, const Plane& second, const Plane& third) {
  return IsSameDirection(third.rowDirection, second.rowDirection) &&
         IsSameDirection(third.columnDirection, second.columnDirection) &&
         Length(Step(second, third) - Step(first, second)) < kStepTolerance;
}

bool BreaksRegularVolume(const TanDICOMInstanceStackImageSet& images, std::int32_t index) {
  for (std::int32_t start = index - 2; start <= index; ++start) {
    const Plane *first = PlaneOf(images, start), *second = PlaneOf(images, start + 1),
                *third = PlaneOf(images, start + 2);
    if (first && second && third && !IsRegularStep(*first, *second, *third)) return true;
  }
  return false;
}

}  // namespace ndl
