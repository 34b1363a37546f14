// The three classes of the MPR-operations component, one interface each, for one thread at a time.
//
// `SetVolume` begins a step and forgets all planes; it refuses a volume that it can't read. The slices are
// read only by pass 0 and by `Locate`, so they may go when the step ends. Pass 0 makes the planes whole, on
// all cores; the later passes find nothing left to refine. An output has room for its whole plane.
#pragma once

#include <array>
#include <cstdint>

#include "include/components/identifiers.h"
#include "include/components/volume.h"

namespace components {

// In mm; the position counts from the centre of the volume.
struct Slab {
  bool operator==(const Slab&) const = default;

  double position = 0;
  double thickness = 0;
};

// Slabs of whole voxels, at least one, across the axes. What a slab has outside the volume is cut off, down
// to the outermost layer of voxels.
//
//   view   across   size              first row in memory   a row runs along
//   0      z        columns x rows    bottom                x
//   1      y        columns x count   last slice            x
//   2      x        rows x count      last slice            y
class IMprOperations : public platform::IUnknown {
 public:
  static constexpr platform::Guid kId = IID_IMprOperations;
  // By view; null for one that isn't wanted.
  using Outputs = std::array<std::uint16_t*, 3>;

  virtual bool SetVolume(const VolumeDescription& volume) = 0;
  virtual void SetPlanes(Slab across_x, Slab across_y, Slab across_z) = 0;
  virtual void SetView0(Slab across_z) = 0;
  virtual void SetView1(Slab across_y) = 0;
  virtual void SetView2(Slab across_x) = 0;
  // Writes the views that were set.
  virtual bool ComputePass(const Outputs& outputs, std::int32_t pass) = 0;
  virtual bool FinalPass(const Outputs& outputs, std::int32_t last_pass) = 0;
  virtual bool CopyPlanes(const Outputs& outputs, const Outputs& copies) = 0;
  virtual void EndPasses(const Outputs& outputs) = 0;

 protected:
  ~IMprOperations() = default;
};

// The view `base`, turned about an axis that lies in it (0 x, 1 y, 2 z). Its pixels are as large as the
// view's, and in the direction that turns it is as long as the diagonal of the volume. With the angle a:
//
//   axis, base   right                down                  in memory
//   0, 0         (1, 0, 0)            (0, cos a, -sin a)    bottom row first
//   0, 1         (1, 0, 0)            (0, -sin a, -cos a)   bottom row first
//   1, 0         (cos a, 0, -sin a)   (0, 1, 0)             bottom row first, mirrored
//   1, 2         (0, 1, 0)            (-sin a, 0, -cos a)   bottom row first, mirrored
//   2, 1         (cos a, sin a, 0)    (0, 0, -1)            top row first
//   2, 2         (-sin a, cos a, 0)   (0, 0, -1)            bottom row first
struct ObliquePlane {
  std::uint8_t axis = 0;
  std::uint8_t base = 0;
  double degrees = 0;
  Slab slab;  // its position runs along the axis that `base` lies across, whatever the angle
};

// Interpolates between the eight nearest voxels. The volume ends at the centres of its outermost voxels, and
// what a slab has beyond them, or next to a missing slice, is left out.
class IObliqueOperations : public platform::IUnknown {
 public:
  static constexpr platform::Guid kId = IID_IObliqueOperations;

  // Without a table of slices the sizes are still answered, and the passes leave the output as it is.
  virtual bool SetVolume(const VolumeDescription& volume) = 0;
  virtual bool SetPlane(const ObliquePlane& plane) = 0;
  // 0 without a plane.
  virtual std::int32_t GetWidth() = 0;
  virtual std::int32_t GetHeight() = 0;
  virtual bool ComputePass(std::uint16_t* output, std::int32_t pass) = 0;
  virtual bool FinalPass(std::uint16_t* output, std::int32_t last_pass) = 0;
  virtual bool CopyPlane(const std::uint16_t* output, std::uint16_t* copy) = 0;
  virtual bool Finish(std::uint16_t* output) = 0;

 protected:
  ~IObliqueOperations() = default;
};

// Finds the voxel behind a point of an oblique plane.
class ITriangulationOperations : public platform::IUnknown {
 public:
  static constexpr platform::Guid kId = IID_ITriangulationOperations;

  struct Location {
    double slice = 0;  // `v` itself for a plane turned about z
    double row = 0;    // rows less the number of the row from the top
    double column = 0;
  };

  virtual bool SetVolume(const VolumeDescription& volume) = 0;
  virtual bool SetPlane(const ObliquePlane& plane) = 0;
  // `u` and `v` are pixels from the left and the bottom edge of the picture. The voxel is the brightest of
  // the slab there in the mode `kMaximum`, else the one in the plane. False when there is none.
  virtual bool Locate(double u, double v, Location& location) = 0;

 protected:
  ~ITriangulationOperations() = default;
};

}  // namespace components
