#include "stack/images/volume.h"

#include <algorithm>
#include <cmath>

namespace ndl {
namespace {

using Plane = TanDICOMImageViewImagePlane;
using Vector = Plane::Vector;

constexpr double kCosineTolerance = 0.005;
constexpr double kStepTolerance = 0.3;  // millimetres

Vector Difference(const Vector& a, const Vector& b) { return {a[0] - b[0], a[1] - b[1], a[2] - b[2]}; }
double Length(const Vector& v) { return std::sqrt(v[0] * v[0] + v[1] * v[1] + v[2] * v[2]); }
Vector Step(const Plane& from, const Plane& to) { return Difference(to.position, from.position); }

bool IsSameDirection(const Vector& a, const Vector& b) {
  return std::ranges::all_of(Difference(a, b), [](double gap) { return std::abs(gap) < kCosineTolerance; });
}

// Null when there is no such image, or its plane isn't known.
const Plane* PlaneOf(const TanDICOMInstanceStackImageSet& images, std::int32_t index) {
  if (index < 0 || index >= images.Count()) return nullptr;
  const Plane& plane = images.At(index).imagePlane();
  return plane.present ? &plane : nullptr;
}

Vector FirstStep(const TanDICOMInstanceStackImageSet& images) {
  const Plane *first = PlaneOf(images, 0), *second = PlaneOf(images, 1);
  return first && second ? Step(*first, *second) : Vector{};
}

}  // namespace

double GetFramePositionStepZ(const TanDICOMInstanceStackImageSet& images) { return FirstStep(images)[2]; }
double GetFrameSpacing(const TanDICOMInstanceStackImageSet& images) { return Length(FirstStep(images)); }

bool IsRegularStep(const Plane& first, const Plane& second, const Plane& third) {
  return IsSameDirection(third.rowDirection, second.rowDirection) &&
         IsSameDirection(third.columnDirection, second.columnDirection) &&
         Length(Difference(Step(second, third), Step(first, second))) < kStepTolerance;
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
