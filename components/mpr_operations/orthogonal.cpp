#include "components/mpr_operations/orthogonal.h"

#include <numeric>

#include "components/sampling/reslice.h"
#include "components/sampling/slab_rules.h"
#include "platform/system/parallel.h"

namespace mpr_operations {
namespace {

using namespace sampling;

// A slab that begins halfway between two voxels takes the later one, however its numbers were rounded.
constexpr double kTieBreak = 1e-6;
// Waiting for a sample that lies far from the last one.
constexpr std::int64_t kNanosecondsPerJump = 10;

// Numbers of voxels along an axis; never empty.
struct Range {
  std::int32_t first;
  std::int32_t end;
};

Range RangeOf(const Volume& volume, Axis axis, components::Slab slab) {
  const std::int32_t size = volume.size()[axis];
  const double spacing = volume.spacing()[axis];
  const double thickness = std::max(spacing, slab.thickness);
  const double start = (size * spacing - thickness) / 2 + slab.position;
  const double first = std::floor(start / spacing + 0.5 + kTieBreak);
  const double count = std::trunc(thickness / spacing + 0.5);
  Range range;
  range.first = std::clamp(platform::Truncate(first), 0, size - 1);
  range.end = std::clamp(platform::Truncate(first + count), range.first + 1, size);
  const std::int32_t middle = (range.first + range.end) / 2;
  return volume.mode() == SlabMode::kMiddle ? Range{middle, middle + 1} : range;
}

// For the views in which the rows of the slices lie behind each other. `row_at` gives those of `range`.
template <typename Rule, typename RowAt>
void CombineRows(const Volume& volume, Range range, RowAt row_at, std::uint16_t* output) {
  constexpr std::int32_t kPiece = 1024;
  std::int32_t totals[kPiece];
  for (std::int32_t left = 0; left < volume.size()[kX]; left += kPiece) {
    const std::int32_t width = std::min(kPiece, volume.size()[kX] - left);
    std::fill_n(totals, width, Rule::kStart);
    std::int32_t count = 0;
    for (std::int32_t layer = range.first; layer < range.end; ++layer) {
      const auto* row = row_at(layer);
      if (!row) continue;
      std::transform(totals, totals + width, row + left, totals, Rule::Add);
      ++count;
    }
    std::transform(totals, totals + width, output + left, [&, fill = volume.fill()](std::int32_t total) {
      return count ? NearestSample(Rule::Result(total, count)) : fill;
    });
  }
}

// For the view in which a stretch of each row of a slice becomes a pixel.
template <typename Sample, typename Rule>
void CombineColumns(const Volume& volume, Range range, std::int32_t z, std::uint16_t* output) {
  for (std::int32_t y = 0; y < volume.size()[kY]; ++y) {
    const Sample* row = volume.Row<Sample>(y, z);
    const auto total = [&] {
      return std::accumulate(row + range.first, row + range.end, Rule::kStart, Rule::Add);
    };
    output[y] = row ? NearestSample(Rule::Result(total(), range.end - range.first)) : volume.fill();
  }
}

template <typename Sample, typename Rule>
void CutRow(const Volume& volume, Axis across, Range range, std::int32_t level, std::uint16_t* output) {
  if (across == kX) return CombineColumns<Sample, Rule>(volume, range, level, output);
  const auto row_at = [&](std::int32_t layer) {
    return across == kZ ? volume.Row<Sample>(level, layer) : volume.Row<Sample>(layer, level);
  };
  CombineRows<Rule>(volume, range, row_at, output);
}

// The same slab, for slices that share no rows and columns with the volume.
Plane PlaneOf(const Volume& volume, const ViewAxes& view, Range range) {
  const Vector& spacing = volume.spacing();
  const auto voxels = [&](Axis axis, double count) { return UnitVector(axis) * (count * spacing[axis]); };
  const platform::Size size = SizeOf(volume, view);
  return {.size = size,
          .first = voxels(view.vertical, size.height - 1) +
                   voxels(view.across, (range.first + range.end - 1) / 2.0),
          .next_column = voxels(view.right, 1),
          .next_row = voxels(view.vertical, -1),
          .normal = UnitVector(view.across),
          .thickness = (range.end - range.first) * spacing[view.across]};
}

}  // namespace

void CutView(const Volume& volume, const ViewAxes& view, components::Slab slab, std::uint16_t* output) {
  const Range range = RangeOf(volume, view.across, slab);
  const platform::Size size = SizeOf(volume, view);
  if (volume.HasSlidingSlices()) return Reslice(volume, PlaneOf(volume, view, range), output);
  const std::int64_t cost_of_pixel =
      1 + (range.end - range.first) / 4 + (view.across == kX) * kNanosecondsPerJump;
  volume.WithSampleType([&]<typename Sample>(Sample) {
    WithSlabRule<std::int32_t>(volume.mode(), [&]<typename Rule>(Rule) {
      platform::ParallelFor(size.height, size.width * cost_of_pixel, [&](std::int32_t row) {
        CutRow<Sample, Rule>(volume, view.across, range, size.height - 1 - row, output + row * size.width);
      });
    });
  });
}

}  // namespace mpr_operations
