/*
 * Checks the description of a volume and then answers where its voxels lie and what they hold.
 * `From` builds the object first, because its checks need the derived sizes and spacing, and hands
 * it out only if they pass. `size_` is the extent of the volume and `slice_size_` that of the
 * slices in memory, which differ only when the slices slide.
 */
#include "components/sampling/volume.h"

#include <algorithm>

namespace sampling {

Volume::Volume(const components::VolumeDescription& description)
    : description_(description),
      size_{description.columns, description.rows, description.count},
      slice_size_(size_),
      spacing_{description.column_spacing, description.row_spacing, description.slice_spacing} {
  // A spacing of zero stands for 1 mm. This has to come before `From` tests for positive spacings
  // and before anything divides by them.
  std::ranges::replace(spacing_, 0.0, 1.0);
  // The z parts stay zero, so straightening moves a point only within its slice.
  if (const auto& slices = description.sliding) {
    slice_size_ = {slices->columns, slices->rows, description.count};
    lowest_ = {slices->first[kX], slices->first[kY], 0};
    slide_ = {slices->step[kX], slices->step[kY], 0};
  }
}

std::optional<Volume> Volume::From(const components::VolumeDescription& description) {
  const Volume volume(description);
  const auto is_extent = [](std::int32_t count) { return count > 0 && count <= kMaxExtent; };
  // NaN fails too, since comparisons with it are false.
  const bool sound =
      description.samples_per_pixel == 1 && description.mode <= SlabMode::kMaximum &&
      (description.bits_allocated == 8 || description.bits_allocated == 16) &&
      std::ranges::all_of(volume.size_, is_extent) && std::ranges::all_of(volume.slice_size_, is_extent) &&
      std::isfinite(Length(volume.lowest_)) && Length(volume.slide_ / volume.spacing_) <= kMaxExtent &&
      std::ranges::all_of(volume.spacing_, [](double mm) { return mm > 0 && std::isnormal(mm); });
  const auto [columns, rows, count] = volume.size_;
  // `sound` goes first: with extents of at most 32767, the product in `CanFill` fits 64 bits.
  const bool fits = sound && volume.CanFill({columns, rows}) && volume.CanFill({columns, count}) &&
                    volume.CanFill({rows, count});
  return fits ? std::optional(volume) : std::nullopt;
}

// Halfway between the outermost voxel centres: 5 voxels of 2 mm give 4 mm.
Vector Volume::Centre() const {
  Vector centre;
  for (const Axis axis : {kX, kY, kZ}) centre[axis] = (size_[axis] - 1) * spacing_[axis] / 2;
  return centre;
}

// A volume of 10 x 10 x 10 would allow 16000 pixels, so the fixed floor of 1048576 applies.
bool Volume::CanFill(platform::Size picture) const {
  constexpr std::int64_t kPixelsPerVoxel = 16, kAlwaysFine = 1 << 20;
  const std::int64_t voxels = std::int64_t{slice_size_[kX]} * slice_size_[kY] * slice_size_[kZ];
  return !picture.IsEmpty() && std::max(picture.width, picture.height) <= kMaxExtent &&
         picture.Area() <= std::max(voxels * kPixelsPerVoxel, kAlwaysFine);
}

// A slide of 3 mm at a spacing of 1.5 mm moves slice 2 by 4 voxels.
Vector Volume::PlaceOf(const Index& voxel) const {
  const auto [x, y, z] = voxel;
  return Vector{1.0 * x, 1.0 * y, 1.0 * z} + (lowest_ + slide_ * z) / spacing_;
}

// The bounds come first because `Row` doesn't check them.
std::optional<std::int32_t> Volume::ValueAt(const Index& voxel) const {
  for (const Axis axis : {kX, kY, kZ}) {
    if (voxel[axis] < 0 || voxel[axis] >= slice_size_[axis]) return std::nullopt;
  }
  return WithSampleType([&]<typename Sample>(Sample) {
    const Sample* row = Row<Sample>(voxel[kY], voxel[kZ]);
    return row ? std::optional<std::int32_t>(row[voxel[kX]]) : std::nullopt;
  });
}

}  // namespace sampling
