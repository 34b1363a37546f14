// Images as rectangles in the patient's space.
#pragma once

#include <cmath>
#include <optional>

#include "include/engine/plane_records.h"
#include "platform/real_geometry.h"

namespace NUV_image {

inline PatientVector operator+(PatientVector a, PatientVector b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
inline PatientVector operator-(PatientVector a, PatientVector b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
inline PatientVector operator*(PatientVector v, double factor) {
  return {v.x * factor, v.y * factor, v.z * factor};
}
inline double Dot(PatientVector a, PatientVector b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
inline double Length(PatientVector v) { return std::sqrt(Dot(v, v)); }

// But for what rounding does to directions, and to places in mm.
inline bool IsSame(PatientVector a, PatientVector b) {
  constexpr double kTolerance = 0.005;
  const auto [x, y, z] = a - b;
  return std::abs(x) < kTolerance && std::abs(y) < kTolerance && std::abs(z) < kTolerance;
}

struct ImageRectangle {
  // That image of a run.
  static ImageRectangle Of(const IMAGE_PLANE_DATA& run, std::int32_t image = 0) {
    return {run.corner + run.step * image, run.row, run.column, run.width, run.height};
  }

  // (0, 0) is the top left corner, and (1, 1) the bottom right one.
  PatientVector At(platform::RealPoint part) const {
    return corner + row * (part.x * width) + column * (part.y * height);
  }
  PatientVector Centre() const { return At({0.5, 0.5}); }
  PatientVector Normal() const;
  // Roughly: the two meet at less than 37 degrees.
  bool IsParallelTo(const ImageRectangle& other) const;
  bool IsTurnedLike(const ImageRectangle& other) const {
    return IsSame(row, other.row) && IsSame(column, other.column);
  }

  PatientVector corner;
  PatientVector row;
  PatientVector column;
  double width = 0;
  double height = 0;
};

struct PlaneCut {
  platform::RealPoint from;
  platform::RealPoint to;
};

// Where the endless plane of `other` crosses `image`, which has so many `pixels`: from one edge to another,
// counted from the top left corner. Nothing when it misses the image, or is parallel to it.
std::optional<PlaneCut> ComputePlanesSegment(const ImageRectangle& other, const ImageRectangle& image,
                                             platform::Size pixels);

}  // namespace NUV_image
