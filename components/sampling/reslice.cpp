#include "components/sampling/reslice.h"

#include <cstring>

#include "components/sampling/slab_rules.h"
#include "platform/system/parallel.h"
#include "platform/wide_vectors.h"

namespace sampling {
namespace {

// More than the diagonal of any volume has.
constexpr std::int32_t kMaxLayers = 4 * Volume::kMaxExtent;
constexpr std::int64_t kNanosecondsPerPoint = 3;

// Places are counted in voxels, in fixed point, so that stepping along a ray is exact. Only the high bits of
// a fraction weigh the voxels: the others take up the rounding, and a point that is meant to be the centre of
// a voxel is just that.
using Place = std::array<std::int64_t, 3>;
constexpr int kFractionBits = 40;
constexpr int kWeightBits = 20;
constexpr int kSlackBits = kFractionBits - kWeightBits;
constexpr std::int64_t kVoxel = std::int64_t{1} << kFractionBits;
constexpr std::int64_t kSlack = std::int64_t{1} << kSlackBits;
constexpr std::int64_t kFullWeight = 1 << kWeightBits;

// An interpolated value has a fraction too, and still fits 32 bits.
constexpr int kValueBits = 14;
constexpr std::int32_t kValueScale = 1 << kValueBits;

// The two voxels that a place lies between, along one axis. They are the same when it lies on one.
struct Neighbours {
  explicit Neighbours(std::int64_t place)
      : low(place >> kFractionBits),
        high((place + kVoxel - kSlack) >> kFractionBits),
        weight((place >> kSlackBits) & (kFullWeight - 1)) {}

  // Times the full weight.
  std::int64_t Mix(std::int64_t at_low, std::int64_t at_high) const {
    return at_low * kFullWeight + (at_high - at_low) * weight;
  }

  std::int64_t low, high, weight;
};

// The points of a pixel that lie in the volume.
struct Ray {
  Place first = {};
  std::int32_t count = 0;
};

// Finds the ray of each pixel. Its y counts from the bottom, as the rows of a slice do.
class RayCaster {
 public:
  RayCaster(const Volume& volume, const Plane& plane, const Layers& layers)
      : count_(layers.count), size_(volume.slice_size()) {
    const Vector unit = {volume.spacing()[kX], -volume.spacing()[kY], volume.spacing()[kZ]};
    const Vector start = plane.first - layers.step * ((count_ - 1) / 2.0);
    first_ = volume.PointInSlices(start) / unit + UnitVector(kY) * (size_[kY] - 1);
    next_column_ = volume.Straightened(plane.next_column) / unit;
    next_row_ = volume.Straightened(plane.next_row) / unit;
    next_layer_ = volume.Straightened(layers.step) / unit;
    for (const Axis axis : {kX, kY, kZ}) {
      step_[axis] = platform::Truncate<std::int64_t>(next_layer_[axis] * kVoxel);
      layers_per_voxel_[axis] = step_[axis] ? 1 / next_layer_[axis] : 0;
    }
  }

  const Place& step() const { return step_; }

  Ray RayAt(std::int32_t column, std::int32_t row) const {
    const Vector start = first_ + next_row_ * row + next_column_ * column;
    double enter = 0, leave = count_ - 1;
    Place origin;
    for (const Axis axis : {kX, kY, kZ}) {
      if (!(std::abs(start[axis]) < 2 * kMaxLayers)) return {};
      origin[axis] = static_cast<std::int64_t>(start[axis] * kVoxel) + kSlack / 2;
      if (step_[axis] == 0) {
        if (!IsInside(origin[axis], axis)) return {};
        continue;
      }
      const double at_near_side = (-kMargin - start[axis]) * layers_per_voxel_[axis];
      const double at_far_side = (size_[axis] - 1 + kMargin - start[axis]) * layers_per_voxel_[axis];
      enter = std::max(enter, std::min(at_near_side, at_far_side));
      leave = std::min(leave, std::max(at_near_side, at_far_side));
    }
    return enter <= leave ? Trimmed(origin, enter, leave) : Ray{};
  }

 private:
  // Voxels: wider than the slack, so that the estimate in floating point loses no point.
  static constexpr double kMargin = 2.0 / kFullWeight;

  bool IsInside(std::int64_t place, Axis axis) const {
    return place >= 0 && place < (size_[axis] - 1) * kVoxel + kSlack;
  }

  // What lies between two points of the volume is inside as well.
  Ray Trimmed(const Place& origin, std::int32_t first, std::int32_t last) const {
    const auto at = [&](std::int32_t layer) {
      return Place{origin[kX] + layer * step_[kX], origin[kY] + layer * step_[kY],
                   origin[kZ] + layer * step_[kZ]};
    };
    const auto inside = [&](const Place& p) {
      return IsInside(p[kX], kX) && IsInside(p[kY], kY) && IsInside(p[kZ], kZ);
    };
    while (first <= last && !inside(at(first))) ++first;
    while (first < last && !inside(at(last))) --last;
    return {at(first), last - first + 1};
  }

  std::int32_t count_;
  Index size_;
  Vector first_, next_column_, next_row_, next_layer_, layers_per_voxel_;
  Place step_;
};

// The values of points, in 1/`kValueScale`, put together by a slab rule.
template <typename Rule>
struct Tally {
  void Add(std::int64_t value) { total = Rule::Add(total, value), ++count; }

  std::int64_t total = Rule::kStart;
  std::int32_t count = 0;
};

template <typename Sample>
std::int64_t Bilinear(const Sample* slice, std::int64_t columns, Neighbours x, Neighbours y) {
  const Sample* low = slice + y.low * columns;
  const Sample* high = slice + y.high * columns;
  return y.Mix(x.Mix(low[x.low], low[x.high]), x.Mix(high[x.low], high[x.high])) >>
         (2 * kWeightBits - kValueBits);
}

template <typename Sample, typename Rule>
Tally<Rule> FollowRay(const Volume& volume, const Ray& ray, const Place& step) {
  const std::int64_t columns = volume.slice_size()[kX];
  Tally<Rule> tally;
  auto [x, y, z] = ray.first;
  for (std::int32_t left = ray.count; left > 0; --left, x += step[kX], y += step[kY], z += step[kZ]) {
    const Neighbours across(x), up(y), slices(z);
    const Sample* low = volume.Slice<Sample>(slices.low);
    const Sample* high = volume.Slice<Sample>(slices.high);
    if (!low || !high) continue;
    tally.Add(slices.Mix(Bilinear(low, columns, across, up), Bilinear(high, columns, across, up)) >>
              kWeightBits);
  }
  return tally;
}

// The same for a ray that stays in one slice of at least 2 x 2 voxels, as all those of a projection about z
// do. It goes in batches, so that all but the fetching of the voxels is done on many points at once.
template <typename Sample, typename Rule>
WITH_WIDE_VECTORS Tally<Rule> FollowRayInSlice(const Sample* slice, Index size, Ray ray, Place step) {
  constexpr std::int32_t kBatch = 128;
  std::int32_t offsets[kBatch];
  float across[kBatch], up[kBatch];
  Sample low[kBatch][2], high[kBatch][2];
  // The first of two voxels, and the weight of the second.
  const auto split = [](std::uint64_t place, std::int32_t extent, float& weight) {
    const std::int32_t first = std::min<std::int32_t>(place >> kFractionBits, extent - 2);
    weight = static_cast<std::int32_t>((place >> kSlackBits) - first * kFullWeight) * (1.0f / kFullWeight);
    return first;
  };
  const auto mix = [](float a, float b, float weight) { return a + (b - a) * weight; };

  Tally<Rule> tally;
  std::int64_t x = ray.first[kX], y = ray.first[kY];
  while (const std::int32_t count = std::min(kBatch, ray.count - tally.count)) {
    for (std::int32_t i = 0; i < count; ++i, x += step[kX], y += step[kY]) {
      offsets[i] = split(y, size[kY], up[i]) * size[kX] + split(x, size[kX], across[i]);
    }
    for (std::int32_t i = 0; i < count; ++i) {
      std::memcpy(low[i], slice + offsets[i], sizeof low[i]);
      std::memcpy(high[i], slice + offsets[i] + size[kX], sizeof high[i]);
    }
    for (std::int32_t i = 0; i < count; ++i) {
      const float value =
          mix(mix(low[i][0], low[i][1], across[i]), mix(high[i][0], high[i][1], across[i]), up[i]);
      tally.Add(static_cast<std::int32_t>(value * kValueScale));
    }
  }
  return tally;
}

template <typename Sample, typename Rule>
std::uint16_t Project(const Volume& volume, const Ray& ray, const Place& step) {
  constexpr std::int32_t kWorthABatch = 8;
  const Index& size = volume.slice_size();
  const Neighbours level(ray.first[kZ]);
  const bool in_slice =
      ray.count >= kWorthABatch && step[kZ] == 0 && level.weight == 0 && size[kX] > 1 && size[kY] > 1;
  const Sample* slice = in_slice ? volume.Slice<Sample>(level.low) : nullptr;
  const auto [total, count] = slice ? FollowRayInSlice<Sample, Rule>(slice, size, ray, step)
                                    : FollowRay<Sample, Rule>(volume, ray, step);
  return count ? NearestSample(Rule::Result(total, count) / kValueScale) : volume.fill();
}

}  // namespace

Layers::Layers(const Volume& volume, const Plane& plane) {
  const double distance = 1 / Length(plane.normal / volume.spacing());
  const double thickness = volume.mode() == SlabMode::kMiddle ? 0 : plane.thickness;
  count = std::clamp(platform::Truncate(thickness / distance + 0.5), 1, kMaxLayers);
  step = plane.normal * distance;
}

void Reslice(const Volume& volume, const Plane& plane, std::uint16_t* output) {
  const Layers layers(volume, plane);
  const RayCaster caster(volume, plane, layers);
  const std::int64_t width = plane.size.width;
  volume.WithSampleType([&]<typename Sample>(Sample) {
    WithSlabRule<std::int64_t>(volume.mode(), [&]<typename Rule>(Rule) {
      platform::ParallelFor(plane.size.height, width * layers.count * kNanosecondsPerPoint,
                            [&](std::int32_t row) {
                              for (std::int32_t column = 0; column < width; ++column) {
                                output[row * width + column] =
                                    Project<Sample, Rule>(volume, caster.RayAt(column, row), caster.step());
                              }
                            });
    });
  });
}

}  // namespace sampling
