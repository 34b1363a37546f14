/*
 * Judges whether the images of a set lie evenly enough to form a volume, and how far apart they
 * are. The step from the first image to the second is the basis, refined by the mean over the
 * whole set once the last plane is known. BreaksRegularVolume measures a single image against that
 * step and against its neighbours.
 */
#include "stack/images/volume.h"

#include <algorithm>
#include <cmath>

namespace ndl {
namespace {

using Plane = TanDICOMImageViewImagePlane;
using components::Vector;

constexpr double kCosineTolerance = 0.005;
// In millimetres.
constexpr double kStepTolerance = 0.3;
constexpr double kRoundingOfSteps = 0.0001;
constexpr double kRoundingOfSpacing = 0.001;  // of the spacing

Vector Step(const Plane& from, const Plane& to) { return Vector{to.position} - Vector{from.position}; }

// Whether both have pixels of one size, and are turned alike.
bool HaveEqualPixels(const Plane& a, const Plane& b) {
  const auto turned_alike = [](double x, double y) { return std::abs(x - y) < kCosineTolerance; };
  // Relative to the first spacing: 0.5 mm may differ by 0.0005 mm.
  const auto as_large = [](double x, double y) { return std::abs(x - y) <= kRoundingOfSpacing * x; };
  return std::ranges::equal(a.rowDirection, b.rowDirection, turned_alike) &&
         std::ranges::equal(a.columnDirection, b.columnDirection, turned_alike) &&
         std::ranges::equal(a.pixelSpacing, b.pixelSpacing, as_large);
}

// Compares the steps as vectors, so a turn counts as much as a change of length.
bool IsRegularStep(const Plane& first, const Plane& second, const Plane& third) {
  return Length(Step(second, third) - Step(first, second)) < kStepTolerance;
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
  if (!first || !second) return {};
  const Vector step = Step(*first, *second);
  const Plane* last = PlaneOf(images, images.Count() - 1);
  // The second image exists here, so the divisor is at least 1.
  const Vector mean = last ? Step(*first, *last) * (1.0 / (images.Count() - 1)) : step;
  const double difference = Length(mean - step);
  // A first step of 0.6 mm with a mean of 0.625 gives the mean, which keeps a rounding error from
  // growing with the index. A mean that is 0.3 mm or more away speaks for uneven images, and the
  // first step stands.
  return difference > kRoundingOfSteps && difference < kStepTolerance ? mean : step;
}

double GetFrameSpacing(const TanDICOMInstanceStackImageSet& images) {
  return Length(GetFramePositionStep(images));
}

std::optional<Vector> GetStepInVolume(const TanDICOMInstanceStackImageSet& images) {
  const Plane* first = PlaneOf(images, 0);
  if (!first) return std::nullopt;
  const Vector step = GetFramePositionStep(images), row{first->rowDirection}, column{first->columnDirection};
  // The step along the rows, along the columns and along the normal of the first image.
  const Vector parts{Dot(step, row), Dot(step, column), Dot(step, Cross(row, column))};
  // Refuses a stack that shifts sideways at least as much as it advances, and so also one whose
  // images share a place.
  return std::hypot(parts[0], parts[1]) < std::abs(parts[2]) ? std::optional(parts) : std::nullopt;
}

bool BreaksRegularVolume(const TanDICOMInstanceStackImageSet& images, std::int32_t index) {
  const Plane *origin = PlaneOf(images, 0), *image = PlaneOf(images, index);
  // `index` must be one of the set's, since At is called without a check.
  if (!origin || !images.At(index).IsComplete()) return false;  // no volume at all, or not read yet
  if (images.At(index).valueScale() != images.At(0).valueScale()) return true;
  if (!image || !HaveEqualPixels(*origin, *image)) return true;
  // Measured from the first image, because small deviations between neighbours can add up
  // unnoticed.
  const Vector even = GetFramePositionStep(images) * index;
  if (Length(Step(*origin, *image) - even) >= kStepTolerance) return true;
  // Visits the three triples that contain the image: for index 5 they start at 3, 4 and 5. Those
  // that reach past an end of the set, or hold an unknown plane, are skipped.
  for (std::int32_t start = index - 2; start <= index; ++start) {
    const Plane *first = PlaneOf(images, start), *second = PlaneOf(images, start + 1),
                *third = PlaneOf(images, start + 2);
    if (first && second && third && !IsRegularStep(*first, *second, *third)) return true;
  }
  return false;
}

}  // namespace ndl
