#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "include/components/vector.h"
#include "include/components/volume.h"
#include "platform/geometry.h"

namespace sampling {

using components::Axis;
using components::SlabMode;
using components::Vector;
using enum components::Axis;

// Numbers of voxels along x, y and z.
using Index = std::array<std::int32_t, 3>;

// A description that was found sound. Points are in mm from the centre of the voxel (0, 0, 0).
class Volume {
 public:
  // The longest edge of a volume or a plane: the sum of so many samples fits 32 bits.
  static constexpr std::int32_t kMaxExtent = 32767;

  static std::optional<Volume> From(const components::VolumeDescription& description);

  const Index& size() const { return size_; }
  // The same unless its slices slide.
  const Index& slice_size() const { return slice_size_; }
  bool HasSlidingSlices() const { return description_.sliding.has_value(); }
  const Vector& spacing() const { return spacing_; }
  Vector Centre() const;
  // Whether a picture of it can be that large. One that would have far more pixels than the volume has voxels
  // comes of a spacing that can't be meant.
  bool CanFill(platform::Size picture) const;
  // A way through the volume, as it runs through slices that are put straight above each other.
  Vector Straightened(const Vector& way) const { return way - slide_ * (way[kZ] / spacing_[kZ]); }
  // The same for a point, from the first voxel of the lowest slice.
  Vector PointInSlices(const Vector& point) const { return Straightened(point - lowest_); }
  // Where a voxel of a slice lies, counted in the volume's.
  Vector PlaceOf(const Index& voxel) const;
  SlabMode mode() const { return description_.mode; }
  std::uint16_t fill() const { return description_.fill; }

  // What follows needs them.
  bool HasSlices() const { return description_.slices != nullptr; }

  // Calls `action` with a value of the type that the samples have.
  template <typename Action>
  auto WithSampleType(Action action) const {
    if (description_.bits_allocated == 8) return action(std::uint8_t{});
    return description_.is_signed ? action(std::int16_t{}) : action(std::uint16_t{});
  }

  // Bottom row first. Null when the slice is missing.
  template <typename Sample>
  const Sample* Slice(std::int32_t z) const {
    return static_cast<const Sample*>(description_.slices[z]);
  }
  template <typename Sample>
  const Sample* Row(std::int32_t y, std::int32_t z) const {
    const Sample* slice = Slice<Sample>(z);
    return slice ? slice + (slice_size_[kY] - 1 - y) * slice_size_[kX] : nullptr;
  }

  // Nothing outside the slices or in a missing slice.
  std::optional<std::int32_t> ValueAt(const Index& voxel) const;

 private:
  explicit Volume(const components::VolumeDescription& description);

  components::VolumeDescription description_;
  Index size_;
  Index slice_size_;
  Vector spacing_;
  Vector lowest_{};
  Vector slide_{};
};

}  // namespace sampling
