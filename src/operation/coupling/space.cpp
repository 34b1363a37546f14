#include "operation/coupling/space.h"

#include <algorithm>

namespace NUV_image {
namespace {

using platform::RealPoint;

constexpr double kParallelCosine = 0.8;
// In mm: a plane that comes so near a corner touches it.
constexpr double kTouching = 0.01;
constexpr double kNoSlope = 0.000001;

// Top, bottom, left and right, in parts of the image.
constexpr PlaneCut kEdges[] = {{{0, 0}, {1, 0}}, {{0, 1}, {1, 1}}, {{0, 0}, {0, 1}}, {{1, 0}, {1, 1}}};

// Nothing also for an edge that lies in the plane: its two neighbours have its ends.
std::optional<RealPoint> Crossing(const ImageRectangle& other, const ImageRectangle& image,
                                  const PlaneCut& edge) {
  const auto height = [&](RealPoint part) { return Dot(other.Normal(), image.At(part) - other.corner); };
  const double from = height(edge.from), to = height(edge.to), slope = from - to;
  const bool crosses = std::isfinite(slope) && std::abs(slope) > kNoSlope &&
                       std::min(from, to) <= kTouching && std::max(from, to) >= -kTouching;
  if (!crosses) return std::nullopt;
  return edge.from + (edge.to - edge.from) * std::clamp(from / slope, 0.0, 1.0);
}

}  // namespace

PatientVector ImageRectangle::Normal() const {
  return {row.y * column.z - row.z * column.y, row.z * column.x - row.x * column.z,
          row.x * column.y - row.y * column.x};
}

bool ImageRectangle::IsParallelTo(const ImageRectangle& other) const {
  return std::abs(Dot(Normal(), other.Normal())) > kParallelCosine;
}

std::optional<PlaneCut> ComputePlanesSegment(const ImageRectangle& other, const ImageRectangle& image,
                                             platform::Size pixels) {
  if (other.IsParallelTo(image)) return std::nullopt;
  std::optional<PlaneCut> cut;
  for (const PlaneCut& edge : kEdges) {
    const auto part = Crossing(other, image, edge);
    if (!part) continue;
    const RealPoint end{part->x * pixels.width, part->y * pixels.height};
    // A corner is found twice, so the other end is the farthest.
    if (!cut) cut = {end, end};
    if ((end - cut->from).Length() > (cut->to - cut->from).Length()) cut->to = end;
  }
  return cut;
}

}  // namespace NUV_image
